// Two sketches as the service holds them, whatever numbers their curves have.
import { distance } from '../../service/model/geometry/flat.ts';
import { pointOf, Snap } from '../../service/model/sketchShapes/spots.ts';
import type { Constraint, Place, SketchCurve, SketchData } from '../../service/model/state/sketch.ts';

/**
 * In pixels. A suggestion moves a point by less than half of that, and the far side of a shape follows from two such
 * points.
 */
const slight = 40;

const tenth = (value = 0) => Math.round(value * 10) / 10 + 0;
const sizeOf = (curve: SketchCurve) => ('size' in curve ? curve.size : 0);

const inWords = (curve: SketchCurve): string =>
  [
    ...(curve.reference ? ['reference'] : []),
    curve.kind,
    ...curve.points.map(point => point.map(tenth).join()),
    ...(sizeOf(curve) ? [`R${tenth(sizeOf(curve))}`] : []),
  ].join(' ');

const isSame = (a: SketchCurve, b: SketchCurve, tolerance = 0.3): boolean =>
  a.kind === b.kind &&
  a.points.length === b.points.length &&
  Boolean(a.reference) === Boolean(b.reference) &&
  Math.abs(sizeOf(a) - sizeOf(b)) < tolerance &&
  a.points.every((point, i) => {
    // The centre of a flat arc lies far away, and goes much further than its ends.
    const isFar = a.kind === 'arc' && i === 0 && tolerance === slight;
    return isFar || distance(point, b.points[i] ?? [Infinity, 0]) < tolerance;
  });

/**
 * In words, and empty when they are alike: `-` is only in the first, `+` only in the second, and `~` has moved a little,
 * which may be where a suggestion was found for one of them alone. Such a suggestion can bring constraints, too, but it
 * leaves all dimensions as they are.
 */
export function differences(
  a: SketchData | undefined,
  b: SketchData | undefined,
  isSuggested = false,
): string[] {
  if (!a || !b) return a === b ? [] : [a ? '- the sketch is open' : '+ the sketch is open'];
  const left = [...b.curves];
  const twins = new Map<number, number>();
  const hasNoTwin = (tolerance?: number) => (curve: SketchCurve) => {
    const place = left.findIndex(other => isSame(curve, other, tolerance));
    const [twin] = place < 0 ? [] : left.splice(place, 1);
    if (twin) twins.set(curve.id, twin.id);
    return !twin;
  };
  const alone = a.curves.filter(hasNoTwin());
  const lost = isSuggested ? alone.filter(hasNoTwin(slight)) : alone;
  if (lost.length + left.length > 0)
    return [...lost.map(curve => `- ${inWords(curve)}`), ...left.map(curve => `+ ${inWords(curve)}`)];
  const isCompared = alone.length > 0 ? isDimension : () => true;
  const asInB = (place: Place) => ({ ...place, id: twins.get(place.id) ?? place.id });
  const ours = a.constraints.filter(isCompared).map(one => ({ ...one, on: one.on.map(asInB) }));
  const theirs = b.constraints.filter(isCompared).map(one => told(one, b.curves));
  const missing = ours
    .map(one => told(one, b.curves))
    .filter(text => !theirs.includes(text) || !theirs.splice(theirs.indexOf(text), 1));
  return [
    ...alone.map(curve => `~ ${inWords(curve)}`),
    ...missing.map(text => `- constraint ${text}`),
    ...theirs.map(text => `+ constraint ${text}`),
  ];
}

const isDimension = ({ type }: Constraint) => type < 5;

/** Curves that meet in a point share its name: it doesn't matter which of them a constraint holds there. */
function nameOf({ id, snap, outside }: Place, curves: readonly SketchCurve[]): string {
  const ends = curves.flatMap(shape => [Snap.START, Snap.END].map(snap => ({ id: shape.id, shape, snap })));
  const own = ends.find(end => end.id === id && end.snap === snap);
  const shared = ends.find(end => own && distance(pointOf(end), pointOf(own)) < 0.3);
  return outside ? `outside:${snap}` : `${shared?.id ?? id}:${shared?.snap ?? snap}`;
}

function told(constraint: Constraint, curves: readonly SketchCurve[]): string {
  const { type, along, on, value, variable } = constraint;
  const ends = on.map(place => nameOf(place, curves)).sort();
  const size = isDimension(constraint) ? [`= ${tenth(value)}`, ...(variable ? ['by a formula'] : [])] : [];
  return [type, ...(along === undefined ? [] : [`along ${along}`]), ...ends, ...size].join(' ');
}
