import { Box3, BoxGeometry, Mesh, Object3D, Vector3 } from 'three';
import { expect, it } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { FaceElement } from '../../model/elements/FaceElement.ts';
import { emptyWorkspace } from '../../model/testPart.ts';
import { GeomType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { SceneBoundingBox } from '../../scene/registry/sceneBoundingBox.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import { openSample } from '../../session/joining/testWorkspace.ts';
import { opening } from '../../session/opening.ts';
import { lookAtSketch } from './lookAtSketch.ts';
import { StartSketch } from './StartSketch.tsx';
import { sketchService } from './sketchService.ts';

it('looks at the body that it stands on where its origin lies far away', () => {
  const { cameraControl, cameraTransition, entityGroup } = emptyWorkspace();
  const body = new Mesh(new BoxGeometry(100, 20, 5));
  body.position.x = 3300;
  entityGroup.add(body);
  SceneBoundingBox.calcSceneBoundingBox();
  sketchManager.setMatrix([1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0]);
  lookAtSketch(body);
  cameraTransition.arrive();
  expect(cameraControl.target.x).toBe(3300);
});

it('brings the whole body of the touched face into view, wherever the sketch has its origin', async () => {
  const service = await signedInService();
  const { camera, cameraControl, cameraTransition } = emptyWorkspace();
  await openSample(service, 'housing');
  await until(() => expect(opening.state.phase).not.toBe('loading'));
  const faces = elementManager.elementList.filter(element => element instanceof FaceElement);
  // Nobody has chosen one of them.
  selectionManager.addMultipleSelectElements(faces);
  new StartSketch();
  expect(sketchService.state.isOpening).toBe(false);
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

it.each([
  ['is asked to keep it so', [1, 0.2, 0], true, [1, 0, 0]],
  ['is not asked to', [1, 0.2, 0], false, [0, 1, 0]],
  ['has hardly turned it', [0.2, -1, 0], true, [0, -1, 0]],
] as const)('shows a long part upright where the user has turned it so and %s', (_, before, align, after) => {
  const { camera, cameraTransition } = emptyWorkspace();
  camera.up.fromArray(before).normalize();
  sketchManager.setMatrix([1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0]);
  lookAtSketch(new Mesh(new BoxGeometry(100, 20, 5)), align);
  cameraTransition.arrive();
  expect(camera.up.distanceTo(new Vector3().fromArray(after))).toBeCloseTo(0);
});
