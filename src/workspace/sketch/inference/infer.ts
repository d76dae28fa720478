// What the user means by a place: on a point, on a curve, in line with other points, level, parallel, tangent.
// The point moves to where all of it holds, and each suggestion is seen before the finger lifts.
import type { Vector3 } from 'three';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import {
  computHorzonPnt,
  computIntersectPnt,
  computPerpendPnt,
  computTangentPnts,
  computVerticalPnt,
  isEqualPoint,
} from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { Round } from '../../scene/sketchPlane/rounds.ts';
import { getCurDistol } from '../../scene/sketchPlane/tolerances.ts';
import type { ElementId, ElementView } from '../../scene/types.ts';
import type { Spot } from '../pointer/Spot.ts';
import { type Candidate, candidateOf, candidates, preferCandidate, type Touched } from './candidates.ts';
import { crossingOf } from './crossings.ts';
import type { Inferred, PickedPoint } from './Inferred.ts';
import { alongDirection, alongTangent, isLevel, isPlumb, nearestOn } from './nearness.ts';
import { ontoTouch } from './touching.ts';

const {
  CONSTRAINT_LOGICAL_COINCIDENCE: COINCIDENCE,
  CONSTRAINT_LOGICAL_COINCIDENCE_X: SAME_X,
  CONSTRAINT_LOGICAL_COINCIDENCE_Y: SAME_Y,
  CONSTRAINT_LOGICAL_POINT_ON_CURVE: POINT_ON_CURVE,
  CONSTRAINT_LOGICAL_HORIZONTALITY: HORIZONTALITY,
  CONSTRAINT_LOGICAL_VERTICALITY: VERTICALITY,
  CONSTRAINT_LOGICAL_PARALLELISM: PARALLELISM,
  CONSTRAINT_LOGICAL_PERPENDICULARITY: PERPENDICULARITY,
  CONSTRAINT_LOGICAL_TANGENCY: TANGENCY,
  CONSTRAINT_LOGICAL_COCURVALITY: COLLINEAR,
} = ConstraintType;
const { OnCurve } = PointOnCurveType;

/** What the point is set for. Without any of these it is just a place. */
export interface Purpose {
  /** A straight line leads to it from here. */
  from?: Vector3;
  /**
   * A circle or an arc will run through the point. Gives that curve for a place, as soon as the other points settle
   * it.
   */
  through?(at: Vector3): Round | undefined;
  /** What runs `through` the point is an arc, and the points before are its ends. */
  isArc?: boolean;
  /** An arc ends here: `turnAbout` and `turnThrough` know where that makes a quarter or a half turn. */
  turn?(at: Vector3): Inference | undefined;
  /** Tells whether a shape can end there. The point isn't brought into line where none can. */
  fits?(at: Vector3): boolean;
  /** The point only gives a size or an angle, so it needn't lie on anything. */
  isFree?: boolean;
  /** Only its distance from the centre counts, so it isn't brought into line with other points. */
  isRim?: boolean;
  /** The point before is the centre of what is drawn. */
  isAround?: boolean;
  /** These elements move with the point, so it can't be bound to them. */
  except?: ReadonlySet<ElementId>;
  /** For a finger that has lifted some time ago: what the user had touched by then. */
  touched?: Touched;
}

export interface Suggestion {
  type: ConstraintType;
  /** From where a dashed line leads to the point, if one does. */
  from?: Vector3;
}

export interface Inference extends PickedPoint {
  suggestions: readonly Suggestion[];
}

/** The point lies on the line from `from` to `target`. Without `inferred` the line only helps to place it. */
interface Finding extends Suggestion {
  from: Vector3;
  target: Vector3;
  /** No other place on that line will do. */
  isExact?: true;
  inferred?: readonly Inferred[];
}

export function infer(
  { at, element, snap, crossing, reach = getCurDistol() }: Spot,
  purpose: Purpose = {},
): Inference {
  if (element && !purpose.touched) preferCandidate(element);
  // An arc that meets a point is joined to it, also where it makes a half turn.
  const isOnPoint = !purpose.isFree && element && snap && snap !== OnCurve;
  const turned = isOnPoint ? undefined : purpose.turn?.(at);
  if (turned) return turned;
  if (purpose.isFree) return { at, inferred: [], suggestions: [] };
  // Curves that lie side by side under the finger needn't cross there.
  if (crossing)
    return (
      onCrossing(at, crossing, reach, purpose) ??
      infer({ at, element: crossing[0], snap: OnCurve, reach }, purpose)
    );
  if (element && snap === OnCurve && !purpose.through) return onCurve(at, element, reach, purpose);
  if (element && snap) return onElement(at, element, snap, purpose);
  return inLine(at, reach, purpose);
}

