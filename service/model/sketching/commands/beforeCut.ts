// What holds a curve from end to end lets go when that is cut. It holds what is left by single points instead.
import type { Run } from '../../commands/command.ts';
import { distance } from '../../geometry/flat.ts';
import { at, isClosed, type Line, type Shape } from '../../sketchShapes/shapes.ts';
import { Snap } from '../../sketchShapes/spots.ts';
import type { Constraint, Place, SketchCurve, SketchData } from '../../state/sketch.ts';
import { Kind, mirrorAt } from '../solving/constraints.ts';
import { spotsOf } from '../solving/settle.ts';

const { ALL, START, END, CENTER, QUARTER } = Snap;

type Pair = readonly [snap: number, other: number];

/** The points beside its ends that hold a curve on its course. A mirrored ellipse runs the other way round. */
const coursePoints: Partial<Record<Shape['kind'], readonly Pair[]>> = {
  circle: [[CENTER, CENTER]],
  arc: [[CENTER, CENTER]],
  ellipse: [
    [CENTER, CENTER],
    [QUARTER, QUARTER],
    [QUARTER + 1, QUARTER + 3],
  ],
};

function endPairs(axis: Line, a: Shape, b: Shape): readonly Pair[] {
  if (isClosed(a) || isClosed(b)) return [];
  const image = mirrorAt(axis)(at(a, 0));
  const isTurned = distance(image, at(b, 1)) < distance(image, at(b, 0));
  return [
    [START, isTurned ? END : START],
    [END, isTurned ? START : END],
  ];
}

function symmetricByPoints(one: Constraint, [axis, a, b]: readonly Shape[]): Constraint[] {
  const [line, ...halves] = one.on;
  if (!line || axis?.kind !== 'line' || !a || !b) return [one];
  const byPoints = [...(coursePoints[a.kind] ?? []), ...endPairs(axis, a, b)].map(pair => ({
    ...one,
    on: [line, ...halves.map((half, i) => ({ ...half, snap: pair[i] ?? ALL }))],
  }));
  const isRound = a.kind === 'circle' || a.kind === 'arc';
  return isRound ? [...byPoints, { ...one, type: Kind.EQUAL_RADIUS, on: halves }] : byPoints;
}

/** What is fixed, or taken from the model, stays on its course and keeps its ends. */
function heldByPoints(one: Constraint, [shape]: readonly Shape[]): Constraint[] {
  const ends = shape && !isClosed(shape) ? [START, END] : [];
  const type = one.type === Kind.GROUND ? Kind.GROUND : Kind.COINCIDENCE;
  return [
    { ...one, type: Kind.COLLINEAR, on: one.on.toReversed() },
    ...ends.map(snap => ({ ...one, type, on: one.on.map(place => ({ ...place, snap })) })),
  ];
}

const byPoints: Partial<Record<number, typeof heldByPoints>> = {
  [Kind.SYMMETRY]: symmetricByPoints,
  [Kind.GROUND]: heldByPoints,
  [Kind.CONVERT_EDGE]: heldByPoints,
};

/** The constraints of a sketch in which curves are about to be cut. What is left of a spline has other points than it had. */
export function beforeCut(
  run: Run,
  { curves, constraints }: SketchData,
  cut: readonly SketchCurve[],
): Constraint[] {
  const isCut = ({ id, snap }: Place) =>
    snap === ALL && cut.some(curve => curve.id === id && curve.kind !== 'spline' && curve.kind !== 'control');
  return constraints.flatMap(one => {
    const held = one.type === Kind.SYMMETRY ? one.on.slice(1) : one.on;
    const divide = byPoints[one.type];
    if (!divide || !held.some(isCut)) return one;
    const shapes = spotsOf(curves, one).map(({ shape }) => shape);
    return divide(one, shapes).map(part => ({ ...part, id: run.document.nextId() }));
  });
}
