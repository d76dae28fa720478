// Commands that draw splines and change them. Clients name all points each time.
import type { Command, Parameters, Run } from '../../commands/command.ts';
import { add, distance, minus, times, unit, type Vec2 } from '../../geometry/flat.ts';
import type { Shape } from '../../sketchShapes/shapes.ts';
import { withTangents } from '../../sketchShapes/splines.ts';
import { reformed } from '../reformed.ts';
import { pulled } from '../solving/pulled.ts';
import { curveIn, drawing, type Given, openSketchOf, put, reader } from './openSketch.ts';
import { curvePreview } from './previews.ts';

/** Puts a point where the way past its neighbours grows least. */
function inserted(points: readonly Vec2[], point: Vec2): Vec2[] {
  const detours = points.slice(1).map((to, i) => {
    const from = points[i] ?? to;
    return distance(from, point) + distance(point, to) - distance(from, to);
  });
  return points.toSpliced(detours.indexOf(Math.min(...detours)) + 1, 0, point);
}

type At = (given: Given) => Vec2;

const throughPicks = (at: At, { PickPnts, IsClosed }: Parameters): Shape => ({
  kind: 'spline',
  points: withTangents(PickPnts.map(at), IsClosed === 1),
  closed: IsClosed === 1,
});

const pulledByPicks = (at: At, { PickPnts }: Parameters): Shape => ({
  kind: 'control',
  points: PickPnts.map(at),
});

/** A closed spline that changes comes with its first point at the end once more. */
function changedThrough(run: Run, parameters: Parameters): Shape {
  const { PickPnts, InsertPnt, IsClosed, Directions, Magnitude } = parameters;
  const closed = IsClosed === 1;
  const picks: Vec2[] = PickPnts.map(reader(run));
  const all = InsertPnt ? inserted(picks, reader(run)(InsertPnt)) : picks;
  if (closed) return { kind: 'spline', points: withTangents(all.slice(0, -1), true), closed };
  if (Directions.length === 0) return { kind: 'spline', points: withTangents(all) };
  const [start = [0, 0], end = start] = [all[0], all.at(-1)];
  const [out, into] = [0, 1].map(i => times(unit(run.directions?.[Directions[i]] ?? [0, 0]), Magnitude[i]));
  return { kind: 'spline', points: [add(start, out ?? [0, 0]), ...all, minus(end, into ?? [0, 0])] };
}

function changedPulled(run: Run, { PickPnts, InsertPnt }: Parameters): Shape {
  const picks: Vec2[] = PickPnts.map(reader(run));
  return { kind: 'control', points: InsertPnt ? inserted(picks, reader(run)(InsertPnt)) : picks };
}

const changeSpline =
  (shapeOf: (run: Run, parameters: Parameters) => Shape): Command =>
  (run, parameters) => {
    const { sketch } = openSketchOf(run);
    const { id, reference, states, points } = curveIn(sketch, parameters.CurveId);
    const curve = { ...shapeOf(run, parameters), id, reference, states };
    const isMoved = curve.points.length === points.length;
    put(run, isMoved ? pulled(sketch, curve) : reformed(sketch, curve));
  };

export const splineCommands: Record<string, Command> = {
  createIntpCurve: drawing(throughPicks),
  previewIntpCurve: curvePreview((run, parameters) => [throughPicks(reader(run), parameters)]),
  editIntpCurve: changeSpline(changedThrough),
  insertIntpCurve: changeSpline(changedThrough),
  createCtrlCurve: drawing(pulledByPicks),
  previewCtrlCurve: curvePreview((run, parameters) => [pulledByPicks(reader(run), parameters)]),
  editCtrlCurve: changeSpline(changedPulled),
  insertCtrlCurve: changeSpline(changedPulled),
};