function onElement(
  at: Vector3,
  element: ElementView,
  snap: PointOnCurveType,
  { through, isArc }: Purpose,
): Inference {
  const found = (type: ConstraintType, place = at): Inference => ({
    at: place,
    inferred: [{ type, id: Number(element.id), snap }],
    suggestions: [{ type }],
  });
  if (!through) return found(COINCIDENCE);
  if (snap !== OnCurve) return found(POINT_ON_CURVE);
  // Two curves that meet somewhere don't hold together, but two that touch do.
  const [own, other] = [through(at), candidateOf(element)];
  const touching = own && other.round && ontoTouch(at, own, other, isArc);
  return touching ? found(TANGENCY, touching) : { at, inferred: [], suggestions: [] };
}

/**
 * Moves the point onto the curve, and there into line with another point if such a place is near. Only the curve is
 * kept as a constraint.
 */
function onCurve(at: Vector3, element: ElementView, reach: number, purpose: Purpose): Inference {
  const curve = candidateOf(element);
  const inferred = { type: POINT_ON_CURVE, id: Number(element.id), snap: OnCurve };
  for (const finding of findAll(at, reach, purpose)) {
    const { from, target } = finding;
    // `from` lies on this line. If the line is level, all of it is level with `from`, and no place on it stands out.
    if (curve.line && !finding.inferred && isEqualPoint(nearestOn(curve, from), from)) continue;
    const place = crossingOf({ line: [from, target] }, curve, target);
    if (!place || place.distanceTo(at) > 2 * reach || purpose.fits?.(place) === false) continue;
    return { at: place, inferred: [inferred], suggestions: [inferred, finding] };
  }
  return { at: nearestOn(curve, at), inferred: [inferred], suggestions: [inferred] };
}

/** Moves the point to where the curves cross and binds it to both. A new circle through that place isn't bound. */
function onCrossing(
  at: Vector3,
  curves: readonly ElementView[],
  reach: number,
  { through }: Purpose,
): Inference | undefined {
  const [a, b] = curves.map(candidateOf);
  const place = a && b && crossingOf(a, b, at);
  if (!place || place.distanceTo(at) > 2 * reach) return undefined;
  const type = POINT_ON_CURVE;
  const inferred = through ? [] : curves.map(({ id }) => ({ type, id: Number(id), snap: OnCurve }));
  return { at: place, inferred, suggestions: [{ type: ConstraintType.CONSTRAINT_LOGICAL_CROSS_POINT }] };
}

function inLine(at: Vector3, reach: number, purpose: Purpose): Inference {
  const { fits = () => true } = purpose;
  const findings = findAll(at, reach, purpose).filter(({ target }) => fits(target));
  const [first, ...others] = findings;
  if (!first) return { at, inferred: [], suggestions: [] };
  const accepted = [first];
  let meeting: Vector3 | undefined;
  for (const finding of first.isExact ? [] : others) {
    const crossing = computIntersectPnt(first.from, first.target, finding.from, finding.target);
    // Lines that are nearly parallel cross far from the finger.
    if (!crossing || crossing.distanceTo(at) > 2 * reach || !fits(crossing)) continue;
    if (meeting && !isEqualPoint(crossing, meeting)) continue;
    meeting = crossing;
    accepted.push(finding);
  }
  return {
    at: meeting ?? first.target,
    inferred: accepted.flatMap(({ inferred }) => inferred ?? []),
    suggestions: accepted,
  };
}

/**
 * Finds at most four: for the line that leads to the point, for its height, for its place sideways, and for a line
 * that would reach the point if it were longer.
 */
