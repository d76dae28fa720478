// Which element of a constraint the real kernel wants first, which point of it, and when its place.
import { Snap } from '../../sketchShapes/spots.ts';
import { Kind } from '../solving/constraints.ts';
import type { Bond, Picked } from './Bond.ts';
import { isMeant } from './bonds.ts';

const { ALL, POINT, START, END, MIDDLE, CENTER, ON_CURVE, START_TANGENT, END_TANGENT, KNOT, ORIGIN } = Snap;

type Side = (pick: Picked) => boolean;

/** Matches an element that was there before the command. */
const old =
  (...snaps: readonly number[]): Side =>
  ({ id, snap }) =>
    id >= 0 && snaps.includes(snap);

/** Matches an element that the command creates. */
const own =
  (snap: number, id = -1): Side =>
  pick =>
    pick.id === id && pick.snap === snap;

/** For sides whose place means nothing. It has to be zero. */
const unplaced =
  (side: Side): Side =>
  pick =>
    side(pick) && [pick.at?.x, pick.at?.y, pick.at?.z].every(value => !value);

const anyPoint = old(POINT, START, END, MIDDLE, CENTER, START_TANGENT, END_TANGENT, KNOT, ORIGIN);
/** The inner points of a spline are the only ones that are told apart by their place. */
const point: Side = pick => (pick.snap === KNOT ? anyPoint : unplaced(anyPoint))(pick);
const curve = old(ON_CURVE);
const whole = unplaced(old(ALL));
const shape = unplaced(own(ALL));

type Row = readonly [type: number, ...sides: readonly Side[]];

/** Points of the new shape lie on points or on curves. Where a line ends as a tangent, it names the whole circle. */
const tied = (...ends: readonly Side[]): Row[] =>
  ends.flatMap((end): Row[] => [
    [Kind.COINCIDENCE, point, unplaced(end)],
    [Kind.POINT_ON_CURVE, end, old(ON_CURVE, ALL)],
  ]);

const directed: readonly Row[] = [
  [Kind.HORIZONTAL, shape],
  [Kind.VERTICAL, shape],
  [Kind.PARALLEL, whole, shape],
  [Kind.PERPENDICULAR, whole, shape],
  [Kind.TANGENT, whole, shape],
];

/** The accepted forms, by what is drawn or bound. */
export const bondForms = {
  line: [...tied(own(START), own(END)), ...directed],
  rectangle: tied(own(START), own(END, -2)),
  centeredRectangle: tied(own(POINT), own(END, -2)),
  circle: [
    [Kind.COINCIDENCE, point, unplaced(own(CENTER))],
    [Kind.POINT_ON_CURVE, unplaced(own(CENTER)), curve],
    [Kind.POINT_ON_CURVE, point, shape],
    [Kind.TANGENT, shape, whole],
  ],
  arc: [
    ...tied(own(START), own(END), own(CENTER)),
    [Kind.POINT_ON_CURVE, unplaced(own(ON_CURVE)), anyPoint],
    [Kind.TANGENT, unplaced(curve), unplaced(own(ON_CURVE))],
    // It goes on from the end of a curve.
    [Kind.TANGENT, unplaced(own(ON_CURVE)), unplaced(curve)],
    [Kind.TANGENT, shape, whole],
  ],
  ellipse: tied(own(CENTER)),
  polygon: [
    [Kind.COINCIDENCE, unplaced(own(CENTER)), point],
    [Kind.POINT_ON_CURVE, own(CENTER), curve],
  ],
  slot: [
    ...tied(own(START), own(MIDDLE), own(END), own(CENTER)),
    ...directed,
    [Kind.POINT_ON_CURVE, own(ON_CURVE), anyPoint],
  ],
  point: [
    [Kind.COINCIDENCE, point, unplaced(own(POINT))],
    [Kind.POINT_ON_CURVE, curve, own(POINT)],
  ],
  spline: tied(own(START), own(END)),
  /** What the user binds by picking it. */
  picked: [
    ...[Kind.COINCIDENCE, Kind.SAME_X, Kind.SAME_Y].map((type): Row => [type, anyPoint, anyPoint]),
    ...[Kind.PARALLEL, Kind.PERPENDICULAR, Kind.COLLINEAR, Kind.EQUAL_LENGTH, Kind.EQUAL_RADIUS].map(
      (type): Row => [type, whole, whole],
    ),
    [Kind.POINT_ON_CURVE, anyPoint, old(ALL)],
    [Kind.POINT_ON_CURVE, old(ALL), anyPoint],
    [Kind.HORIZONTAL, old(ALL)],
    [Kind.VERTICAL, old(ALL)],
    [Kind.TANGENT, old(ALL), old(ALL)],
    [Kind.GROUND, old(ALL)],
    [Kind.GROUND, anyPoint],
    [Kind.SYMMETRY, whole, whole, whole],
    [Kind.SYMMETRY, whole, anyPoint, anyPoint],
    [Kind.PENETRATION, curve, anyPoint],
  ],
  /** A dragged point holds to where it was put, and things are fixed. */
  afterwards: [
    [Kind.COINCIDENCE, point, unplaced(anyPoint)],
    [Kind.POINT_ON_CURVE, unplaced(anyPoint), old(ALL)],
    [Kind.GROUND, unplaced(anyPoint)],
    [Kind.GROUND, whole],
  ],
} satisfies Readonly<Record<string, readonly Row[]>>;

export const isWellFormed =
  (form: keyof typeof bondForms) =>
  ({ type, picks }: Bond): boolean => {
    const meant = picks.filter(isMeant);
    const rows: readonly Row[] = bondForms[form];
    return rows.some(
      ([kind, ...sides]) =>
        kind === type &&
        sides.length === meant.length &&
        sides.every((side, i) => meant[i] && side(meant[i])),
    );
  };
