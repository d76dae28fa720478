import { Vector3 } from 'three';
import { afterEach, beforeEach, describe, expect, it } from 'vitest';
import '../screen/joinRooms.ts';
import { setScene } from '../scene/currentScene.ts';
import { ElementType, GeomType, RenderMode } from '../scene/enums.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { SceneBoundingBox } from '../scene/registry/sceneBoundingBox.ts';
import { edge, face, TestElement, vertex } from '../scene/registry/testModel.ts';
import type { ViewTouchEvent } from '../scene/types.ts';
import { setLayout } from '../scene/viewportLayout.ts';
import { WorkspaceScene } from '../scene/WorkspaceScene.ts';
import { disposeWorkspace } from '../scene/workspaceLife.ts';
import { pickElement } from './pickElement.ts';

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

const tap = (x?: number, y?: number, types?: ElementType[]) => pickElement(touch(x, y), types)?.element.id;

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

  it('finds a corner whose edge comes steeply towards the user, and none that another face covers', () => {
    const corner = new Vector3(100, 0, 0);
    show(
      face('floor', 0, 400),
      face('step', 40, 100),
      edge('next piece of its edge', new Vector3(101, 0, 20), new Vector3(102, 0, 40)),
      vertex('corner', corner),
      vertex('under the step', new Vector3(47, 0, 0)),
    );
    expect([tap(100), tap(51)]).toEqual(['corner', 'floor']);
  });

  it('finds the corner of a body that stands on another', () => {
    show(
      Object.assign(face('floor', 0, 400), { entityId: 1 }),
      Object.assign(vertex('corner', new Vector3(3, 0, 0)), { entityId: 2 }),
    );
    expect(tap(0, 0, [ElementType.VERTEX, ElementType.FACE])).toBe('corner');
    expect(tap(0, 0, [ElementType.FACE])).toBe('floor');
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
    // A groove of 14 pixels between two edges, a vertex at the end of one, and an edge on the other side of the thin plate.
    const groove = 4.375 / scene.camera.position.clone().normalize().z;
    const line = (id: string, x: number, z = 0) => edge(id, new Vector3(x, -40, z), new Vector3(x, 40, z));
    const [left, right] = [line('left', 0), line('right', groove)];
    show(
      Object.assign(face('face', 0, 400), { surfaceType: GeomType.PLANE }),
      left,
      right,
      line('hidden', -100, -0.5),
      vertex('vertex', new Vector3(0, 40, 0)),
    );

    const picked = (at: Vector3, beside: number, pointerType: string, types?: ElementType[]) => {
      const touch = { locationX: at.x + beside, locationY: at.y, touches: [], pointerType };
      return pickElement(touch, types)?.element.id;
    };
    for (const [place, beside, finger, mouse, onlyEdge] of [
      [[0, 0, 0], -12, 'face', 'face', undefined],
      [[0, 0, 0], -7, 'left', 'face', 'left'],
      [[0, 0, 0], -1, 'left', 'left', 'left'],
      [[0, 0, 0], 5, 'face', 'face', 'left'],
      [[0, 40, 0], -6, 'vertex', 'face', 'left'],
      [[-100, 0, -0.5], -6, 'face', 'face', undefined],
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
    scene.setRenderMode(RenderMode.NotShaded);
    expect(picked(scene.worldToScreen(new Vector3(-100, 0, -0.5)), -6, 'touch')).toBe('hidden');
  });

  it('reaches what is seen in front of the camera plane, however far', () => {
    show(face('near', 250_000, 1000), face('far', -50_000, 1000));
    SceneBoundingBox.bbox = SceneBoundingBox.bbox.clone().expandByPoint(new Vector3(0, 0, 250_000));
    expect(tap()).toBe('near');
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

  it('means a line that lies on a face, but not one behind it', () => {
    const line = (id: string, z: number) => {
      const { obj3d, params } = edge(id, new Vector3(-100, 0, z), new Vector3(100, 0, z));
      return Object.assign(new TestElement(id, ElementType.CURVE, obj3d ?? undefined), {
        params,
        entityId: 2,
      });
    };
    const types = [ElementType.CURVE, ElementType.FACE];
    show(Object.assign(face('face', 0, 400), { entityId: 1 }), line('behind', -50));
    expect(tap(0, 0, types)).toBe('face');
    show(line('on', 0));
    expect(tap(0, 0, types)).toBe('on');
  });
});
