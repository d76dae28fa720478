// Symmetries, lengths, and what is fixed or from the model, when a curve is cut: they hold its course and its ends from then on.
// All other constraints go on as `reshaping.ts` says.
import type { Run } from '../../../commands/command.ts';
import { distance } from '../../../geometry/flat.ts';
import { at, isClosed, type Line, type Shape } from '../../../sketchShapes/shapes.ts';
import { Snap } from '../../../sketchShapes/spots.ts';
import type { Constraint, Place, SketchCurve, SketchData } from '../../../state/sketch.ts';
import { isDimension, Kind, mirrorAt } from '../../solving/constraints.ts';
import { spotsOf } from '../../solving/settle.ts';

const { ALL, START, END, MIDDLE, ON_CURVE } = Snap;

/** Which ends mirror each other. */
function endsOf(axis: Line, a: Shape, b: Shape): readonly (readonly [snap: number, other: number])[] {
  if (isClosed(a) || isClosed(b)) return [];
  const image = mirrorAt(axis)(at(a, 0));
  const isTurned = distance(image, at(b, 1)) < distance(image, at(b, 0));
  return [
    [START, isTurned ? END : START],
    [END, isTurned ? START : END],
  ];
}

function symmetricInParts(one: Constraint, [axis, a, b]: readonly Shape[]): Constraint[] {
  const [line, ...halves] = one.on;
  if (!line || axis?.kind !== 'line' || !a || !b) return [one];
  return [[ON_CURVE, ON_CURVE], ...endsOf(axis, a, b)].map(snaps => ({
    ...one,
    on: [line, ...halves.map((half, i) => ({ ...half, snap: snaps[i] ?? ALL }))],
  }));
}

/** What is fixed, or taken from the model, stays on its course and keeps its ends. */
function heldInParts(one: Constraint, [shape]: readonly Shape[]): Constraint[] {
  const ends = shape && !isClosed(shape) ? [START, END] : [];
  const type = one.type === Kind.GROUND ? Kind.GROUND : Kind.COINCIDENCE;
  return [
    { ...one, type: Kind.COLLINEAR, on: one.on.toReversed() },
    ...ends.map(snap => ({ ...one, type, on: one.on.map(place => ({ ...place, snap })) })),
  ];
}

const endsAt = (place: Place): Place[] => [START, END].map(snap => ({ ...place, snap }));

/** A length becomes the distance of the ends. Lines stay as long as each other from end to end. */
const lengthBetweenEnds = (one: Constraint): Constraint[] => [
  {
    ...one,
    type: one.type === Kind.LENGTH ? Kind.DISTANCE : one.type,
    on: one.on.flatMap(endsAt),
  },
];

/** The middle of a side stays halfway between its ends. */
function halfway(one: Constraint, shapes: readonly Shape[]): Constraint[] {
  const isHalf = ({ snap }: Place, i: number) => snap === MIDDLE && shapes[i]?.kind === 'line';
  const others = one.on.filter((place, i) => !isHalf(place, i));
  const on = [...others, ...one.on.filter(isHalf).flatMap(endsAt)];
  const types = one.type === Kind.COINCIDENCE ? [Kind.SAME_X, Kind.SAME_Y] : [one.type];
  return types.map(type => ({ ...one, type, on }));
}

const divisions: Partial<Record<number, typeof heldInParts>> = {
  [Kind.LENGTH]: lengthBetweenEnds,
  [Kind.EQUAL_LENGTH]: lengthBetweenEnds,
  [Kind.COINCIDENCE]: halfway,
  [Kind.SAME_X]: halfway,
  [Kind.SAME_Y]: halfway,
  [Kind.SYMMETRY]: symmetricInParts,
  [Kind.GROUND]: heldInParts,
  [Kind.CONVERT_EDGE]: heldInParts,
};

/** The constraints of a sketch in which curves are about to be cut. What is left of a spline has other points than it had. */
export function beforeCut(
  run: Run,
  { curves, constraints }: SketchData,
  cut: readonly SketchCurve[],
): Constraint[] {
  const isCut = ({ id, snap }: Place) => {
    const curve = cut.find(one => one.id === id);
    if (snap === MIDDLE) return curve?.kind === 'line';
    return snap === ALL && curve !== undefined && curve.kind !== 'spline' && curve.kind !== 'control';
  };
  return constraints.flatMap(one => {
    const held = one.type === Kind.SYMMETRY ? one.on.slice(1) : one.on;
    const divide = divisions[one.type];
    if (!divide || !held.some(isCut)) return one;
    const shapes = spotsOf(curves, one).map(({ shape }) => shape);
    // Clients know a dimension by its id.
    const idOf = (part: Constraint) => (isDimension(part) ? part.id : run.document.nextId());
    return divide(one, shapes).map(part => ({ ...part, id: idOf(part) }));
  });
}
