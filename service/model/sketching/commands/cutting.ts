// Trims curves at others, and extends them up to others.
import { type Command, type Parameters, Refusal, type Run } from '../../commands/command.ts';
import { cross, distance, size, unit } from '../../geometry/flat.ts';
import { beyond, crossings, endless, ownCrossings, part, TOUCHING } from '../../sketchShapes/crossings.ts';
import { at, isClosed, lengthOf, nearest, slopeAt } from '../../sketchShapes/shapes.ts';
import { Snap } from '../../sketchShapes/spots.ts';
import type { SketchCurve } from '../../state/sketch.ts';
import { without } from './deleting.ts';
import { curveIn, openSketchOf, put, reader } from './openSketch.ts';
import { curvePreview } from './previews.ts';
import { markCorner } from './remaining/lostCorners.ts';
import { isPiece } from './remaining/pieces.ts';
import { type Piece, type PieceEnd, reshape } from './reshaping.ts';

type Gap = { readonly curve: SketchCurve; readonly from: PieceEnd; readonly to: PieceEnd };

/** Where a curve crosses itself. One that was cut there before ends at the crossing, or hardly past it. */
function ownCuts(curve: SketchCurve): PieceEnd[] {
  const least = lengthOf(curve) / 1000;
  const toEnd = (place: number) => Math.min(place, 1 - place) * size(slopeAt(curve, place));
  return ownCrossings(curve)
    .filter(place => isClosed(curve) || toEnd(place) > least)
    .map(place => ({ place }));
}

/** The piece about a pick, up to the next crossing on both sides. */
function gapAt(run: Run, { TrimCurveId, TrimCurvePnt }: Parameters): Gap {
  const { sketch } = openSketchOf(run);
  const curve = curveIn(sketch, TrimCurveId);
  const closed = isClosed(curve);
  const cuts = sketch.curves
    .filter(({ reference, isGuide }) => !(reference && isGuide))
    .flatMap((other): PieceEnd[] =>
      other === curve
        ? ownCuts(curve)
        : crossings(curve, other).map(({ here }) => ({ place: here, by: other.id })),
    )
    .filter(({ place }) => closed || (place > 1e-6 && place < 1 - 1e-6));
  const round = (by: number) => cuts.map(cut => ({ ...cut, place: cut.place + by }));
  const all: PieceEnd[] = closed
    ? [...round(-1), ...cuts, ...round(1)]
    : [{ place: 0 }, ...cuts, { place: 1 }];
  const pick = nearest(curve, reader(run)(TrimCurvePnt));
  const inside = closed ? pick - Math.floor(pick) : Math.min(Math.max(pick, 1e-9), 1 - 1e-9);
  const sorted = all.sort((a, b) => a.place - b.place);
  const from = sorted.findLast(({ place }) => place < inside) ?? { place: 0 };
  const to = sorted.find(({ place }) => place >= inside) ?? { place: 1 };
  return { curve, from, to };
}

/** What is left of a curve on both sides of a gap. */
function rests({ curve, from, to }: Gap): Piece[] {
  const pieces: Piece[] = isClosed(curve)
    ? [[to, { ...from, place: from.place + 1 }]]
    : [
        [{ place: 0 }, from],
        [to, { place: 1 }],
      ];
  return pieces.filter(([start, end]) => end.place - start.place > 1e-6);
}

function trim(run: Run, parameters: Parameters): void {
  const gap = gapAt(run, parameters);
  const pieces = rests(gap);
  if (pieces.length > 0) {
    reshape(run, gap.curve, pieces);
    return;
  }
  if (isPiece(openSketchOf(run).sketch, gap.curve))
    for (const end of [Snap.START, Snap.END]) markCorner(run, gap.curve, end);
  put(run, without(run, openSketchOf(run).sketch, [gap.curve.id]));
}

type Extension = { readonly curve: SketchCurve; readonly end: 0 | 1; readonly place: number };

/** Two lines may both end short of their corner. Those that look parallel have none. */
const haveCorner = (a: SketchCurve, b: SketchCurve): boolean =>
  a.kind === 'line' && b.kind === 'line' && Math.abs(cross(unit(slopeAt(a, 0)), unit(slopeAt(b, 0)))) > 0.1;

/** The end that was picked goes on to the first crossing with the other curve. */
function extension(run: Run, { FirstCurveId, FirstPickPnt, SecondCurveId }: Parameters): Extension {
  const { sketch } = openSketchOf(run);
  const curve = curveIn(sketch, FirstCurveId);
  const end = nearest(curve, reader(run)(FirstPickPnt)) < 0.5 ? 0 : 1;
  const other = at(curve, 1 - end);
  const target = curveIn(sketch, SecondCurveId);
  const reach = haveCorner(curve, target) ? endless(target) : undefined;
  // An arc that runs round to its own other end comes to nothing.
  const found = crossings(curve, target, beyond(curve, end), reach)
    .filter(crossing => distance(crossing.at, other) > TOUCHING)
    .map(({ here }) => here)
    .filter(here => Math.abs(here - end) > 1e-6);
  const place = end === 0 ? found.at(-1) : found[0];
  if (place === undefined) throw new Refusal('无法延伸到所选曲线');
  return { curve, end, place };
}

export const cuttingCommands: Record<string, Command> = {
  createAutoTrimCurve: trim,
  previewAutoTrimCurve: curvePreview((run, parameters) => {
    const { curve, from, to } = gapAt(run, parameters);
    return [isClosed(curve) && to.place - from.place > 1 - 1e-6 ? curve : part(curve, from.place, to.place)];
  }),
  createExtendCurve: (run, parameters) => {
    const { curve, end, place } = extension(run, parameters);
    const tip = { place, by: parameters.SecondCurveId };
    reshape(run, curve, [end === 0 ? [tip, { place: 1 }] : [{ place: 0 }, tip]]);
  },
  previewExtendCurve: curvePreview((run, parameters) => {
    const { curve, end, place } = extension(run, parameters);
    return [end === 0 ? part(curve, place, 0) : part(curve, 1, place)];
  }),
};
