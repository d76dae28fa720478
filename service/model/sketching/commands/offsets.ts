// Curves at a distance from others. Those that lead from one to the next are offset as one outline.
import { cross, distance, left, minus, unit } from '../../sketches/flat.ts';
import { at, nearest, type Shape, slopeAt } from '../../sketches/shapes.ts';
import type { SketchCurve } from '../../sketches/sketch.ts';
import { Snap } from '../../sketches/spots.ts';
import { type Command, type Parameters, Refusal, type Run } from '../../state/command.ts';
import { areaOf } from '../areas.ts';
import { beside } from '../beside.ts';
import { type Chain, chains, endOf, near, outlineOf, type Step, startOf } from '../chains.ts';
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
  /** Where it meets its neighbours. */
  readonly ends: [number, number];
};

const isCut = ({ ends }: Copy): boolean => ends[0] !== 0 || ends[1] !== 1;

/** Lengthens or shortens two neighbours so that they meet again. Only those that met before may stay apart. */
function join(a: Copy, b: Copy): void {
  const [last, first] = [a.step.backward ? 0 : 1, b.step.backward ? 1 : 0];
  const [end, start] = [at(a.shape, last), at(b.shape, first)];
  if (distance(end, start) < 1e-6) return;
  const [meeting] = crossings(a.shape, b.shape, endless(a.shape), endless(b.shape)).sort(
    (one, other) => distance(one.at, end) - distance(other.at, end),
  );
  if (meeting) [a.ends[last], b.ends[first]] = [meeting.here, meeting.there];
  else if (!near(endOf(a.step), startOf(b.step))) throw new Refusal('偏移距离过大');
}

/**
 * A spline beside a curve gets more points only if it would miss the distance by a twentieth: each of them is in the way of a
 * finger that means the curve.
 */
function fitted(curve: Shape, aside: number, pieces = 12): Shape | undefined {
  const [copy, finer] = [pieces, 2 * pieces].map(count => beside(curve, aside, count));
  if (copy?.kind !== 'spline' || finer?.kind !== 'spline' || pieces > 24) return copy;
  const misses = finer.points.slice(1, -1).some((point, i) => {
    const t = i / (2 * pieces);
    return Math.abs(cross(unit(slopeAt(copy, t)), minus(point, at(copy, t)))) > Math.abs(aside) / 20;
  });
  return misses ? fitted(curve, aside, 2 * pieces) : copy;
}

/** Curves without room between their neighbours are left out, those with the least first, and the neighbours meet instead. */
function copiesOf({ steps, closed }: Chain, aside: number): Copy[] {
  const copies = steps.flatMap((step): Copy[] => {
    const own = step.backward ? -aside : aside;
    const shape = fitted(step.curve, own);
    return shape ? [{ step, shape, aside: own, ends: [0, 1] }] : [];
  });
  if (copies.length === 0) throw new Refusal('偏移距离过大');
  for (const [i, copy] of copies.entries()) if (closed || i > 0) join(copies.at(i - 1) ?? copy, copy);
  const rooms = copies.map(({ ends: [from, to] }) => to - from);
  const fits = copies.filter((_, i) => {
    const [room = 0, before = 0, next = 0] = [rooms[i], rooms.at(i - 1), rooms[(i + 1) % rooms.length]];
    return room > 1e-6 || room > Math.min(before, next);
  });
  if (fits.length < copies.length) return copiesOf({ steps: fits.map(({ step }) => step), closed }, aside);
  return copies.map(copy => (isCut(copy) ? { ...copy, shape: part(copy.shape, ...copy.ends) } : copy));
}

function offset(run: Run, { OffsetCurveIds }: Parameters, distance: number): Copy[] {
  const { sketch } = openSketch(run);
  const curves: SketchCurve[] = OffsetCurveIds.map((id: number) => curveIn(sketch, id));
  return chains(curves).flatMap(chain => copiesOf(chain, sideOf(chain) * distance));
}

/** The copy of a spline follows it as a whole, so one that was cut to meet its neighbours can't. */
function bondOf(copy: Copy, i: number): Bond[] {
  const { shape, aside } = copy;
  const value = shape.kind === 'arc' || shape.kind === 'circle' ? -aside : aside;
  const picks = [copy.step.curve.id, -1 - i].map(id => ({ id, snap: Snap.ALL }));
  return shape.kind === 'spline' && isCut(copy) ? [] : [{ type: Kind.OFFSET, picks, value }];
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
