// Keeps what stands level, upright or smooth, although nothing holds it so: who has drawn it that way wants it to stay.
import { cross, dot, minus, unit } from '../../geometry/flat.ts';
import type { Spot } from '../../sketchShapes/shapes.ts';
import { isEnd, Snap } from '../../sketchShapes/spots.ts';
import type { Constraint, SketchCurve } from '../../state/sketch.ts';
import { isDimension, Kind, levels, outward } from './constraints.ts';
import { DETOUR, detoursFrom } from './detours.ts';
import { type Attempts, moved } from './giveWay.ts';
import { tiedTo } from './groups.ts';
import { farthest } from './mover.ts';
import { unmetIn } from './Unknowns.ts';

type Curves = readonly SketchCurve[];

const EXACT = 1e-6;

const ofDirection: readonly number[] = [
  Kind.PARALLEL,
  Kind.OFFSET,
  Kind.SYMMETRY,
  Kind.COLLINEAR,
  Kind.REGULAR,
];

/** Whether two curves go on into each other at their ends. */
function isSmooth(a: Spot, b: Spot): boolean {
  const [here, there] = [unit(outward(a)), unit(outward(b))];
  return dot(here, there) < 0 && Math.abs(cross(here, there)) < EXACT;
}

/**
 * The last side of an outline, a chord, or the wall behind a round end. A line that may turn takes along what has its direction
 * from it.
 */
export function seenIn(
  curves: Curves,
  constraints: readonly Constraint[],
  turning: readonly SketchCurve[] = [],
): Constraint[] {
  const held = constraints.filter(({ type }) => levels.includes(type)).map(({ on }) => on[0]?.id);
  const loose = [...turning, ...curves.filter(({ isLetGo }) => isLetGo)].map(({ id }) => id);
  const known = new Set([...held, ...tiedTo(loose, constraints, ofDirection)]);
  const sides = curves.flatMap(({ id, kind, points: [from, to] }) => {
    if (kind !== 'line' || !from || !to || known.has(id)) return [];
    const [x, y] = unit(minus(to, from));
    const type = Math.abs(y) < EXACT ? Kind.HORIZONTAL : Math.abs(x) < EXACT ? Kind.VERTICAL : undefined;
    return type ? [{ id: 0, type, on: [{ id, snap: Snap.ALL }] }] : [];
  });
  const arcs = new Set(curves.flatMap(({ id, kind }) => (kind === 'arc' ? id : [])));
  const touching = constraints.filter(({ type }) => type === Kind.TANGENT);
  const joints = constraints.flatMap(({ type, on }) => {
    if (type !== Kind.COINCIDENCE || !on.every(isEnd) || !on.some(({ id }) => arcs.has(id))) return [];
    if (touching.some(one => one.on.every(({ id }) => on.some(place => place.id === id)))) return [];
    const [a, b] = on.flatMap(({ id, snap }) => {
      const shape = curves.find(curve => curve.id === id);
      return shape ? { shape, snap } : [];
    });
    return a && b && isSmooth(a, b) ? [{ id: 0, type: Kind.TANGENT, on }] : [];
  });
  return [...sides, ...joints];
}

export function movedAsSeen(
  curves: Curves,
  constraints: readonly Constraint[],
  attempts: Attempts,
  added: readonly Constraint[],
): Curves | undefined {
  const result = moved(curves, constraints, attempts);
  const all = seenIn(curves, constraints);
  /** A side may turn for what is asked of it, but smooth joints stay smooth. */
  const beside = (asked: readonly Constraint[]) => {
    const ids = new Set(asked.flatMap(({ on }) => on.map(({ id }) => id)));
    return all.filter(({ type, on }) => type === Kind.TANGENT || !on.some(({ id }) => ids.has(id)));
  };
  const seen = beside(added.filter(one => !isDimension(one)));
  if (!result || unmetIn(result, seen).length === 0) return result;
  const { isFolded } = detoursFrom(curves, constraints, new Set());
  const way = farthest(curves, result);
  // Of two sides that get another angle, one has to turn.
  for (const held of [seen, beside(added)]) {
    const kept = moved(curves, [...constraints, ...held], attempts);
    if (kept && farthest(curves, kept) < DETOUR * way && (!isFolded(kept) || isFolded(result))) return kept;
  }
  return result;
}
