// Two sketches as the service holds them, whatever numbers their curves have.
import { distance } from '../../service/model/sketching/flat.ts';
import type { Constraint, Place, SketchCurve, SketchData } from '../../service/model/sketching/sketch.ts';
import { pointOf, Snap } from '../../service/model/sketching/spots.ts';

/** In pixels: a new point was brought into line with something, or it wasn't. */
const slight = 24;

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
  a.points.every((point, i) => distance(point, b.points[i] ?? [Infinity, 0]) < tolerance);

/**
 * In words, and empty when they are alike: `-` is only in the first, `+` only in the second, and `~` has moved a little,
 * because a suggestion was found in one of them alone.
 */
export function differences(a: SketchData | undefined, b: SketchData | undefined): string[] {
  if (!a || !b) return a === b ? [] : [a ? '- the sketch is open' : '+ the sketch is open'];
  const left = [...b.curves];
  const twins = new Map<number, number>();
  const alone = a.curves.filter(curve => {
    const twin = left.find(other => isSame(curve, other));
    if (!twin) return true;
    left.splice(left.indexOf(twin), 1);
    twins.set(curve.id, twin.id);
    return false;
  });
  const moved = alone.map(curve => left.find(other => isSame(curve, other, slight)));
  if (alone.length > 0 && alone.length === left.length && moved.every(Boolean))
    return alone.map(curve => `~ ${inWords(curve)}`);
  if (alone.length + left.length > 0)
    return [...alone.map(curve => `- ${inWords(curve)}`), ...left.map(curve => `+ ${inWords(curve)}`)];
  const theirs = b.constraints.map(one => told(one, b.curves));
  const asInB = (place: Place) => ({ ...place, id: twins.get(place.id) ?? place.id });
  const missing = a.constraints
    .map(one => told({ ...one, on: one.on.map(asInB) }, b.curves))
    .filter(text => !theirs.includes(text) || !theirs.splice(theirs.indexOf(text), 1));
  return [...missing.map(text => `- constraint ${text}`), ...theirs.map(text => `+ constraint ${text}`)];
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
