import { Group, LineSegments, Mesh, type Object3D } from 'three';
import { overlay } from '../../model/elements/FaceElement.ts';
import { plainEdges } from '../../scene/effects/silhouettes.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';

/** Lies over a body and shows all of it as selected. It shares the body's geometries, and hides nothing if see-through. */
export function selectedLook(body: Object3D, isSeeThrough = false): Group {
  const look = new Group();
  for (const drawn of body.children)
    if (drawn instanceof LineSegments)
      look.add(
        new LineSegments(plainEdges(drawn.geometry), materialStore.getMaterial('EdgeMaterials', 'selected')),
      );
    else if (drawn instanceof Mesh && !isSeeThrough)
      look.add(new Mesh(drawn.geometry, overlay('faceSelected')));
  return look;
}
