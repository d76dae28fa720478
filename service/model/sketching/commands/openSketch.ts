// The sketch that is open for editing: commands read it, put another one in its place, and draw in it.
import { type Command, type Parameters, type Point, Refusal, type Run } from '../../commands/command.ts';
import type { Vec2 } from '../../geometry/flat.ts';
import { size, type Vec3 } from '../../geometry/vector.ts';
import type { Shape } from '../../sketchShapes/shapes.ts';
import { Snap } from '../../sketchShapes/spots.ts';
import { firstOf, type SketchCurve, type SketchData } from '../../state/sketch.ts';
import type { OpenSketch } from '../../state/state.ts';
import { inPlane, reachOf } from '../modelInPlane.ts';
import { isSound, type Keeps } from '../solving/mover.ts';
import { settled } from '../solving/settle.ts';
import type { Bond } from './Bond.ts';
import { type BondRecord, bondOfRecord, constraintOf } from './bonds.ts';
import { joints } from './joints.ts';

export function openSketchOf({ state }: Run): OpenSketch {
  if (!state.open) throw new Refusal('没有打开的草图');
  return state.open;
}

export function put(run: Run, sketch: SketchData): void {
  run.state = { ...run.state, open: { ...openSketchOf(run), sketch } };
  run.mode = 'work';
}

export function curveIn({ curves }: SketchData, id: number): SketchCurve {
  const curve = curves.find(known => known.id === id);
  if (!curve) throw new Refusal('图元不存在');
  return curve;
}

/** A point in the part's coordinates, or the name that an earlier command of the list gave it. */
export type Given = Point | string;

/** A kilometre, in millimetres: nobody draws so far from a model on purpose. */
const FAR = 1e6;

/** Reads points into the plane of the sketch. */
export const reader =
  (run: Run) =>
  (given: Given): Vec2 => {
    const point = typeof given === 'string' ? run.points?.[given] : given;
    if (!point) throw new Refusal('点无效');
    const at: Vec3 = [point.x, point.y, point.z];
    // Not a number is no place, either.
    if (!(size(at) < reachOf(run.document.content.elements) + FAR)) throw new Refusal('点超出建模范围');
    return inPlane(openSketchOf(run).sketch.frame)(at);
  };

/** New curves with the constraints between them. The user's constraints name them by the numbers in `named`. */
export type Drawing = {
  readonly shapes: readonly (Shape & Pick<SketchCurve, 'reference' | 'isGuide' | 'ofCircle' | 'isFillet'>)[];
  readonly bonds?: readonly Bond[];
  readonly named?: readonly number[];
  /** True if the curves always stay one shape. Icons for what holds them together would cover it. */
  readonly isOne?: boolean;
  /** The point that the user has set first, if it isn't the start or the centre of the first curve. */
  readonly first?: readonly [curve: number, snap: number];
  /** An older curve to whose shape it belongs. */
  readonly partOf?: SketchCurve | undefined;
  /** The curves that it mirrors, one for each. The images are as old as these, so that both halves give way alike. */
  readonly mirrors?: readonly SketchCurve[];
  /** An arc that the user drew clockwise: its start and end have changed places. */
  readonly turned?: boolean;
};

/** Answers with the ids of the new curves. */
export function draw(run: Run, drawing: Drawing, given: readonly BondRecord[] = []): number[] {
  const { shapes, bonds = [], first, partOf, mirrors, named, turned } = drawing;
  if (!shapes.every(isSound)) throw new Refusal('图元过小');
  const { sketch } = openSketchOf(run);
  const ids = shapes.map(() => run.document.nextId());
  // A shape that was made of a curve may still say to what that belongs.
  const curves = shapes.map((shape, i): SketchCurve => ({ ...shape, id: ids[i] ?? 0, first: undefined }));
  const leader = partOf ?? curves[0];
  const begun = first ? { id: ids[first[0]] ?? 0, snap: first[1] } : leader && firstOf(leader);
  const created = curves.map((curve, i) => {
    const source = mirrors?.[i];
    return { ...curve, first: source ? firstOf(source) : begun };
  });
  const grown = { ...sketch, curves: [...sketch.curves, ...created] };
  const own = bonds.map(bond => constraintOf(run, grown, ids, bond));
  const names = named?.map(i => ids[i] ?? 0) ?? ids;
  const others = given
    .map(bondOfRecord)
    .map(bond => constraintOf(run, grown, names, turned ? withEndsTurned(bond) : bond));
  // Old curves move only if the new ones can't.
  const attempts: Keeps[] = [({ id }) => (ids.includes(id) ? 'nothing' : 'firm'), () => 'nothing'];
  put(
    run,
    settled(grown, [...own, ...others], () => attempts),
  );
  return ids;
}

const withEndsTurned = (bond: Bond): Bond => ({
  ...bond,
  picks: bond.picks.map(pick => {
    const isEnd = pick.id < 0 && (pick.snap === Snap.START || pick.snap === Snap.END);
    return isEnd ? { ...pick, snap: Snap.START + Snap.END - pick.snap } : pick;
  }),
});

/** A command that draws. It reads its points by the function that it is given. */
export const drawing =
  (shapesOf: (at: (given: Given) => Vec2, parameters: Parameters) => Drawing | Shape): Command =>
  (run, parameters) => {
    const made = shapesOf(reader(run), parameters);
    const drawing: Drawing = 'kind' in made ? { shapes: [made] } : made;
    const bonds = [...joints(drawing.shapes), ...(drawing.bonds ?? [])];
    const hidden = drawing.isOne === true;
    draw(run, { ...drawing, bonds: bonds.map(bond => ({ ...bond, hidden })) }, parameters.Constraints ?? []);
  };
