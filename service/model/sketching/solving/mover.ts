// Moves curves until constraints hold, while some of them keep what they are told to.
import { distance, size } from '../../geometry/flat.ts';
import { lengthOf, roundOf, type Shape } from '../../sketchShapes/shapes.ts';
import { type Constraint, firstOf, type SketchCurve } from '../../state/sketch.ts';
import { Kind } from './constraints.ts';
import type { Ease } from './ease.ts';
import { AT_RADIUS } from './numbers.ts';
import { solve } from './solver.ts';
import { Unknowns } from './Unknowns.ts';

/**
 * What a curve keeps while constraints are met: everything (`firm` and `still`), the point where it was begun, its centre, or its
 * form while it moves. Others go a long way round what stands firm. Round what stands still they don't: another attempt is made.
 */
export type Kept = 'firm' | 'still' | 'begin' | 'center' | 'form' | 'nothing';
export type Keeps = (curve: SketchCurve) => Kept;

export const free: Keeps = () => 'nothing';

export type Mover = (keeps: Keeps) => readonly SketchCurve[] | undefined;

/** How long a line is, or how large the radius of what is round. An arc can be shorter than that. */
export function extentOf(shape: Shape): number {
  const [first, second] = shape.points;
  return Math.min(
    'size' in shape ? shape.size : Infinity,
    shape.kind !== 'point' && first && second ? distance(first, second) : Infinity,
    shape.kind === 'arc' ? lengthOf(shape) : Infinity,
  );
}

/** Nothing for what isn't round. */
export const radiusOf = (shape: Shape): number => size(roundOf(shape)?.x ?? [0, 0]);

export const largestIn = (curves: readonly SketchCurve[]): number =>
  Math.max(...curves.map(extentOf).filter(Number.isFinite));

export const linesIn = (curves: readonly SketchCurve[]): ReadonlySet<number> =>
  new Set(curves.flatMap(({ id, kind }) => (kind === 'line' ? id : [])));

export const isSound = (shape: Shape): boolean => extentOf(shape) > 1e-6;

/** Where a curve shrinks to nothing, all that is asked of it may hold. */
const hasVanished = (before: Shape, now: Shape): boolean =>
  !isSound(now) || extentOf(now) < 1e-4 * extentOf(before);

/** The ends of what is left of a circle may slide along it while it stands still, but not far. */
const hasSlid = (before: SketchCurve, now: SketchCurve): boolean =>
  now !== before && now.kind === 'arc' && wayOf([before], now) > lengthOf(before) / 5;

/** How far a curve is from where it was among others. */
export function wayOf(curves: readonly SketchCurve[], curve: SketchCurve): number {
  const before = curves.find(({ id }) => id === curve.id) ?? curve;
  const sizeOf = (shape: Shape) => ('size' in shape ? shape.size : 0);
  const ways = curve.points.map((point, i) => distance(point, before.points[i] ?? point));
  return Math.max(...ways, Math.abs(sizeOf(curve) - sizeOf(before)));
}

export const farthest = (before: readonly SketchCurve[], now: readonly SketchCurve[]): number =>
  Math.max(...now.map(curve => wayOf(before, curve)));

/** What is dragged stays on the side of others where it was before. */
type Dragging = { readonly solving: typeof solve; readonly before: readonly SketchCurve[] };

/** Moves curves until constraints hold, while each keeps what it is told to. Under a finger all lines go by their ends. */
export function mover(
  curves: readonly SketchCurve[],
  constraints: readonly Constraint[],
  turned: ReadonlySet<number> | undefined,
  easeOf: Ease,
  { solving, before }: Dragging = { solving: solve, before: curves },
): Mover {
  const unknowns = new Unknowns(curves, turned, before);
  const equations = unknowns.equations(constraints);
  const touching = constraints.flatMap(({ type, on }) =>
    type === Kind.TANGENT ? on.map(({ id }) => id) : [],
  );
  // Only a finger may take the end of an arc past the other one.
  const arcs = curves.filter(({ id, kind }) => kind === 'arc' && (turned || touching.includes(id)));
  const isBetween = ({ id }: SketchCurve) => touching.indexOf(id) < touching.lastIndexOf(id);

  return keeps => {
    const kept = curves.map(keeps);
    const wishes = curves.flatMap((curve, k) => {
      if (kept[k] === 'begin') return [unknowns.standing(firstOf(curve))];
      return kept[k] === 'form' ? [unknowns.form(curve)] : [];
    });
    const weights = curves.flatMap((curve, k) => {
      const slides = (i: number) => curve.ofCircle === true && i > AT_RADIUS;
      const stays = (i: number) =>
        kept[k] === 'firm' || (kept[k] === 'still' && !slides(i)) || (kept[k] === 'center' && i < AT_RADIUS);
      return unknowns.reads(curve.id).map((_, i) => (stays(i) ? 0 : easeOf(curve, i)));
    });
    const numbers = solving(unknowns.numbers, [...equations, ...wishes], Float64Array.from(weights));
    if (!numbers || arcs.some(curve => unknowns.isTurnedOver(curve, numbers, isBetween(curve))))
      return undefined;
    const result = unknowns.curvesAt(numbers);
    const isSpoiled = (curve: SketchCurve, k: number) => {
      const before = curves[k] ?? curve;
      return hasVanished(before, curve) || (kept[k] === 'still' && hasSlid(before, curve));
    };
    return result.some(isSpoiled) ? undefined : result;
  };
}
