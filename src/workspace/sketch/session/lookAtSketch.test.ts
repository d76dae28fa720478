import { Box3, Object3D } from 'three';
import { expect, it } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { FaceElement } from '../../model/elements/FaceElement.ts';
import { emptyWorkspace } from '../../model/testPart.ts';
import { GeomType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import { openSample } from '../../session/hub/testWorkspace.ts';
import { opening } from '../../session/opening.ts';
import { StartSketch } from './StartSketch.tsx';
import { sketchService } from './sketchService.ts';

it('brings the whole body of the touched face into view, wherever the sketch has its origin', async () => {
  const service = await signedInService();
  const { camera, cameraControl, cameraTransition } = emptyWorkspace();
  await openSample(service, 'housing');
  await until(() => expect(opening.state.loading).toBe(false));
  const faces = elementManager.elementList.filter(element => element instanceof FaceElement);
  for (const face of faces.filter(({ surfaceType }) => surfaceType === GeomType.PLANE).slice(-3)) {
    new StartSketch().startOn(face);
    await until(() => expect(sketchMode.active).toBe(true));
    cameraTransition.arrive();
    camera.lookAt(cameraControl.target);
    camera.updateMatrixWorld();
    const { min, max } = new Box3().expandByObject(face.entityRef?.obj3d ?? new Object3D());
    // The borders of the view are at 1.
    for (const corner of [min, max])
      for (const place of corner.project(camera).toArray()) expect(Math.abs(place)).toBeLessThan(0.8);
    sketchService.sketchOK();
    await until(() => expect(sketchMode.active).toBe(false));
  }
});
