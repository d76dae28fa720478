// Pieces of one curve stay on its course, also when some of them are deleted.
import { isEnd, Snap } from '../../../sketchShapes/spots.ts';
import {
  type Constraint,
  firstOf,
  type Place,
  type SketchCurve,
  type SketchData,
} from '../../../state/sketch.ts';
import { Kind, spans } from '../../solving/constraints.ts';
import { groupsOf } from '../../solving/groups.ts';
import type { Bond } from '../Bond.ts';

/** What ties the pieces of a line, an arc or an ellipse to the first of them. */
export const onCourse = (pieces: readonly Pick<SketchCurve, 'id' | 'kind'>[]): Bond[] =>
  pieces
    .slice(1)
    .filter(({ kind }) => ['line', 'arc', 'ellipse'].includes(kind))
    .map(other => ({
      type: Kind.COLLINEAR,
      picks: [pieces[0] ?? other, other].map(({ id }) => ({ id, snap: Snap.ALL })),
    }));

const isTie = ({ type, on }: Constraint): boolean =>
  type === Kind.COLLINEAR && !on.some(({ outside }) => outside);

/** Whether more of the same curve may be left. */
export const isPiece = ({ constraints }: SketchData, { id }: SketchCurve): boolean =>
  constraints.some(one => isTie(one) && one.on.some(place => place.id === id));

/** For each curve that goes, a piece of the same one that is left. */
function heirsOf({ curves, constraints }: SketchData, ids: readonly number[]): Map<number, SketchCurve> {
  const ties = constraints.filter(isTie);
  return new Map(
    groupsOf({ curves, constraints: ties }).flatMap(group =>
      group.curves.flatMap(gone => {
        const isHeir = (other: SketchCurve) =>
          !ids.includes(other.id) && firstOf(other).id === firstOf(gone).id;
        const heir = ids.includes(gone.id) && group.curves.find(isHeir);
        return heir ? [[gone.id, heir] as const] : [];
      }),
    ),
  );
}

/** The constraints of a sketch before curves go. What holds the course or the centre of a piece holds another one instead. */
export function heldByPieces(sketch: SketchData, ids: readonly number[]): readonly Constraint[] {
  const heirs = heirsOf(sketch, ids);
  if (heirs.size === 0) return sketch.constraints;
  const isCourse = ({ snap }: Place) => snap === Snap.ALL || snap === Snap.CENTER;
  return sketch.constraints.flatMap(one => {
    const isHeld = ({ id }: { readonly id: number }) => heirs.has(id);
    if (!one.on.some(isHeld) || sketch.curves.some(curve => isHeld(curve) && spans(one, curve))) return one;
    // What isn't the end of another side stays in line with an end that is gone.
    const [end, other] = one.on.toSorted((a, b) => Number(isHeld(b)) - Number(isHeld(a)));
    const isLeft = one.type === Kind.COINCIDENCE && end && isEnd(end) && other && !isEnd(other);
    const on = one.on.map(place => {
      const heir = isCourse(place) || (isLeft && place === end) ? heirs.get(place.id) : undefined;
      return heir ? { ...place, id: heir.id, snap: isLeft ? Snap.ALL : place.snap } : place;
    });
    if (isLeft) return { ...one, type: Kind.POINT_ON_CURVE, on };
    const isIdle = isTie(one) && on.every(({ id }) => id === on[0]?.id);
    return isIdle ? [] : { ...one, on };
  });
}
