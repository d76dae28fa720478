import { type Object3D, Plane, Vector3 } from 'three';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import '../../joinRooms.ts';
import { setScene } from '../currentScene.ts';
import { ElementType, RenderMode } from '../enums.ts';
import { elementManager } from '../registry/elementManager.ts';
import { SceneBoundingBox } from '../registry/sceneBoundingBox.ts';
import { edge, face, TestElement, vertex } from '../registry/testModel.ts';
import type { ElementView, ViewTouchEvent } from '../types.ts';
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
  lookDown();
});
afterEach(disposeWorkspace);

/** Along -z, 1000 / zoom units of the world from the top of the view to its bottom. */
function lookDown(zoom = 1, height = 285): void {
  scene.camera.position.set(0, 0, height);
  scene.camera.up.set(0, 1, 0);
  scene.camera.lookAt(0, 0, 0);
  scene.camera.zoom = zoom;
  scene.camera.updateProjectionMatrix();
  scene.camera.updateMatrixWorld();
}

/** A touch on the point (x, y) of the world as `lookDown` shows it. */
function touch(x = 0, y = 0): ViewTouchEvent {
  const pixel = (800 * scene.camera.zoom) / 1000;
  const at = { locationX: 400 + x * pixel, locationY: 400 - y * pixel };
  return { ...at, touches: [at] };
}

function show(...elements: TestElement[]): void {
  for (const element of elements) elementManager.addElement(element);
  elementManager.updateElementObj3dList();
}

const tap = (x?: number, y?: number, types?: ElementType[]) =>
  resolvePicking(scene.calcIntersections(elementManager.elementObj3dList, touch(x, y)), types)?.id;

describe('a tap', () => {
  // The same corner of a plate, from a watch part to a hall.
  it.each([1, 1000, 60_000])('means the same on a model of %d mm, at every zoom', size => {
    const half = size / 2;
    const [corner, along] = [new Vector3(half, half, 0), new Vector3(-half, half, 0)];
    show(
      face('face', 0, size),
      face('back', -size, size),
      edge('edge', corner, along),
      vertex('vertex', corner),
    );
    SceneBoundingBox.bbox = SceneBoundingBox.bbox.clone().set(new Vector3(-half, -half, -size), corner);
    for (const closer of [0.3, 1, 20]) {
      const zoom = (closer * 500) / size;
      lookDown(zoom);
      const finger = 3 / zoom;
      expect(tap(half - finger, half - finger)).toBe('vertex');
      expect(tap(half - 30 / zoom, half - finger)).toBe('edge');
      expect(tap(half - 10 / zoom, half - 10 / zoom)).toBe('face');
      expect(tap(half + 10 / zoom, half)).toBeUndefined();
    }
  });

  it('may miss an edge by as many pixels when the phone lies on its side', () => {
    show(edge('edge', new Vector3(-100, 0, 0), new Vector3(100, 0, 0)));
    for (const [width, height] of [
      [400, 800],
      [800, 400],
    ] as const) {
      setLayout({ width, height });
      const hits = (pixels: number) => {
        const at = { locationX: width / 2, locationY: height / 2 + pixels };
        return scene.calcIntersections(elementManager.elementObj3dList, { ...at, touches: [at] }).length > 0;
      };
      expect([hits(3.9), hits(4.1)]).toEqual([true, false]);
    }
  });

  it.each([
    ['above', [0, 0, 300]],
    ['the side', [300, 0, 100]],
  ] as const)('of a finger takes the edge or vertex beside it, seen from %s', (_, position) => {
    lookDown(4);
    scene.camera.position.fromArray(position);
    scene.camera.lookAt(0, 0, 0);
    scene.camera.updateMatrixWorld();
    // A groove of 14 pixels between two edges, a vertex at the end of one, and an edge that the plate hides.
    const groove = 4.375 / scene.camera.position.clone().normalize().z;
    const line = (id: string, x: number, z = 0) => edge(id, new Vector3(x, -40, z), new Vector3(x, 40, z));
    const [left, right] = [line('left', 0), line('right', groove)];
    show(
      face('face', 0, 400),
      left,
      right,
      line('hidden', -100, -50),
      vertex('vertex', new Vector3(0, 40, 0)),
    );

    const picked = (at: Vector3, beside: number, pointerType: string, types?: ElementType[]) => {
      const touch = { locationX: at.x + beside, locationY: at.y, touches: [], pointerType };
      return resolvePicking(scene.calcIntersections(elementManager.elementObj3dList, touch), types)?.id;
    };
    for (const [place, beside, finger, mouse, onlyEdge] of [
      [[0, 0, 0], -12, 'face', 'face', undefined],
      [[0, 0, 0], -7, 'left', 'face', 'left'],
      [[0, 0, 0], -1, 'left', 'left', 'left'],
      [[0, 0, 0], 5, 'face', 'face', 'left'],
      [[0, 40, 0], -6, 'vertex', 'face', 'left'],
      [[-100, 0, -50], -6, 'face', 'face', undefined],
    ] as const) {
      const at = scene.worldToScreen(new Vector3(...place));
      expect(
        [
          picked(at, beside, 'touch'),
          picked(at, beside, 'mouse'),
          picked(at, beside, 'touch', [ElementType.EDGE]),
        ],
        `${beside} pixels beside ${place}`,
      ).toEqual([finger, mouse, onlyEdge]);
    }
  });

  it('reaches what is seen in front of the camera plane, however far', () => {
    show(face('near', 50_000, 1000), face('far', -50_000, 1000));
    expect(tap()).toBe('near');
    scene.camera.far = 300_000;
    show(face('nearest', 250_000, 1000));
    expect(tap()).toBe('nearest');
  });

  it('misses what was hidden since the model came, and finds what came later', () => {
    const [above, below] = [face('above', 10), face('below')];
    show(above, below);
    expect(tap()).toBe('above');
    above.deactivate();
    expect(tap()).toBe('below');
    show(face('new', 20));
    expect(tap()).toBe('new');
  });

  it('finds the same hits as a test of every triangle of a large face', () => {
    const large = face('large', 0, 900, 200);
    large.obj3d?.rotateX(0.4);
    large.obj3d?.updateMatrixWorld();
    show(large);
    for (const [x, y] of [
      [0, 0],
      [1, 300.5],
      [-333, 20],
      [449, 449],
    ] as const) {
      const hits = scene.calcIntersections(elementManager.elementObj3dList, touch(x, y));
      const expected = Math.abs(y) < 450 * Math.cos(0.4) ? 1 : 0;
      expect(new Set(hits.map(({ distance }) => distance.toFixed(3))).size).toBe(expected);
      if (hits[0]) expect(hits[0].point.distanceTo(new Vector3(x, y, y * Math.tan(0.4)))).toBeLessThan(0.01);
    }
  });

  it('counts where the event is while two fingers are down', () => {
    show(face('face'));
    const { touches } = touch(200, 200);
    const event = { ...touch(1, 2), touches: [...touches, ...touches] };
    expect(scene.calcIntersections(elementManager.elementObj3dList, event)).toHaveLength(1);
  });
});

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
  const meet = (plane: Plane) =>
    calcIntersectionsWithPlane(scene.camera, canvas, plane, { clientX: 410 + 80, clientY: 420 });
  expect(
    meet(new Plane(new Vector3(0, 0, 1), -7))
      ?.toArray()
      .map(Math.round),
  ).toEqual([100, 0, 7]);
  expect(meet(new Plane(new Vector3(0, 0, 1), -80_000))?.z).toBeCloseTo(80_000);
  expect(meet(new Plane(new Vector3(1, 0, 0), 0))).toBeNull();
});
