import { type Object3D, Plane, Vector3 } from 'three';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import '../../screen/joinRooms.ts';
import { setScene } from '../currentScene.ts';
import { ElementType, RenderMode } from '../enums.ts';
import { TestElement } from '../registry/testModel.ts';
import type { ElementView } from '../types.ts';
import { setLayout } from '../viewportLayout.ts';
import { WorkspaceScene } from '../WorkspaceScene.ts';
import { disposeWorkspace } from '../workspaceLife.ts';
import {
  calcFilterOrders,
  resolvePicking,
  resolvePickingEntity,
  resolvePickingIntersect,
} from './PickResolver.ts';
import { calcIntersectionsWithPlane } from './rayPicking.ts';

let scene: WorkspaceScene;

beforeEach(() => {
  setLayout({ width: 800, height: 800 });
  scene = new WorkspaceScene();
  setScene(scene);
  scene.camera.position.set(0, 0, 285);
  scene.camera.up.set(0, 1, 0);
  scene.camera.lookAt(0, 0, 0);
  scene.camera.updateProjectionMatrix();
  scene.camera.updateMatrixWorld();
});
afterEach(disposeWorkspace);

describe('what the user meant', () => {
  const hit = (element: TestElement, distance: number, object: Object3D | null = element.obj3d) => ({
    object: object as Object3D,
    distance,
    point: new Vector3(),
  });
  const plane = () => new TestElement('plane', ElementType.DATUMPLANE);
  const ofType = (id: string, type: ElementType, length?: number) => {
    const element = new TestElement(id, type);
    if (length !== undefined) element.params.length = length;
    return element;
  };

  it.each([
    [
      'the shorter of two edges, though it is farther',
      ['short'],
      [
        ['long', 20, 10, 90],
        ['short', 20, 12, 5],
      ],
    ],
    [
      'an edge without a length at once',
      ['none'],
      [
        ['a', 20, 10, 5],
        ['none', 20, 11],
        ['b', 20, 12, 1],
      ],
    ],
    [
      'the front face, not what it hides',
      ['front'],
      [
        ['front', 19, 10],
        ['behind', 21, 15],
      ],
    ],
    [
      'a sketch curve, though a face hides it',
      ['curve'],
      [
        ['front', 19, 10],
        ['curve', 8, 500],
      ],
    ],
    [
      'a body before a datum plane in front of it',
      ['front'],
      [
        ['plane', 10, 5],
        ['front', 19, 10],
      ],
    ],
  ] as const)('is %s', (_, [expected], hits) => {
    const list = hits.map(([id, type, distance, length]) => hit(ofType(id, type, length), distance));
    expect(resolvePicking(list)?.id).toBe(expected);
  });

  it('may stand behind a face in the see-through modes', () => {
    const hits = [hit(ofType('front', ElementType.FACE), 10), hit(ofType('edge', ElementType.EDGE, 3), 90)];
    expect(resolvePicking(hits)?.id).toBe('front');
    scene.setRenderMode(RenderMode.Translucent);
    expect(resolvePicking(hits)?.id).toBe('edge');
  });

  it('is a body, and a datum plane only where there is nothing else', () => {
    const [onPlane, onFace] = [hit(plane(), 5), hit(ofType('face', ElementType.FACE), 10)];
    expect(resolvePickingEntity([onPlane, onFace])).toBe(onFace);
    expect(resolvePickingEntity([onPlane])).toBe(onPlane);
    expect(resolvePickingEntity([])).toBeNull();
  });

  it('is looked for in the order of priority, or in the caller’s', () => {
    const types = [ElementType.FACE, ElementType.CONSTRAINT, ElementType.VERTEX];
    expect(calcFilterOrders(types)).toEqual([ElementType.VERTEX, ElementType.FACE]);
    expect(calcFilterOrders(types, true)).toEqual(types);
  });

  it('is the middle of an edge, built when it is first looked for, unless a finger may mean the edge', () => {
    const middle = new TestElement('middle', ElementType.POINTONCURVE);
    const line = Object.assign(ofType('edge', ElementType.EDGE, 9), {
      curvePoints: [] as ElementView[],
      buildMiddlePoint: () => middle,
      getPickPointType: (): number => 4,
    });
    line.params.middlePoint = [0, 0, 0];
    const types = [ElementType.POINTONCURVE, ElementType.EDGE];
    const touched = { ...hit(line, 1), isByFinger: true };
    expect(resolvePicking([touched], types)?.id).toBe('edge');
    expect(resolvePicking([touched], [ElementType.POINTONCURVE])?.id).toBe('middle');
    expect(resolvePickingIntersect([hit(line, 1)], types)?.object).toBe(middle.obj3d);
    line.getPickPointType = () => 7;
    expect(resolvePicking([hit(line, 1)], types)?.id).toBe('edge');
  });
});

it('meets a plane only where the user can see it', () => {
  const canvas = { getBoundingClientRect: () => ({ left: 10, top: 20, width: 800, height: 800 }) };
  const meet = (plane: Plane, clientY = 420) =>
    calcIntersectionsWithPlane(scene.camera, canvas, plane, { clientX: 410 + 80, clientY });
  expect(
    meet(new Plane(new Vector3(0, 0, 1), -7))
      ?.toArray()
      .map(Math.round),
  ).toEqual([100, 0, 7]);
  expect(meet(new Plane(new Vector3(0, 0, 1), -80_000))?.z).toBeCloseTo(80_000);
  expect(meet(new Plane(new Vector3(1, 0, 0), 0))).toBeNull();
  // The standard views miss the exact direction by a rounding error.
  for (const side of [1, -1]) {
    scene.viewCube.setViewDirection([side, 0, 0]);
    scene.cameraTransition.arrive();
    scene.cameraControl.update();
    expect(meet(new Plane(new Vector3(0, 0, 1), 0))).toBeNull();
  }
  // Almost from its edge, the plane is a narrow band.
  scene.cameraTransition.jump(new Vector3(), new Vector3(285, 0, 10), new Vector3(0, 0, 1));
  scene.cameraControl.update();
  const flat = new Plane(new Vector3(0, 0, 1), 0);
  expect([420, 430, 620].map(y => meet(flat, y) !== null)).toEqual([true, true, false]);
});
