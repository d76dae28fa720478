// Curves cut at others, and made longer up to them.
import { distance, type Vec2 } from '../../sketches/flat.ts';
import { isClosed, nearest, type Shape } from '../../sketches/shapes.ts';
import type { Constraint, Place, SketchCurve, SketchData } from '../../sketches/sketch.ts';
import { pointOf, Snap } from '../../sketches/spots.ts';
import { type Command, type Parameters, Refusal, type Run } from '../../state/command.ts';
import { Kind, spans } from '../constraints.ts';
import { beyond, crossings, part, TOUCHING } from '../crossings.ts';
import type { Bond, Picked } from '../joints.ts';
import { settled } from '../settle.ts';
import { constraintOf } from './bonds.ts';
import { without } from './editing.ts';
import { curveIn, draw, openSketch, put, reader } from './openSketch.ts';
import { curvePreview } from './previews.ts';

/** A place on a curve, and the other curve that crosses it there. An end that nothing crosses has none. */
type Cut = { readonly place: number; readonly by?: number };
type Gap = { readonly curve: SketchCurve; readonly from: Cut; readonly to: Cut };

/** The piece about a pick, up to the next crossing on both sides. */
function gapAt(run: Run, { TrimCurveId, TrimCurvePnt }: Parameters): Gap {
  const { sketch } = openSketch(run);
  const curve = curveIn(sketch, TrimCurveId);
  const closed = isClosed(curve);
  const cuts = sketch.curves
    .flatMap((other): Cut[] =>
      other === curve ? [] : crossings(curve, other).map(({ here }) => ({ place: here, by: other.id })),
    )
    .filter(({ place }) => closed || (place > 1e-6 && place < 1 - 1e-6));
  const round = (by: number) => cuts.map(cut => ({ ...cut, place: cut.place + by }));
  const all: Cut[] = closed ? [...round(-1), ...cuts, ...round(1)] : [{ place: 0 }, ...cuts, { place: 1 }];
  const pick = nearest(curve, reader(run)(TrimCurvePnt));
  const inside = closed ? pick - Math.floor(pick) : Math.min(Math.max(pick, 1e-9), 1 - 1e-9);
  const sorted = all.sort((a, b) => a.place - b.place);
  const from = sorted.findLast(({ place }) => place < inside) ?? { place: 0 };
  const to = sorted.find(({ place }) => place >= inside) ?? { place: 1 };
  return { curve, from, to };
}

/** What is left of a curve on both sides of a gap. */
function rests({ curve, from, to }: Gap): (readonly [Cut, Cut])[] {
  const pieces: [Cut, Cut][] = isClosed(curve)
    ? [[to, { ...from, place: from.place + 1 }]]
    : [
        [{ place: 0 }, from],
        [to, { place: 1 }],
      ];
  return pieces.filter(([start, end]) => end.place - start.place > 1e-6);
}

/**
 * An end that was cut stays on the curve that cut it. If that ends there too, both ends stay together: a point on a curve
 * could slip away where the two only touch.
 */
function heldBy({ curves }: SketchData, by: number, end: Picked, place: Vec2): Bond {
  const cutter = curves.find(({ id }) => id === by);
  const meets = (snap: number) =>
    cutter !== undefined && !isClosed(cutter) && distance(pointOf({ shape: cutter, snap }), place) < TOUCHING;
  const snap = [Snap.START, Snap.END].find(meets);
  return snap === undefined
    ? { type: Kind.POINT_ON_CURVE, picks: [end, { id: by, snap: Snap.ALL }] }
    : { type: Kind.COINCIDENCE, picks: [end, { id: by, snap }] };
}

const onCutters = (sketch: SketchData, id: number, shape: Shape, ends: readonly [Cut, Cut]): Bond[] =>
  ends.flatMap(({ by }, i) => {
    const snap = i === 0 ? Snap.START : Snap.END;
    return by === undefined ? [] : heldBy(sketch, by, { id, snap }, pointOf({ shape, snap }));
  });

