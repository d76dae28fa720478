import { Group, LineSegments, Mesh, type Object3D } from 'three';
import { overlay } from '../../model/elements/FaceElement.ts';
import { outlineLayer } from '../../scene/effects/SelectionOutline.ts';
import { plainEdges } from '../../scene/effects/silhouettes.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';

/** Lies over a body and shows all of it as selected. It shares the body's geometries. Of a see-through body only the lines are seen. */
export function selectedLook(body: Object3D, isSeeThrough = false): Group {
  const look = new Group();
  for (const drawn of body.children)
    if (drawn instanceof LineSegments)
      look.add(
        new LineSegments(plainEdges(drawn.geometry), materialStore.getMaterial('EdgeMaterials', 'selected')),
      );
    else if (drawn instanceof Mesh) {
      const faces = new Mesh(drawn.geometry, overlay('faceSelected'));
      if (isSeeThrough) faces.layers.set(outlineLayer);
      look.add(faces);
    }
  return look;
}
