// Curves at a distance from others. Those that lead from one to the next are offset as one outline.
import { type Command, type Parameters, Refusal, type Run } from '../../commands/command.ts';
import { left, minus, unit } from '../../geometry/flat.ts';
import { at, nearest } from '../../sketchShapes/shapes.ts';
import { Snap } from '../../sketchShapes/spots.ts';
import type { SketchCurve } from '../../state/sketch.ts';
import { spaceOf } from '../elements.ts';
import { besideChain, type Copy } from '../outlines/besideChain.ts';
import { areaOf, type Chain, chains, pointsAlong } from '../outlines/chains.ts';
import { Kind } from '../solving/constraints.ts';
import type { Bond } from './Bond.ts';
import { valueGiven } from './givenValues.ts';
import { joints } from './joints.ts';
import { curveIn, draw, openSketchOf } from './openSketch.ts';
import { handlePreview } from './previews.ts';

/**
 * Positive distances lead out of a closed outline. An open chain follows the curve that was picked first: they lead to the
 * left of a line and out of an arc.
 */
function sideOf({ steps, closed }: Chain, picked: readonly SketchCurve[]): 1 | -1 {
  if (closed) return areaOf(pointsAlong(steps)) > 0 ? -1 : 1;
  const first = picked.find(one => steps.some(({ curve }) => curve === one));
  return first?.kind === 'line' ? 1 : -1;
}

function offset(run: Run, { OffsetCurveIds }: Parameters, distance: number): Copy[] {
  const { sketch } = openSketchOf(run);
  const curves: SketchCurve[] = OffsetCurveIds.map((id: number) => curveIn(sketch, id));
  return chains(curves).flatMap(chain => {
    const copies = besideChain(chain, sideOf(chain, curves) * distance);
    if (copies.length === 0) throw new Refusal('偏移距离过大');
    return copies;
  });
}

/** The copy of a spline follows it as a whole, so one that was cut to meet its neighbours can't. */
function bondOf({ shape, step, aside, isCut, isRound }: Copy, i: number): Bond[] {
  const { curve, backward } = step;
  if (isRound) {
    const corner = { id: curve.id, snap: backward ? Snap.START : Snap.END };
    return [{ type: Kind.COINCIDENCE, picks: [corner, { id: -1 - i, snap: Snap.CENTER }] }];
  }
  const value = shape.kind === 'arc' || shape.kind === 'circle' ? -aside : aside;
  const picks = [curve.id, -1 - i].map(id => ({ id, snap: Snap.ALL }));
  return shape.kind === 'spline' && isCut ? [] : [{ type: Kind.OFFSET, picks, value, leads: true }];
}

export const offsetCommands: Record<string, Command> = {
  createOffsetCurve: (run, parameters) => {
    const copies = offset(run, parameters, valueGiven(run, parameters.OffsetDis).value);
    const shapes = copies.map(({ shape }) => shape);
    draw(run, { shapes, bonds: [...joints(shapes), ...copies.flatMap(bondOf)] });
  },
  /** The handle points from the first curve to its copy. */
  previewOffsetCurve: handlePreview((run, parameters) => {
    const Length: number = parameters.OffsetDis.variableValue;
    const copies = offset(run, parameters, Length);
    const straight = copies.filter(({ isRound }) => !isRound);
    const own = straight.find(({ step }) => step.curve.id === parameters.OffsetCurveIds[0]);
    const { step, shape } = own ?? straight[0] ?? (copies[0] as Copy);
    const from = at(step.curve, 0.5);
    const { point, direction } = spaceOf(openSketchOf(run).sketch.frame);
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
