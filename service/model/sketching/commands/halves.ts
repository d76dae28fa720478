// What becomes of a symmetry when one of its halves is cut.
import type { Run } from '../../commands/command.ts';
import { distance } from '../../geometry/flat.ts';
import { at, isClosed, type Line, type Shape } from '../../sketchShapes/shapes.ts';
import { Snap } from '../../sketchShapes/spots.ts';
import type { Constraint, Place, SketchCurve, SketchData } from '../../state/sketch.ts';
import { Kind, mirrorAt } from '../solving/constraints.ts';
import { spotsOf } from '../solving/settle.ts';

const { ALL, START, END, CENTER, QUARTER } = Snap;

type Pair = readonly [snap: number, other: number];

/**
 * The points beside its ends that hold a curve on its course. A mirrored ellipse runs the other way round. What is left of a
 * spline has points of its own, so it lets go.
 */
const coursePoints: Partial<Record<Shape['kind'], readonly Pair[]>> = {
  line: [],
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

/** The constraints of a sketch in which curves are about to be cut. Halves stay symmetric by those points that are left. */
export function beforeCut(
  run: Run,
  { curves, constraints }: SketchData,
  cut: readonly SketchCurve[],
): Constraint[] {
  const isCut = ({ id, snap }: Place) => snap === ALL && cut.some(curve => curve.id === id);
  return constraints.flatMap((one): Constraint | Constraint[] => {
    const [line, ...halves] = one.on;
    const [axis, a, b] = spotsOf(curves, one).map(({ shape }) => shape);
    const course = a && coursePoints[a.kind];
    const isHalved = one.type === Kind.SYMMETRY && halves.some(isCut);
    if (!isHalved || !line || axis?.kind !== 'line' || !course || !b) return one;
    const pairs = [...course, ...endPairs(axis, a, b)];
    const on = pairs.map(pair => [line, ...halves.map((half, i) => ({ ...half, snap: pair[i] ?? ALL }))]);
    const parts = on.map(on => ({ ...one, id: run.document.nextId(), on }));
    const isRound = a.kind === 'circle' || a.kind === 'arc';
    const alike = { ...one, id: run.document.nextId(), type: Kind.EQUAL_RADIUS, on: halves };
    return isRound ? [...parts, alike] : parts;
  });
}
