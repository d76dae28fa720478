// Which numbers of curves change before others do.
import { Snap } from '../../sketchShapes/spots.ts';
import type { Constraint, SketchCurve } from '../../state/sketch.ts';
import { Kind } from './constraints.ts';
import { AT_RADIUS } from './numbers.ts';

/**
 * Arcs and circles keep their radius, polygons their centre, splines their form beside their offsets, and what is mirrored
 * its axis, unless something else demands it. An arc that was drawn between two others changes its radius rather than move them
 * with its centre, and so does a circle between three others, but not under a finger.
 */
function stiffIn(constraints: readonly Constraint[], isDragged: boolean) {
  const leading = (kind: number) =>
    new Set(constraints.flatMap(({ type, on }) => (type === kind ? on[0]?.id : [])));
  const [centers, sources, axes] = [leading(Kind.REGULAR), leading(Kind.OFFSET), leading(Kind.SYMMETRY)];
  const joined = constraints.flatMap(({ type, on }) => (type === Kind.COINCIDENCE ? on : []));
  const isBetween = (id: number) =>
    [Snap.START, Snap.END].every(end => joined.some(place => place.id === id && place.snap === end));
  const touching = constraints.filter(({ type }) => type === Kind.TANGENT);
  const touchesOf = (id: number) => touching.filter(({ on }) => on.some(place => place.id === id)).length;
  return ({ id, kind, ofCircle }: SketchCurve, i: number): boolean => {
    if (kind === 'arc')
      return i === AT_RADIUS && (ofCircle === true || !isBetween(id) || (isDragged && touchesOf(id) > 0));
    if (kind === 'circle' && !centers.has(id)) return i === AT_RADIUS && (isDragged || touchesOf(id) < 3);
    if (kind === 'line') return axes.has(id);
    return kind === 'spline' || kind === 'control' ? sources.has(id) : centers.has(id) && i < AT_RADIUS;
  };
}

export type Ease = (curve: SketchCurve, i: number) => number;
export type IsPulled = (curve: SketchCurve, i: number) => boolean;

/** How easily each number of a curve changes. What a finger pulls stays where it is, if the others can follow. */
export function easeIn(
  constraints: readonly Constraint[],
  turned: ReadonlySet<number>,
  isPulled?: IsPulled,
): Ease {
  const isStiff = stiffIn(constraints, isPulled !== undefined);
  return (curve, i) => {
    if (turned.has(curve.id) && i === AT_RADIUS) return 1e-8;
    // With less, the rest of the first step would count more than the finger.
    if (isPulled?.(curve, i)) return 1e-5;
    return isStiff(curve, i) ? 1e-4 : 1;
  };
}
