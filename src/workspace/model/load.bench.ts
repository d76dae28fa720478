import { Raycaster, Vector2 } from 'three';
import type { Figure } from '../../../scripts/figure.ts';
import { ownTime, quietTimes, timeOf } from '../../../scripts/ownTime.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { type Body, bareMeshes, bodies, load, message } from './testBodies.ts';
import { emptyWorkspace } from './testPart.ts';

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

export default async function (): Promise<Figure[]> {
  const half = bodies(1000);
  const [one, two] = [message(half), message(bodies(2000))];
  const works = [() => bareMeshes(half), () => load(one), () => load(two)];
  const [bare = 1, thousand = 1, both = 0] = quietTimes(
    12,
    works.map(work => () => {
      emptyWorkspace();
      return timeOf(work);
    }),
  );
  const taps = tapTimes(half);
  if (process.env.VERBOSE) console.log(taps);
  return [
    {
      name: 'opening a million triangles in 1,000 bodies, in bare meshes',
      figure: thousand / bare,
      limit: 1.6,
    },
    {
      name: 'opening 2,000 bodies, in openings of 1,000',
      figure: both / thousand,
      limit: 2.2,
    },
    {
      name: 'tap at a new place of a body of a million triangles, in % of the own ray test',
      figure: (100 * taps.tap) / taps.own,
      limit: 0.5,
    },
  ];
}
