// Shapes that have folded or collapsed, although their constraints hold.
import { cross, dot, minus, unit, type Vec2 } from '../../geometry/flat.ts';
import { areApart, boxOf } from '../../sketchShapes/boxes.ts';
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
    return was && is && dot(was, is) < -dot(is, is) / 4;
  };
  return new Set(now.flatMap(curve => (!turned.has(curve.id) && pointsBack(curve) ? curve.id : [])));
}

/** How many corners between lines have become flat, or bend to the other side. */
export function turnedCorners(
  before: readonly SketchCurve[],
  now: readonly SketchCurve[],
  constraints: readonly Constraint[],
): number {
  const [old, headings] = [before, now].map(all => new Map(all.map(curve => [curve.id, along(curve)])));
  const bendIn = (all: typeof old, { on }: Constraint) => {
    const [a, b] = on.map(({ id }) => all?.get(id));
    return a && b && cross(unit(a), unit(b));
  };
  const isTurned = (one: Constraint) => {
    const [was, is] = [bendIn(old, one), bendIn(headings, one)];
    if (one.type !== Kind.COINCIDENCE || was === undefined || is === undefined) return false;
    return Math.abs(is) < 1e-6 || (was * is < 0 && Math.abs(was) > 0.02);
  };
  return constraints.filter(isTurned).length;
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
export function tangles(curves: readonly SketchCurve[]): number {
  const lines = curves.flatMap(({ kind, points: [from, to] }) =>
    kind === 'line' && from && to ? [{ ends: [from, to] as const, ...boxOf([from, to]) }] : [],
  );
  let count = 0;
  for (const [i, line] of lines.entries())
    for (let k = 0; k < i; k += 1) {
      const other = lines[k];
      if (other && !areApart(line, other) && areTangled(line.ends, other.ends)) count += 1;
    }
  return count;
}
