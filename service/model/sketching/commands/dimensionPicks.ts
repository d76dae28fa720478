// What picked elements measure: a length, a radius, a distance or an angle.
import { Refusal } from '../../commands/command.ts';
import { cross, dot, minus, unit, type Vec2 } from '../../geometry/flat.ts';
import { type Round, roundOf, type Spot, slopeAt } from '../../sketchShapes/shapes.ts';
import { isWhole, Snap } from '../../sketchShapes/spots.ts';
import type { Constraint, Place } from '../../state/sketch.ts';
import { measuredPoints } from '../dimensions.ts';
import { Along, Kind } from '../solving/constraints.ts';

export type Measured = Pick<Constraint, 'type' | 'on' | 'along'>;

/** Of an ellipse, the half-axis beside which it was picked. Either may be the longer one. */
function radiusOf({ shape }: Spot, place: Place, pick: Vec2): Measured {
  if (shape.kind !== 'ellipse') return { type: Kind.RADIUS, on: [place] };
  const { center, x, y } = roundOf(shape) as Round;
  const shareOf = (axis: Vec2) => Math.abs(dot(minus(pick, center), axis)) / dot(axis, axis);
  const quarter = Snap.QUARTER + (shareOf(x) > shareOf(y) ? 0 : 1);
  return {
    type: Kind.DISTANCE,
    on: [Snap.CENTER, quarter].map(snap => ({ ...place, snap })),
    along: Along.SHORTEST,
  };
}

/** Two lines open toward the text. */
function angleOf(spots: readonly [Spot, Spot], on: readonly Place[], text: Vec2): Measured {
  const [a, b] = spots.map(({ shape }) => slopeAt(shape, 0)) as [Vec2, Vec2];
  const arm = minus(text, measuredPoints(Kind.ANGLE, spots)[0]);
  const turn = cross(a, b);
  const sides = [cross(arm, b) / turn, cross(a, arm) / turn];
  return {
    type: Kind.ANGLE,
    on: on.map((place, i) => ({ ...place, snap: (sides[i] ?? 0) < 0 ? Snap.START : Snap.END })),
  };
}

export function whatIsMeasured(
  spots: readonly Spot[],
  on: readonly Place[],
  picks: readonly Vec2[],
  text: Vec2,
  along: number,
): Measured {
  const [a, b] = spots;
  const [first] = on;
  if (!a || !first) throw new Refusal('请选择图元');
  if (!b) {
    if (a.shape.kind === 'line') return { type: Kind.LENGTH, on, along };
    if ('size' in a.shape || a.shape.kind === 'arc') return radiusOf(a, first, picks[0] ?? text);
    throw new Refusal('无法标注所选图元');
  }
  const lines = [a, b].filter(spot => spot.shape.kind === 'line' && isWhole(spot));
  if (lines.length === 2) {
    const turn = cross(unit(slopeAt(a.shape, 0)), unit(slopeAt(b.shape, 0)));
    if (Math.abs(turn) > 1e-6) return angleOf([a, b], on, text);
  }
  const points = on.map((place, i) => {
    const spot = spots[i];
    return spot && isWhole(spot) && spot.shape.kind !== 'line' ? { ...place, snap: Snap.CENTER } : place;
  });
  return { type: Kind.DISTANCE, on: points, along: lines.length > 0 ? Along.SHORTEST : along };
}
