// Shapes that have folded or collapsed, although their constraints hold.
import { add, cross, dot, left, minus, size, times, unit, type Vec2 } from '../../geometry/flat.ts';
import { areApart, boxOf } from '../../sketchShapes/boxes.ts';
import { Snap } from '../../sketchShapes/spots.ts';
import type { Constraint, SketchCurve } from '../../state/sketch.ts';
import { Kind } from './constraints.ts';

const along = ({ kind, points: [from, to] }: SketchCurve): Vec2 | undefined =>
  kind === 'line' && from && to ? minus(to, from) : undefined;

/**
 * Lines that point back now without having to turn. One that was so short that it could as well point the other way has only
 * grown.
 */
export function turnedBack(
  before: readonly SketchCurve[],
  now: readonly SketchCurve[],
  turned: ReadonlySet<number>,
): Set<number> {
  const old = new Map(before.map(curve => [curve.id, along(curve)]));
  const pointsBack = (curve: SketchCurve) => {
    const [was, is] = [old.get(curve.id), along(curve)];
    return was && is && dot(was, is) < -dot(is, is) / 50;
  };
  return new Set(now.flatMap(curve => (!turned.has(curve.id) && pointsBack(curve) ? curve.id : [])));
}

/** Lines of which hardly anything is left would turn back with the next change. */
const isVanishing = (before: SketchCurve, now: SketchCurve): boolean => {
  const [was, is] = [along(before), along(now)];
  return was !== undefined && is !== undefined && size(is) < size(was) / 25;
};

/** Where corners between lines have become flat, or bend to the other side. */
export function turnedCorners(
  before: readonly SketchCurve[],
  now: readonly SketchCurve[],
  constraints: readonly Constraint[],
): Constraint[] {
  const [old, headings] = [before, now].map(all => new Map(all.map(curve => [curve.id, along(curve)])));
  const bendIn = (all: typeof old, { on }: Constraint) => {
    const [a, b] = on.map(({ id }) => all?.get(id));
    return a && b && cross(unit(a), unit(b));
  };
  const isTurned = (one: Constraint) => {
    const [was, is] = [bendIn(old, one), bendIn(headings, one)];
    if (one.type !== Kind.COINCIDENCE || was === undefined || is === undefined) return false;
    return Math.abs(was) > 0.02 && Math.sign(was) * is < 0.01;
  };
  return constraints.filter(isTurned);
}

/** The sketch with some of its corners as they were bent before, between the ends that their lines have now. */
export function bentAgain(
  before: readonly SketchCurve[],
  now: readonly SketchCurve[],
  corners: readonly Constraint[],
): readonly SketchCurve[] {
  return corners.reduce((curves, { on }) => {
    const endsIn = (all: readonly SketchCurve[]) =>
      on.map(({ id, snap }): readonly Vec2[] => {
        const { points = [] } = all.find(curve => curve.id === id) ?? {};
        return snap === Snap.START ? points : points.toReversed();
      });
    const [[corner, from] = [], [, to] = []] = endsIn(before);
    const [[, start] = [], [, end] = []] = endsIn(curves);
    if (!corner || !from || !to || !start || !end) return curves;
    const [base, arm, way] = [minus(to, from), minus(corner, from), minus(end, start)];
    const length = dot(base, base);
    const at = add(
      start,
      add(times(way, dot(arm, base) / length), times(left(way), cross(base, arm) / length)),
    );
    return curves.map(curve => {
      const place = on.find(({ id }) => id === curve.id);
      if (!place) return curve;
      const other = place === on[0] ? start : end;
      return { ...curve, points: place.snap === Snap.START ? [at, other] : [other, at] } as SketchCurve;
    });
  }, now);
}

type Section = readonly [from: Vec2, to: Vec2];

/** Whether two points lie on a line, or on both sides of it. */
function positionTo([from, to]: Section, points: Section): 'on' | 'across' | 'beside' {
  const way = minus(to, from);
  const aside = points.map(point => cross(way, minus(point, from)) / dot(way, way));
  if (aside.every(one => Math.abs(one) < 1e-6)) return 'on';
  return Math.min(...aside) < -1e-6 && Math.max(...aside) > 1e-6 ? 'across' : 'beside';
}

/** Whether they cross, or lie on each other for more than a point. */
function areTangled(a: Section, b: Section): boolean {
  const place = positionTo(a, b);
  if (place !== 'on') return place === 'across' && positionTo(b, a) === 'across';
  const way = unit(minus(a[1], a[0]));
  const [own, others] = [a, b].map(ends => ends.map(end => dot(end, way))) as [number[], number[]];
  const [low, high] = [
    Math.max(Math.min(...own), Math.min(...others)),
    Math.min(Math.max(...own), Math.max(...others)),
  ];
  return high - low > 1e-6;
}

/** How many pairs of lines cross or lie on each other. */
function tangles(curves: readonly SketchCurve[]): number {
  const lines = curves.flatMap(({ kind, points: [from, to] }) =>
    kind === 'line' && from && to ? [{ ends: [from, to] as const, ...boxOf([from, to], 1e-6) }] : [],
  );
  let count = 0;
  for (const [i, line] of lines.entries())
    for (let k = 0; k < i; k += 1) {
      const other = lines[k];
      if (other && !areApart(line, other) && areTangled(line.ends, other.ends)) count += 1;
    }
  return count;
}

/** Counts everything that has turned back since, bends the other way or is newly tangled. */
export function foldsSince(
  before: readonly SketchCurve[],
  constraints: readonly Constraint[],
  turned: ReadonlySet<number>,
): (now: readonly SketchCurve[]) => number {
  const tangled = tangles(before);
  return now =>
    turnedBack(before, now, turned).size +
    turnedCorners(before, now, constraints).length +
    now.filter((curve, i) => isVanishing(before[i] ?? curve, curve)).length +
    Math.max(0, tangles(now) - tangled);
}
