// Curves at a distance from others. Those that lead from one to the next are offset as one outline.
import { distance, left, minus, unit } from '../../sketches/flat.ts';
import { at, nearest, type Shape } from '../../sketches/shapes.ts';
import type { SketchCurve } from '../../sketches/sketch.ts';
import { Snap } from '../../sketches/spots.ts';
import { type Command, type Parameters, Refusal, type Run } from '../../state/command.ts';
import { areaOf } from '../areas.ts';
import { beside } from '../beside.ts';
import { type Chain, chains, outlineOf, type Step } from '../chains.ts';
import { Kind } from '../constraints.ts';
import { crossings, endless, part } from '../crossings.ts';
import { spaceOf } from '../elements.ts';
import { type Bond, joints } from '../joints.ts';
import { curveIn, draw, openSketch } from './openSketch.ts';
import { handlePreview } from './previews.ts';
import { drivenBy } from './sizes.ts';

/** Positive distances lead out of a closed outline, out of an arc, and to the left of a line. */
function sideOf({ steps, closed }: Chain): 1 | -1 {
  if (!closed) return steps[0]?.curve.kind === 'line' ? 1 : -1;
  return areaOf(outlineOf(steps)) > 0 ? -1 : 1;
}

type Copy = {
  readonly step: Step;
  readonly shape: Shape;
  readonly aside: number;
  readonly isCut?: boolean;
};

/** Lengthens or shortens two neighbours so that they meet again. */
function joined(copies: Copy[], i: number, next: number): void {
  const [a, b] = [copies[i], copies[next]];
  if (!a || !b || a === b) return;
  const ends = [a.step.backward ? 0 : 1, b.step.backward ? 1 : 0];
  const [end, start] = [at(a.shape, ends[0] ?? 0), at(b.shape, ends[1] ?? 0)];
  if (distance(end, start) < 1e-6) return;
  const [meeting] = crossings(a.shape, b.shape, endless(a.shape), endless(b.shape)).sort(
    (one, other) => distance(one.at, end) - distance(other.at, end),
  );
  if (!meeting) return;
  const upTo = ({ shape }: Copy, end: number | undefined, place: number) =>
    end === 0 ? part(shape, place, 1) : part(shape, 0, place);
  copies[i] = { ...a, shape: upTo(a, ends[0], meeting.here), isCut: true };
  copies[next] = { ...b, shape: upTo(b, ends[1], meeting.there), isCut: true };
}

function offset(run: Run, { OffsetCurveIds }: Parameters, distance: number): Copy[] {
  const { sketch } = openSketch(run);
  const curves: SketchCurve[] = OffsetCurveIds.map((id: number) => curveIn(sketch, id));
  return chains(curves).flatMap(chain => {
    const aside = sideOf(chain) * distance;
    const copies = chain.steps.map((step): Copy => {
      const own = step.backward ? -aside : aside;
      const shape = beside(step.curve, own);
      if (!shape) throw new Refusal('偏移距离过大');
      return { step, shape, aside: own };
    });
    for (let i = chain.closed ? 0 : 1; i < copies.length; i += 1) joined(copies, (i || copies.length) - 1, i);
    return copies;
  });
}

/** The copy of a spline follows it as a whole, so one that was cut to meet its neighbours can't. */
function bondOf({ step: { curve }, shape, aside, isCut }: Copy, i: number): Bond[] {
  const value = shape.kind === 'arc' || shape.kind === 'circle' ? -aside : aside;
  const picks = [curve.id, -1 - i].map(id => ({ id, snap: Snap.ALL }));
  return shape.kind === 'spline' && isCut ? [] : [{ type: Kind.OFFSET, picks, value }];
}

export const offsetCommands: Record<string, Command> = {
  createOffsetCurve: (run, parameters) => {
    const copies = offset(run, parameters, drivenBy(run, parameters.OffsetDis).value);
    const shapes = copies.map(({ shape }) => shape);
    draw(run, { shapes, bonds: [...joints(shapes), ...copies.flatMap(bondOf)] });
  },
  /** The handle points from the first curve to its copy. */
  previewOffsetCurve: handlePreview((run, parameters) => {
    const Length: number = parameters.OffsetDis.variableValue;
    const copies = offset(run, parameters, Length);
    const [{ step, shape }] = copies as [Copy];
    const from = at(step.curve, 0.5);
    const { point, direction } = spaceOf(openSketch(run).sketch.frame);
    const toCopy = unit(minus(at(shape, nearest(shape, from)), from));
    const DefineData = {
      kind: 'DistanceHandleData' as const,
      Origin: point(from),
      Direction: direction(toCopy),
      Direction2: direction(left(toCopy)),
      Length,
    };
    return { shapes: copies.map(copy => copy.shape), HandleData: [{ RefParam: 'distance', DefineData }] };
  }),
};
