import type { Vector3 } from 'three';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { ElementType } from '../../scene/enums.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { Side } from '../../scene/sketchPlane/constraintRecord.ts';
import { fromXoy, toXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementId, ElementView } from '../../scene/types.ts';
import { candidateOf } from '../inference/candidates.ts';
import type { Inferred, PickedPoint } from '../inference/Inferred.ts';
import { nearestOn } from '../inference/nearness.ts';
import { isSpline, pointsOf as splinePoints } from '../kernel/splines.ts';

const { Point, OnCurve, Interpolation } = PointOnCurveType;

/** A point of an element, or any place on it. */
export interface Place {
  id: ElementId;
  snap: PointOnCurveType;
  at: Vector3;
}

/** What something else is drawn on to. Constraints name it by a number of its own until the kernel has given it an id. */
export class Joint implements PickedPoint {
  /** In constraints -1 and -2 name what their own command creates, so the numbers of joints begin far below. */
  private static last = -100;
  readonly id = Joint.last--;
  readonly drawnAt: Vector3;
  /** Any place on the piece, none of its points. */
  private readonly isOnCurve: boolean;
  private state: 'waiting' | 'gone' | Place = 'waiting';

  constructor(drawnAt: Vector3, isOnCurve = false) {
    this.drawnAt = drawnAt;
    this.isOnCurve = isOnCurve;
  }

  /**
   * The kernel has made the piece: the joint now belongs to the nearest of these places, or to nothing if there are
   * none.
   */
  find(places: readonly Place[]): void {
    this.state = nearest(places, this.drawnAt) ?? 'gone';
  }

  renew(): void {
    this.state = 'waiting';
  }

  /** Follows the element that it belongs to. */
  get at(): Vector3 {
    const { found, drawnAt } = this;
    if (!found) return drawnAt;
    const places = this.isOnCurve
      ? placesOn([found.id], drawnAt)
      : pointsOf(found.id).filter(({ snap }) => snap === found.snap);
    return nearest(places, drawnAt)?.at ?? drawnAt;
  }

  get inferred(): readonly Inferred[] {
    if (this.state === 'gone') return [];
    const { id, snap } = this.found ?? { id: this.id, snap: this.isOnCurve ? OnCurve : Point };
    const { CONSTRAINT_LOGICAL_COINCIDENCE, CONSTRAINT_LOGICAL_POINT_ON_CURVE } = ConstraintType;
    const type = this.isOnCurve ? CONSTRAINT_LOGICAL_POINT_ON_CURVE : CONSTRAINT_LOGICAL_COINCIDENCE;
    return [{ type, id: Number(id), snap }];
  }

  /** The element that it belongs to, once the kernel has made it. */
  get element(): ElementView | undefined {
    return (this.found && sketchManager.getElementById(this.found.id)) ?? undefined;
  }

  /**
   * Puts the kernel's id into a constraint that names this joint by its own number. Gives nothing if the kernel has
   * made nothing there.
   */
  bind(side: Side): Side | undefined {
    const { found } = this;
    const id = Number(found?.id);
    if (!found || side.snap === 0 || side.snap === OnCurve) return found && { ...side, id };
    // All inner points of a spline have one snap type, so only the place tells which of them is meant.
    return { id, snap: found.snap, at: found.snap === Interpolation ? fromXoy(this.at) : side.at };
  }

  private get found() {
    return typeof this.state === 'object' ? this.state : undefined;
  }
}

export const nearest = <Found extends { at: Vector3 }>(places: readonly Found[], to: Vector3) =>
  places.toSorted((a, b) => a.at.distanceTo(to) - b.at.distanceTo(to))[0];

export function pointsOf(id: ElementId): Place[] {
  const element = sketchManager.getElementById(id);
  if (!element) return [];
  const inner = isSpline(element) ? splinePoints(element).map(at => [Interpolation, toXoy(at)] as const) : [];
  // The ends of a spline are also among its inner points. They come first, so that they are found as ends.
  return [...candidateOf(element).points, ...inner].map(([snap, at]) => ({ id, snap, at }));
}

/** On each curve the place that is nearest. */
export const placesOn = (ids: readonly ElementId[], to: Vector3): Place[] =>
  ids.flatMap(id => {
    const element = sketchManager.getElementById(id);
    return element?.type === ElementType.CURVE
      ? { id, snap: OnCurve, at: nearestOn(candidateOf(element), to) }
      : [];
  });
