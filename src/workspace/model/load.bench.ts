import {
  BufferAttribute,
  BufferGeometry,
  LineSegments,
  Mesh,
  type Object3D,
  Raycaster,
  Vector2,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import type { Figure } from '../../../scripts/figure.ts';
import { ownTime } from '../../../scripts/ownTime.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { type Body, bodies, load, message } from './testBodies.ts';
import { emptyWorkspace } from './testPart.ts';

/** What a viewer without elements would do with the same arrays: one mesh and one object of edges for each body. */
function bareMeshes(bodies: readonly Body[]): Object3D[] {
  const positions = (V: Float32Array) =>
    new BufferGeometry().setAttribute('position', new BufferAttribute(V, 3));
  return bodies.flatMap(({ patches, edges }) => {
    const surface = mergeGeometries(
      patches.map(({ V, N, I }) =>
        positions(V).setAttribute('normal', new BufferAttribute(N, 3)).setIndex(new BufferAttribute(I, 1)),
      ),
    );
    const lines = mergeGeometries(
      edges.map(V =>
        positions(V).setIndex(Array.from({ length: (V.length / 3 - 1) * 2 }, (_, i) => (i + 1) >> 1)),
      ),
    );
    surface.computeBoundingSphere();
    lines.computeBoundingSphere();
    return [new Mesh(surface), new LineSegments(lines)];
  });
}

const ROUNDS = 12;

/** The works take turns, each in an empty workspace. So whatever else the machine does slows all of them alike. */
function timesOf(works: readonly (() => unknown)[]): number[][] {
  return Array.from({ length: ROUNDS }, () =>
    works.map(work => {
      emptyWorkspace();
      globalThis.gc?.();
      const start = ownTime();
      work();
      return ownTime() - start;
    }),
  );
}

/** Taps at places that were never touched before, on one body that holds the faces of all others. */
function tapTimes(bodies: readonly Body[]): { tap: number; own: number } {
  const whole = { patches: bodies.flatMap(body => body.patches), edges: bodies.flatMap(body => body.edges) };
  const scene = emptyWorkspace();
  load(message([whole]));
  scene.camera.position.set(2400, 750, 300);
  scene.camera.up.set(0, 1, 0);
  scene.camera.lookAt(2400, 750, 0);
  scene.camera.updateMatrixWorld();
  const places = Array.from({ length: 401 }, (_, i) => [20 + 2.4 * i, 150 + 1.8 * i] as const);
  const tap = (x: number, y: number) =>
    scene.calcIntersections(elementManager.elementObj3dList, { locationX: x, locationY: y, touches: [] });
  const bare = bareMeshes([whole]);
  const raycaster = new Raycaster();
  const own = (x: number, y: number) => {
    raycaster.setFromCamera(new Vector2(x / 500 - 1, 1 - y / 500), scene.camera);
    return raycaster.intersectObjects(bare);
  };
  const mean = (work: (x: number, y: number) => unknown) => {
    const [first = [0, 0], ...others] = places;
    work(...first);
    const start = ownTime();
    for (const place of others) work(...place);
    return (ownTime() - start) / others.length;
  };
  return { tap: mean(tap), own: mean(own) };
}

const middle = (numbers: number[]) => numbers.sort((a, b) => a - b)[Math.floor(numbers.length / 2)] ?? 0;

export default async function (): Promise<Figure[]> {
  const half = bodies(1000);
  const [one, two] = [message(half), message(bodies(2000))];
  const times = timesOf([() => bareMeshes(half), () => load(one), () => load(two)]);
  const taps = tapTimes(half);
  if (process.env.VERBOSE) console.log(times, taps);
  return [
    {
      name: 'opening a million triangles in 1,000 bodies, in bare meshes',
      figure: middle(times.map(([bare = 0, thousand = 0]) => thousand / bare)),
      limit: 1.6,
    },
    {
      name: 'opening 2,000 bodies, in openings of 1,000',
      figure: middle(times.map(([, thousand = 0, both = 0]) => both / thousand)),
      limit: 2.2,
    },
    {
      name: 'tap at a new place of a body of a million triangles, in % of the own ray test',
      figure: (100 * taps.tap) / taps.own,
      limit: 0.5,
    },
  ];
}
