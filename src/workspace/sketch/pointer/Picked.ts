// What tools pick of what is drawn already, and of the model around it.
import type { Vector3 } from 'three';
import { chainOf } from '../../handles/alongCurve.ts';
import { ElementType, GeomType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { isEqual, nearestOnChain } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { getCurDistol } from '../../scene/sketchPlane/tolerances.ts';
import type { ElementView } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import type { Reference } from '../kernel/SketchCommands.ts';
import { sketchHistory } from '../kernel/sketchHistory.ts';
import { type Spot, wholeCurve } from './Spot.ts';

const { SNAPPOINT, POINT, POINTONCURVE, VERTEX, CURVE, EDGE } = ElementType;
const { SplineStartDir, SplineEndDir, Interpolation } = PointOnCurveType;
export const points = [SNAPPOINT, POINT, POINTONCURVE, VERTEX] as const;
export const curves = [CURVE, EDGE] as const;

/** An element, which of its points is meant, and where it was touched in the model's coordinates. */
export interface Picked extends Reference {
  element: ElementView;
  /** The element, or the point of it that shows as selected. */
  touched: ElementView;
  point: Vector3;
  /** It belongs to the model around the sketch. */
  isOutside: boolean;
  /** How many changes the user had made before. */
  since: number;
  /** What the same touch would find now. Left out for what was selected before the tool began. */
  again?: Spot['again'];
}

export type Picks = readonly Picked[];

export function pickAt({ element, touched, snap, at, again }: Spot): Picked | undefined {
  if (!element || !touched) return undefined;
  const place = { snap, point: fromXoy(at), isOutside: !isDrawn(element) };
  return { element, touched, id: element.id, ...place, since: sketchHistory.count, again };
}

/** Both may have an element with the same id: the model still shows the sketch as it was. */
const isDrawn = (element: ElementView) => sketchManager.getElementById(element.id) === element;

type PointOnCurve = ElementView & { pntType?: PointOnCurveType };
type Curve = ElementView & { curvePoints?: readonly PointOnCurve[] };

/** The kernel's answers make elements anew. Gives the same pick with the present ones, or nothing if they are gone. */
export function present(pick: Picked): Picked | undefined {
  const { id, isOutside, touched } = pick;
  const element: Curve | null | undefined = isOutside
    ? elementManager.getElement(id)
    : sketchManager.getElementById(id);
  if (element === pick.element) return pick;
  const same = touched === pick.element ? element : element && samePoint(touched, pick.element, element);
  return element && same ? { ...pick, id: element.id, element, touched: same } : undefined;
}

/** A spline has several points of one type. While none comes or goes, each keeps its place among them. */
function samePoint(touched: PointOnCurve, ...curves: [before: Curve, now: Curve]): ElementView | undefined {
  const [before = [], now = []] = curves.map(({ curvePoints = [] }) =>
    curvePoints.filter(({ pntType }) => pntType === touched.pntType),
  );
  const { position } = touched.params;
  return before.length === now.length
    ? now[before.indexOf(touched)]
    : now.find(({ params }) => position && params.position && isEqual(position, params.position));
}

export const presentOf = (picks: Picks): Picks => picks.flatMap(pick => present(pick) ?? []);

type Commands = readonly KernelCommand[] | KernelCommand | undefined;

/**
 * What to ask of the kernel for these, as they are when its turn comes. If one of them is gone by then, the step is dropped.
 * `byPlace` means the place, whatever runs there by then.
 */
export function askFor(
  picks: Picks,
  commands: (...picks: [Picked, ...Picked[]]) => Commands,
  byPlace = false,
): () => readonly KernelCommand[] {
  const finds = picks.map(pick => toFind(pick, byPlace));
  return () => {
    const [first, ...others] = finds.flatMap(find => find() ?? []);
    return first && others.length === picks.length - 1 ? [commands(first, ...others) ?? []].flat() : [];
  };
}

/**
 * An earlier change may have moved the curve, and it is still meant. If it was cut, the same touch means what is left of it
 * there, or nothing: neither its neighbours nor the curve of a point that is gone.
 */
function toFind(pick: Picked, byPlace: boolean): () => Picked | undefined {
  const { again, touched, element, point } = pick;
  const others = sketchManager.elementList.filter(other => other !== element);
  return () => {
    const same = present(pick);
    if (!again || (same && !(byPlace && isCut(touched, same.touched)))) return same;
    const spot = again(new Set(others.flatMap(({ id }) => sketchManager.getElementById(id)?.id ?? [])));
    const found = pickAt(touched === element ? wholeCurve(spot) : spot);
    const place = nearestOn(touched, point);
    if (!found || found.touched.type !== touched.type) return undefined;
    return isNear(nearestOn(found.touched, place), place) ? found : undefined;
  };
}

/** A cut leaves an end in the middle of what was there. */
const isCut = (before: ElementView, now: ElementView): boolean =>
  endsOf(now).some(
    end => isNear(nearestOn(before, end), end) && !endsOf(before).some(old => isNear(old, end)),
  );

const isNear = (one: Vector3, other: Vector3) => one.distanceTo(other) < getCurDistol();

function endsOf(curve: ElementView): readonly Vector3[] {
  const line = chainOf(curve);
  return [...line.slice(0, 1), ...line.slice(-1)];
}

/** Where an element comes nearest to a place. */
const nearestOn = (element: ElementView, to: Vector3): Vector3 =>
  element.params.position ?? nearestOnChain(chainOf(element), to) ?? to;

/** Whether the finger is on what it touches, and not just near enough to take it. */
export function isRightUnder({ touched, at, pointed = at, reach = 0 }: Spot): boolean {
  const finger = fromXoy(pointed);
  return touched !== undefined && nearestOn(touched, finger).distanceTo(finger) <= reach;
}

/** The curve itself is meant, none of its points. */
export const isWhole = ({ snap }: Picked) => snap === PointOnCurveType.OnCurve;
export const isLine = ({ element }: Picked) => element.params.type === GeomType.LINE;
export const isOutside = (pick: Picked) => pick.isOutside;
/** An inner point of a spline. The user can draw on from it, but nothing can be bound to it later. */
export const isInner = ({ snap }: Picked) =>
  [SplineStartDir, SplineEndDir, Interpolation].some(inner => inner === snap);
