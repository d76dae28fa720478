import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { Kernel } from '../../../service/model/kernel.ts';
import { makeElementInfo } from '../commands/elementInfo/elementInfoBuilder.ts';
import { DocumentLoader } from '../model/DocumentLoader.ts';
import { FaceElement } from '../model/elements/FaceElement.ts';
import { emptyWorkspace, received } from '../model/testPart.ts';
import { GeomType } from '../scene/enums.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { placeOnPlane } from './placeOnPlane.ts';

it('stands on each planar face of a part, square to it', () => {
  emptyWorkspace();
  DocumentLoader.parseModelData(received(new Kernel().document('fixture').load()));
  const faces = elementManager.elementList.filter(
    element => element instanceof FaceElement && element.surfaceType === GeomType.PLANE,
  ) as FaceElement[];
  expect(faces.length).toBeGreaterThan(3);
  for (const face of faces) {
    const info = makeElementInfo(face);
    const place = info && placeOnPlane(info);
    if (!place) throw new Error('The face has no place');
    const { origin, direction, normal } = place;
    expect(direction.dot(normal)).toBeCloseTo(0);
    for (const points of face.points)
      for (let i = 0; i < points.length; i += 3)
        expect(new Vector3().fromArray(points, i).sub(origin).dot(direction)).toBeCloseTo(0, 3);
  }
});
