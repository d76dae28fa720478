// New triangles for a face around an axis, such as the wall of a shaft: it is unrolled onto a plane and filled there.
import { refillPlane } from '../geometry/fillPlane.ts';
import { FULL } from '../geometry/flat.ts';
import type { Triangles } from '../geometry/mesh.ts';
import { cross, dot, minus, pointsOf, type Vec3 } from '../geometry/vector.ts';
import { nameOf } from './places.ts';
import type { Surface } from './surfaces.ts';

type Line = readonly Vec3[];
type Around = NonNullable<Surface['around']>;
/** A closed line. Unrolled, each of its points lies at its angle and its height. */
type Outline = readonly { readonly point: Vec3; readonly at: Vec3 }[];

/**
 * At how many places a wall that goes all around may be cut open, until no hole is in the way. Of 12 places each could meet
 * one of 12 holes, so their number is a prime.
 */
const tries = 13;

/** Takes the edges as they were, and answers the points of the triangles as they were. The triangles look away from the axis. */
export function refillRound(
  around: Around,
  edges: readonly Line[],
  after: (point: Vec3) => Vec3,
): { readonly points: Line; readonly I: number[] } | undefined {
  const rings = ringsOf(edges);
  const before = rings.map(ring => unrolled(ring, around));
  const now = rings.map(ring => unrolled(ring, point => around(after(point))));
  const loopsOf = (outlines: readonly Outline[]) => outlines.map(line => [line.map(({ at }) => at)]);
  for (let i = 0; i < tries; i += 1) {
    const outlines = cutOpen(now, i / tries);
    const mesh = refillPlane([0, 0, 1], loopsOf(cutOpen(before, i / tries)), loopsOf(outlines));
    if (!mesh) continue;
    const known = new Map(outlines.flat().map(({ point, at }) => [at.join(), point]));
    return { points: pointsOf(mesh.V).map(at => known.get(at.join()) ?? at), I: joinedAround(mesh) };
  }
  return undefined;
}

/** Closed lines out of edges, which may run either way. */
function ringsOf(edges: readonly Line[]): Line[] {
  const left = [...edges];
  const rings: Line[] = [];
  while (left.length > 0) {
    const ring = [...(left.shift() ?? [])];
    const isEnd = (point?: Vec3) => nameOf(point ?? [0, 0, 0]) === nameOf(ring.at(-1) ?? [0, 0, 0]);
    while (!isEnd(ring[0])) {
      const place = left.findIndex(edge => isEnd(edge[0]) || isEnd(edge.at(-1)));
      if (place < 0) return [];
      const [next = []] = left.splice(place, 1);
      ring.push(...(isEnd(next[0]) ? next : next.toReversed()).slice(1));
    }
    rings.push(ring);
  }
  return rings;
}

/** The same angle, by full turns as near to a goal as it can be. */
const near = (goal: number, angle: number) => angle + FULL * Math.round((goal - angle) / FULL);

/** Angles go on without a jump, so a line around the axis ends a full turn from its start. */
function unrolled(ring: Line, around: Around): Outline {
  let last = 0;
  return ring.map(point => {
    const [angle, height] = around(point);
    last = near(last, angle);
    return { point, at: [last, height, 0] };
  });
}

const angleAt = (line: Outline, place: number) => line.at(place)?.at[0] ?? 0;
const turned = (line: Outline, by: number): Outline =>
  line.map(({ point, at: [angle, height] }) => ({ point, at: [angle + by, height, 0] }));

/** Two lines around the axis become the outline of a strip. Holes come to lie in it, and not a full turn beside it. */
function cutOpen(lines: readonly Outline[], share: number): Outline[] {
  const isAround = (line: Outline) => Math.abs(angleAt(line, -1) - angleAt(line, 0)) > 1;
  const [low, high, ...more] = lines.filter(isAround);
  if (more.length > 0 || (low && !high)) return [];
  const strip = low && high ? [stripBetween(low, high, share)] : [];
  const outlines = [...strip, ...lines.filter(line => !isAround(line))].map(line => {
    const angles = line.map(({ at }) => at[0]);
    const [from, to] = [Math.min(...angles), Math.max(...angles)];
    return { line, middle: (from + to) / 2, width: to - from };
  });
  const [widest] = outlines.toSorted((a, b) => b.width - a.width);
  return outlines.map(({ line, middle }) => turned(line, near(widest?.middle ?? 0, middle) - middle));
}

function stripBetween(low: Outline, high: Outline, share: number): Outline {
  const there = begunAt(low, Math.floor(share * (low.length - 1)));
  const start = angleAt(there, 0);
  const gaps = high.map(({ at: [angle] }) => Math.abs(near(start, angle) - start));
  const back = begunAt(high, gaps.indexOf(Math.min(...gaps)));
  const from = angleAt(back, 0);
  return [...there, ...turned(back, near(start, from) - from).toReversed(), ...there.slice(0, 1)];
}

/** A line around the axis from another of its points on, towards greater angles. */
function begunAt(line: Outline, place: number): Outline {
  const turn = angleAt(line, -1) - angleAt(line, 0);
  const all = [...line.slice(place), ...turned(line.slice(1, place + 1), turn)];
  return turn > 0 ? all : all.toReversed();
}

/**
 * Joins points that are near each other around the axis, however far apart along it: sides between others would cut through
 * the wall. For that, the plane is bent up to a hill, which mustn't have dents.
 */
function joinedAround({ V, I }: Triangles): number[] {
  const points = pointsOf(V);
  const heights = points.map(([, height]) => height);
  const tall = Math.max(...heights) - Math.min(...heights);
  const hill = points.map(([angle, height]): Vec3 => {
    const share = height / tall;
    return [angle, share, -(angle ** 2) - 1e-4 * share ** 2];
  });
  const way = (from: number, to: number) => minus(hill[to] ?? [0, 0, 0], hill[from] ?? [0, 0, 0]);
  const corners = Array.from(I);
  const next = (place: number) => (place % 3 === 2 ? place - 2 : place + 1);
  const sides = new Map(corners.map((from, place) => [`${from},${corners[next(place)]}`, place]));
  const open = [...corners.keys()];
  const join = (old: number, ...triangle: readonly [number, number, number]) => {
    for (const [i, corner] of triangle.entries()) {
      const place = old - (old % 3) + i;
      corners[place] = corner;
      sides.set(`${corner},${triangle[(i + 1) % 3]}`, place);
      open.push(place);
    }
  };
  for (let here = open.pop(); here !== undefined; here = open.pop()) {
    const [a = 0, b = 0, c = 0] = [here, next(here), next(next(here))].map(place => corners[place]);
    const there = sides.get(`${b},${a}`);
    const d = there === undefined ? undefined : corners[next(next(there))];
    if (there === undefined || d === undefined) continue;
    const isDent = dot(cross(way(a, b), way(a, c)), way(a, d)) > 1e-12;
    if (!isDent) continue;
    join(here, a, d, c);
    join(there, d, b, c);
  }
  return corners;
}
