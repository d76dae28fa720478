import type { Vector3 } from 'three';
import { afterEach, beforeEach, expect, it } from 'vitest';
import { eventBus } from '../../../common/eventBus.ts';
import '../../screen/joinRooms.ts';
import { setScene } from '../currentScene.ts';
import { ElementType, GeomType } from '../enums.ts';
import { SketchFastCapture } from '../sketchPlane/fastCapture.ts';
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

it('puts the icons that would stand at one point side by side, at any zoom, though they may be hidden', () => {
  const [later, earlier] = [new Icon(7, 1), new Icon(3, 1)];
  for (const icon of [later, earlier]) sketchManager.addElement(icon);
  sketchManager.buildConstraintObj3ds();
  expect([earlier.at, later.at]).toEqual([
    [15, 0, 0],
    [15, 15, 0],
  ]);

  later.setVisible(false);
  scene.camera.zoom = 3;
  eventBus.emit('attenuateSize', scene.camera);
  expect([earlier.at, later.at]).toEqual([
    [5, 0, 0],
    [5, 5, 0],
  ]);
});

it('moves icons up where others have gone, but not under a finger that is deleting them', () => {
  const [first, second] = [new Icon(3, 1), new Icon(7, 1)];
  for (const icon of [first, second]) sketchManager.addElement(icon);
  const letGo = sketchManager.holdConstraints();
  sketchManager.removeElement(3);
  sketchManager.buildConstraintObj3ds();
  expect(second.at).toEqual([15, 15, 0]);
  letGo();
  expect(second.at).toEqual([15, 0, 0]);
});

it('knows which constraints refer to a curve until one of them goes', () => {
  const curve = new TestElement(1, ElementType.CURVE);
  for (const element of [curve, new Icon(3, 1), new Icon(7, 1)]) sketchManager.addElement(element);
  for (const id of [3, 7, 3]) sketchManager.addElementConstraintEntry(1, id);
  sketchManager.deleteElementInMap(3);
  expect(sketchManager.getConstraintsByElementId(1)).toEqual([7]);
  sketchManager.deleteElementInMap(1);
  expect(sketchManager.getConstraintsByElementId(1)).toEqual([]);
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

it('offers the points where a line from the pointer touches the sketch’s circles and arcs', () => {
  const arc = new TestElement(1, ElementType.CURVE);
  arc.params = {
    type: GeomType.ARC,
    centerPoint: [0, 0, 0],
    radius: 10,
    startPoint: [10, 0, 0],
    middlePoint: [0, 10, 0],
    endPoint: [-10, 0, 0],
  };
  sketchManager.addElement(arc);
  const capture = new SketchFastCapture();
  const pointer = scene.camera.position.clone().set(20, 0, 0);
  const found = () =>
    capture.tangentPointList.map(point => (point.params.position?.toArray() ?? []).map(Math.round));

  capture.tangentFastCapture(pointer);
  expect(found()).toEqual([[5, 9, 0]]);
  arc.params.type = GeomType.CIRCLE;
  capture.tangentFastCapture(pointer);
  expect(found()).toEqual([
    [5, -9, 0],
    [5, 9, 0],
  ]);
  capture.tangentFastCapture(pointer, true);
  expect(found()).toEqual([
    [-10, 0, 0],
    [10, 0, 0],
  ]);
});
