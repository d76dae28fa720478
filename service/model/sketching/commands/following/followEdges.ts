// What is bound to edges and other pieces of the model goes along with them.
import { add, times, type Vec2 } from '../../../geometry/flat.ts';
import { carried } from '../../../sketchShapes/shapes.ts';
import type { Content } from '../../../state/content.ts';
import { differs } from '../../../state/differences.ts';
import {
  type Constraint,
  isAround,
  type Place,
  type SketchCurve,
  type SketchData,
} from '../../../state/sketch.ts';
import { isDimension, Kind, measure, signed } from '../../solving/constraints.ts';
import type { Attempts } from '../../solving/giveWay.ts';
import { settled, spotsOf } from '../../solving/settle.ts';
import { seenBy } from '../bonds.ts';
import { fitsForm, withEdgesNow } from './convertedEdges.ts';

/** A constraint on a piece of the model that has changed since the sketch was closed. */
type Change = { readonly before: Constraint; readonly now: Constraint };

function changesIn(
  { elements }: Pick<Content, 'elements'>,
  { curves, constraints, frame }: SketchData,
): Change[] {
  // What is fixed stands beside itself as it was then.
  const isOwn = ({ id }: Place) => curves.some(curve => curve.id === id);
  const placeNow = (type: number, place: Place): Place => {
    const old = isOwn(place) ? undefined : place.outside;
    const element = old && elements.get(place.id);
    const outside = element && seenBy(type, element, frame, old.points[0]);
    // The curve that was taken from it has its new form already.
    const isEdge = type === Kind.CONVERT_EDGE && outside?.kind !== 'point';
    return outside && (isEdge || fitsForm(type, place, old, outside)) ? { ...place, outside } : place;
  };
  return constraints.flatMap((before): Change[] => {
    const now = { ...before, on: before.on.map(place => placeNow(before.type, place)) };
    if (!differs(now.on, before.on)) return [];
    // Nothing could move to keep a size between pieces of the model.
    const isShown = isAround(now) && isDimension(now);
    const value = () => measure(now.type, spotsOf([], now), now.along);
    return [{ before, now: isShown ? { ...now, value: value() } : now }];
  });
}

/** What an edge has passed that is measured from it goes along, and stays on its side. */
function onItsSide(curves: readonly SketchCurve[], { before, now }: Change): readonly SketchCurve[] {
  if (now.type !== Kind.DISTANCE) return curves;
  const carriedBy = (way: Vec2) =>
    curves.map(curve =>
      now.on.some(({ id, outside }) => id === curve.id && !outside)
        ? carried(curve, at => add(at, way))
        : curve,
    );
  const sideOf = (all: readonly SketchCurve[], one = now) => signed(one.type, spotsOf(all, one), one.along);
  const [was, is] = [sideOf(curves, before), sideOf(curves)];
  if (was * is >= 0) return curves;
  const across: Vec2 = [sideOf(carriedBy([1, 0])) - is, sideOf(carriedBy([0, 1])) - is];
  return carriedBy(times(across, was - is));
}

/** Shapes go along as they are, if they can. What is left of a piece of the model becomes longer or shorter with that. */
function asTheyAre(changes: readonly Change[]): Attempts {
  const pieces = changes.flatMap(({ now }) =>
    now.type === Kind.COLLINEAR ? now.on.map(({ id }) => id) : [],
  );
  return () => [({ id }) => (pieces.includes(id) ? 'nothing' : 'form'), () => 'nothing'];
}

export function followEdges(content: Pick<Content, 'elements'>, closed: SketchData): SketchData {
  const sketch = withEdgesNow(content, closed);
  const changes = changesIn(content, sketch);
  const changed = new Set(changes.map(({ before }) => before));
  const constraints = sketch.constraints.filter(one => !changed.has(one));
  return settled(
    { ...sketch, constraints, curves: changes.reduce(onItsSide, sketch.curves) },
    changes.map(({ now }) => now),
    asTheyAre(changes),
  );
}
