import type { Vector3 } from 'three';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { eventBus } from '../../../common/eventBus.ts';
import '../../joinRooms.ts';
import { setScene } from '../currentScene.ts';
import { ElementType } from '../enums.ts';
import type { ElementId, Triple } from '../types.ts';
import { WorkspaceScene } from '../WorkspaceScene.ts';
import { disposeWorkspace } from '../workspaceLife.ts';
import { sketchManager } from './sketchManager.ts';
import { TestElement } from './testModel.ts';

let scene: WorkspaceScene;

beforeEach(() => {
  scene = new WorkspaceScene();
  setScene(scene);
  sketchManager.setMatrix([1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0]);
});
afterEach(disposeWorkspace);

class Icon extends TestElement {
  position: Triple = [0, 0, 0];
  offsetVector: Triple = [1, 0, 0];
  geometries: { geoId: ElementId }[];
  at: number[] = [];

  constructor(id: ElementId, geoId: ElementId) {
    super(id, ElementType.CONSTRAINT);
    this.geometries = [{ geoId }];
  }

  setPosition(point: Vector3): void {
    this.at = point.toArray();
  }
}

it('puts the icons that would stand at one point side by side, at any zoom', () => {
  const [later, earlier] = [new Icon(7, 1), new Icon(3, 1)];
  for (const icon of [later, earlier]) sketchManager.addElement(icon);
  sketchManager.buildConstraintObj3ds();
  expect([earlier.at, later.at]).toEqual([
    [15, 0, 0],
    [15, 15, 0],
  ]);

  scene.camera.zoom = 3;
  eventBus.emit('attenuateSize', scene.camera);
  expect([earlier.at, later.at]).toEqual([
    [5, 0, 0],
    [5, 5, 0],
  ]);
});

it('replaces an element of the same id and leaves nothing to the next sketch', () => {
  const [before, after, preview] = [1, 1, 9].map(id => new TestElement(id, ElementType.CURVE)) as [
    TestElement,
    TestElement,
    TestElement,
  ];
  sketchManager.addElement(before);
  sketchManager.addElement(after);
  sketchManager.preview(preview);
  expect(sketchManager.getIntellFilterElements()).toEqual([after]);
  expect(scene.entityGroup.children).toEqual([after.obj3d, preview.obj3d]);
  expect(before.disposed).toBe(1);

  sketchManager.setCurSketchId(5);
  disposeWorkspace();
  expect(scene.entityGroup.children).toEqual([]);
  expect([sketchManager.sketchId, sketchManager.getElementById(1)]).toEqual([0, null]);
  expect([after.disposed, preview.disposed]).toEqual([1, 1]);
});