/** An end that stays with the end of a curve is on that curve anyway. */
const says = ({ type, picks }: Bond, { type: known, on }: Constraint): boolean =>
  type === Kind.COINCIDENCE &&
  known === Kind.POINT_ON_CURVE &&
  on.every(({ id, snap }) => picks.some(pick => pick.id === id && (snap === Snap.ALL || pick.snap === snap)));

/** Points that a curve doesn't keep when its extent changes. */
const lost = { [Snap.MIDDLE]: undefined, [Snap.KNOT]: undefined };

/**
 * Changes the extent of a curve. Constraints on its ends follow these or are lost with them. Constraints that hold
 * the curve from end to end are lost, too.
 */
function reshape(
  run: Run,
  curve: SketchCurve,
  shape: Shape,
  ends: Readonly<Record<number, Place | undefined>>,
  bonds: readonly Bond[],
): void {
  const { sketch } = openSketch(run);
  const moved: Readonly<Record<number, Place | undefined>> = { ...lost, ...ends };
  const constraints = sketch.constraints.flatMap((one): Constraint[] => {
    if (spans(one, curve) || bonds.some(bond => says(bond, one))) return [];
    const on = one.on.flatMap(place =>
      place.id === curve.id && place.snap in moved ? (moved[place.snap] ?? []) : place,
    );
    return on.length === one.on.length ? [{ ...one, on }] : [];
  });
  const { id, reference } = curve;
  const curves = sketch.curves.map(other => (other.id === id ? { ...shape, id, reference } : other));
  const next = { ...sketch, curves, constraints };
  put(
    run,
    settled(
      next,
      bonds.map(bond => constraintOf(run, next, [], bond)),
    ),
  );
}

/** The first piece stays the curve that it was. */
function trim(run: Run, parameters: Parameters): void {
  const gap = gapAt(run, parameters);
  const { curve } = gap;
  const [first, second] = rests(gap);
  if (!first) {
    put(run, without(openSketch(run).sketch, [curve.id]));
    return;
  }
  const { sketch } = openSketch(run);
  const piece = ([from, to]: readonly [Cut, Cut]) => part(curve, from.place, to.place);
  const end = (id: number | undefined, snap: number) => (id === undefined ? undefined : { id, snap });
  const runsOn = { type: Kind.COLLINEAR, picks: [curve.id, -1].map(id => ({ id, snap: Snap.ALL })) };
  const [other] = second
    ? draw(run, {
        shapes: [{ ...piece(second), reference: curve.reference }],
        bonds: [
          ...onCutters(sketch, -1, piece(second), second),
          ...(curve.kind === 'line' || curve.kind === 'arc' ? [runsOn] : []),
        ],
      })
    : [];
  const ends = {
    [Snap.START]: end(first[0].place === 0 ? curve.id : undefined, Snap.START),
    [Snap.END]: end(first[1].place === 1 ? curve.id : other, Snap.END),
  };
  reshape(run, curve, piece(first), ends, onCutters(sketch, curve.id, piece(first), first));
}

type Extension = { readonly curve: SketchCurve; readonly end: 0 | 1; readonly place: number };

/** The end that was picked goes on to the first crossing with the other curve. */
function extension(run: Run, { FirstCurveId, FirstPickPnt, SecondCurveId }: Parameters): Extension {
  const { sketch } = openSketch(run);
  const curve = curveIn(sketch, FirstCurveId);
  const end = nearest(curve, reader(run)(FirstPickPnt)) < 0.5 ? 0 : 1;
  const found = crossings(curve, curveIn(sketch, SecondCurveId), beyond(curve, end))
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
    const snap = end === 0 ? Snap.START : Snap.END;
    const shape = end === 0 ? part(curve, place, 1) : part(curve, 0, place);
    const bond = heldBy(
      openSketch(run).sketch,
      parameters.SecondCurveId,
      { id: curve.id, snap },
      pointOf({ shape, snap }),
    );
    reshape(run, curve, shape, { [snap]: undefined }, [bond]);
  },
  previewExtendCurve: curvePreview((run, parameters) => {
    const { curve, end, place } = extension(run, parameters);
    return [end === 0 ? part(curve, place, 0) : part(curve, 1, place)];
  }),
};