function findAll(at: Vector3, reach: number, purpose: Purpose): Finding[] {
  const { from, through, except, isRim, isArc, touched } = purpose;
  const round = through?.(at);
  let way = from && straightWay(at, from, reach);
  let height: Finding | undefined;
  let side: Finding | undefined;
  let onwards: Finding | undefined;
  for (const candidate of candidates(touched)) {
    if (except?.has(candidate.element.id)) continue;
    way ??= from ? wayAlong(at, from, candidate, reach) : round && touching(at, round, candidate, isArc);
    if (isRim) continue;
    for (const [, point] of candidate.points) {
      if (from && isEqualPoint(point, from)) break;
      if (!height && way?.type !== HORIZONTALITY && isLevel(point, at, reach))
        height = { type: SAME_Y, from: point, target: computHorzonPnt(point, at) };
      if (!side && way?.type !== VERTICALITY && isPlumb(point, at, reach))
        side = { type: SAME_X, from: point, target: computVerticalPnt(point, at) };
    }
    onwards ??= beyondEnd(at, candidate, reach, from);
    if (height && side && onwards && (way || !from)) break;
  }
  return [way, height, side, onwards].filter(finding => finding !== undefined);
}

/**
 * Suggests a place that the line would reach if it were longer. Level and upright lines are left out, because their
 * ends suggest the same places. So is a line from which the user draws straight on.
 */
function beyondEnd(at: Vector3, { line }: Candidate, reach: number, start?: Vector3): Finding | undefined {
  if (!line) return undefined;
  const [near, far] = at.distanceTo(line[0]) < at.distanceTo(line[1]) ? line : line.toReversed();
  if (!near || !far || isLevel(near, far, reach) || isPlumb(near, far, reach)) return undefined;
  const direction = near.clone().sub(far);
  const target = computPerpendPnt(near, direction, at);
  const isBeyond = target.clone().sub(near).dot(direction) > 0 && target.distanceTo(at) < reach;
  const isOwn = start && computPerpendPnt(near, direction, start).distanceTo(start) < reach;
  return isBeyond && !isOwn ? { type: COLLINEAR, from: near, target } : undefined;
}

function straightWay(at: Vector3, from: Vector3, reach: number): Finding | undefined {
  const found = (type: ConstraintType, target: Vector3): Finding => ({
    type,
    from,
    target,
    inferred: [{ type, id: 0, snap: 0 }],
  });
  if (isLevel(from, at, reach)) return found(HORIZONTALITY, computHorzonPnt(from, at));
  if (isPlumb(from, at, reach)) return found(VERTICALITY, computVerticalPnt(from, at));
  return undefined;
}

function wayAlong(at: Vector3, from: Vector3, candidate: Candidate, reach: number): Finding | undefined {
  const { element, line, round } = candidate;
  const id = Number(element.id);
  const found = (type: ConstraintType, target: Vector3 | undefined): Finding | undefined =>
    target && { type, from, target, inferred: [{ type, id, snap: OnCurve }] };
  if (line) {
    const direction = line[1].clone().sub(line[0]);
    const aside = direction.clone().set(-direction.y, direction.x, 0);
    return (
      found(PARALLELISM, alongDirection([from, at], direction, reach)) ??
      found(PERPENDICULARITY, alongDirection([from, at], aside, reach))
    );
  }
  const tangent = found(TANGENCY, alongTangent([from, at], candidate, reach));
  if (!tangent || !round || Math.abs(at.distanceTo(round.center) - round.radius) > reach) return tangent;
  // A tangent meets its circle only where it touches it, so the line has to end there.
  const [touch] = computTangentPnts(from, round.center, round.radius)
    .filter(touch => touch !== from)
    .sort((a, b) => at.distanceTo(a) - at.distanceTo(b));
  const ends: Inferred = { type: POINT_ON_CURVE, id, snap: 0 };
  return touch
    ? { ...tangent, target: touch, isExact: true, inferred: [ends, ...(tangent.inferred ?? [])] }
    : tangent;
}

/** Suggests that the new curve touches a line. */
function touching(at: Vector3, own: Round, candidate: Candidate, isArc?: boolean): Finding | undefined {
  const target = candidate.line && ontoTouch(at, own, candidate, isArc);
  const inferred = { type: TANGENCY, id: Number(candidate.element.id), snap: OnCurve };
  return target && { type: TANGENCY, from: target, target, isExact: true, inferred: [inferred] };
}
