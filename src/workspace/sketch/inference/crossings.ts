import type { Vector3 } from 'three';
import { computIntersectPnt, isPntOnLine } from '../../scene/sketchPlane/lines.ts';
import type { Round } from '../../scene/sketchPlane/rounds.ts';
import { type Line, nearestOn, type Path } from './nearness.ts';

/** The nearest place where two curves cross. Lines and arcs count beyond their ends, too. */
export const crossingOf = (a: Path, b: Path, near: Vector3): Vector3 | undefined =>
  crossings(a, b).sort((one, other) => one.distanceTo(near) - other.distanceTo(near))[0];

function crossings(a: Path, b: Path): Vector3[] {
  if (a.line && b.line) {
    const place = computIntersectPnt(...a.line, ...b.line);
    return place ? [place] : [];
  }
  if (a.line && b.round) return ends(a.line, b.round);
  if (a.round && b.round) return ends(commonChord(a.round, b.round), b.round);
  if (!a.chain) return b.line || b.chain ? crossings(b, a) : [];
  return a.chain.slice(1).flatMap((end, i) => {
    const piece = [a.chain?.[i] ?? end, end] as const;
    return crossings({ line: piece }, b).filter(place => isPntOnLine(place, ...piece));
  });
}

/** In millimetres. Rounding may part curves that touch. */
const slack = 1e-4;

/** Where the line enters the circle and leaves it. */
function ends(line: Line, { center, radius }: Round): Vector3[] {
  const middle = nearestOn({ line }, center);
  const aside = middle.distanceTo(center);
  // Circles with one centre have no chord: its numbers are NaN.
  if (!(aside < radius + slack)) return [];
  const half = Math.sqrt(Math.max(0, radius ** 2 - aside ** 2));
  const way = line[1].clone().sub(line[0]).setLength(half);
  return [middle.clone().add(way), middle.sub(way)];
}

/** Circles that cross do so on this line. */
function commonChord(a: Round, b: Round): Line {
  const way = b.center.clone().sub(a.center);
  const share = (1 + (a.radius ** 2 - b.radius ** 2) / way.lengthSq()) / 2;
  const middle = a.center.clone().addScaledVector(way, share);
  return [middle, way.set(-way.y, way.x, 0).add(middle)];
}
