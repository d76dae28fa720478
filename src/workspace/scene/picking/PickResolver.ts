// A ray through the touched pixel hits a face, the edges around it, a vertex, a datum plane far behind. The functions
// here decide which of them the user meant. Hits come nearest first, and those without an element don't count.

import { ElementType, GeomType } from '../enums.ts';
import { intersectEnabled, sketchFastCapture } from '../sketchPlane/fastCapture.ts';
import { pointPickFilter } from '../sketchPlane/pointPickFilter.ts';
import { PointOnCurveType } from '../sketchPlane/pointTypes.ts';
import type { ElementView, RayHit } from '../types.ts';
import { elementOf, isPlaneFace, wholeElementOf } from './elementOf.ts';
import { isAlwaysFound, withoutHidden } from './hiding.ts';

const {
  CONSTRAINT,
  SNAPPOINT,
  DIMENSION,
  _3DDIMENSION,
  DDIMENSION,
  LABEL,
  ORIGINPOINT,
  DATUMPLANEPOINT,
  POINT,
  VERTEX,
  POINTONCURVE,
  SKETCHTEXT,
  COMB,
  CURVE,
  EDGE,
  DATUMLINE,
  SKETCHREGION,
  FACE,
  MESH,
  SURFACE,
  DATUMPLANE,
} = ElementType;

/** Small things before large ones: a point is harder to hit than the face around it. */
const priority: readonly ElementType[] = [
  ORIGINPOINT,
  DATUMPLANEPOINT,
  POINT,
  VERTEX,
  POINTONCURVE,
  SKETCHTEXT,
  COMB,
  CURVE,
  EDGE,
  DATUMLINE,
  SKETCHREGION,
  FACE,
  MESH,
  SURFACE,
  DATUMPLANE,
];
const sketchOrder: readonly ElementType[] = [
  CONSTRAINT,
  SNAPPOINT,
  POINT,
  POINTONCURVE,
  SKETCHTEXT,
  CURVE,
  DIMENSION,
  VERTEX,
  EDGE,
  FACE,
];
const annotationOrder: readonly ElementType[] = [
  POINT,
  VERTEX,
  CURVE,
  EDGE,
  DATUMLINE,
  FACE,
  _3DDIMENSION,
  DDIMENSION,
  LABEL,
];

type Types = readonly ElementType[];
type Test = (element: ElementView) => boolean;
const anything: Test = () => true;

interface EdgeView extends ElementView {
  curvePoints: readonly ElementView[];
  buildMiddlePoint(): ElementView | undefined;
  getPickPointType(point: RayHit['point']): PointOnCurveType;
}

// ---------------------------------------------------------------- the resolvers

/** Not called yet. */
export function resolvePicking(
  hits: readonly RayHit[],
  types?: Types,
  keepOrder = false,
): ElementView | null {
  const hit = resolvePickingIntersect(hits, types, keepOrder);
  return hit && elementOf(hit);
}

export function resolvePickingIntersect(
  hits: readonly RayHit[],
  types?: Types,
  keepOrder = false,
): RayHit | null {
  const order = calcFilterOrders(types, keepOrder);
  const candidates = prepareSelectables(withoutYielding(hits, order), unwanted(order));
  const withoutMiddles = order.includes(EDGE) ? candidates.filter(hit => !isFingerOnEdge(hit)) : candidates;
  for (const type of order) {
    const among = type === POINTONCURVE ? withoutMiddles : candidates;
    const hit = isLinear(type) ? shortest(among, type) : firstOf(among, type);
    if (hit) return hit;
  }
  return null;
}

/** Types are looked for in the order given, and of each only what `fits`. */
export function resolvePickingForSketch(
  hits: readonly RayHit[],
  types?: Types,
  fits = anything,
): RayHit | null {
  const order = types ?? sketchOrder;
  // A number covers little, and curves run close by: whoever touches it means it.
  const number = hits.find(hit => hit.isText && elementOf(hit)?.type === DIMENSION);
  if (number && order.includes(DIMENSION)) return number;
  const candidates = prepareSelectables(withoutYielding(hits, order), unwanted(order));
  const passes: Test = element => pointPickFilter.filter(element) && fits(element);
  for (const type of order) {
    const find = isLinear(type) ? shortest : firstOf;
    const hit =
      (type === CURVE && intersectEnabled() && captureCrossing(candidates)) || find(candidates, type, passes);
    if (hit) return hit;
  }
  return null;
}

export function resolvePickingForAnnotate(hits: readonly RayHit[], types: Types): RayHit | null {
  const order = types.length > 0 ? types : annotationOrder;
  const candidates = prepareSelectables(withoutYielding(hits, order));
  for (const type of order) {
    const hit = candidates.find(candidate => elementOf(candidate)?.type === type);
    if (hit) return hit;
  }
  return null;
}

/** The first body that was hit. The face of a datum plane counts only when there is nothing else. */
export function resolvePickingEntity(hits: readonly RayHit[]): RayHit | null {
  return hits.find(hit => !isPlaneFace(hit)) ?? hits[0] ?? null;
}

// ---------------------------------------------------------------- what they share

export function calcFilterOrders(types?: Types, keepOrder = false): Types {
  if (!types) return priority;
  return keepOrder ? types : priority.filter(type => types.includes(type));
}

/** Puts points and curves first and datum planes last, and drops what nobody sees. */
export function prepareSelectables(hits: readonly RayHit[], skipTypes: Types = []): RayHit[] {
  const wanted = hits.filter(hit => {
    const type = wholeElementOf(hit)?.type;
    return type !== undefined && !skipTypes.includes(type);
  });
  const seen = withoutHidden(wanted, hit => !isAlwaysFound(hit) && !isPlaneFace(hit));
  // Where a section has cut a body open, there is nothing to pick.
  return seen.filter(({ isCap }) => !isCap).sort((a, b) => rankOf(a) - rankOf(b));
}

function rankOf(hit: RayHit): number {
  if (wholeElementOf(hit)?.type === ORIGINPOINT) return 0;
  return isAlwaysFound(hit) ? 1 : isPlaneFace(hit) ? 3 : 2;
}

const isLinear = (type: ElementType) => type === CURVE || type === EDGE;

/** A finger can't aim at the middle of an edge: a tool that takes either gets the whole edge. */
const isFingerOnEdge = (hit: RayHit) => hit.isByFinger && wholeElementOf(hit)?.type === EDGE;

/** A finger between two edges means the face, unless only edges are asked for. */
export const withoutYielding = (hits: readonly RayHit[], order: Types): RayHit[] =>
  hits.filter(({ yieldsTo }) => yieldsTo === undefined || !order.includes(yieldsTo));

/** These would hide what lies behind them: an edge beside the finger is often nearer than the face under it. */
const unwanted = (order: Types) =>
  mostlyUnwanted.filter(type => !order.includes(type) && !(type === EDGE && order.includes(POINTONCURVE)));
const mostlyUnwanted: Types = [SKETCHREGION, DATUMPLANE, DDIMENSION, _3DDIMENSION, LABEL, VERTEX, EDGE];

/** Where a short edge meets a long one, the short one is harder to hit. One without a length wins at once. */
function shortest(candidates: readonly RayHit[], type: ElementType, passes = anything): RayHit | null {
  let best: RayHit | null = null;
  let bestLength = Number.POSITIVE_INFINITY;
  for (const hit of candidates) {
    const element = elementOf(hit);
    if (element?.type !== type || !passes(element)) continue;
    const { length } = element.params;
    if (!length || length < 0) return hit;
    if (length < bestLength) [best, bestLength] = [hit, length];
  }
  return best;
}

function firstOf(candidates: readonly RayHit[], type: ElementType, passes = anything): RayHit | null {
  for (const hit of candidates) {
    const element = elementOf(hit);
    if (!element) continue;
    if (element.type === type && passes(element)) return hit;
    const middle = type === POINTONCURVE ? newMiddlePoint(hit, element) : null;
    if (middle?.obj3d && passes(middle)) return { ...hit, object: middle.obj3d, elementRef: middle };
  }
  return null;
}

/** An edge gets its middle point when somebody first looks for points on it. Later rays hit that point directly. */
function newMiddlePoint({ point }: RayHit, element: ElementView): ElementView | null {
  if (element.type !== EDGE || !('buildMiddlePoint' in element)) return null;
  const edge = element as EdgeView;
  if (edge.curvePoints.length > 0 || !edge.params.middlePoint) return null;
  const middle = edge.buildMiddlePoint();
  return middle && edge.getPickPointType(point) === PointOnCurveType.Middle ? middle : null;
}

const splines: ReadonlySet<GeomType | undefined> = new Set([
  GeomType.INTERPOLATIONNURBSCURVE,
  GeomType.CONTROLNURBSCURVE,
]);

/** Where two curves of the edited sketch cross under the finger, their crossing point is meant. */
function captureCrossing(candidates: readonly RayHit[]): RayHit | null {
  sketchFastCapture.clearIntersectPoint();
  let first: ElementView | null = null;
  for (const hit of candidates) {
    const element: (ElementView & { work?: boolean }) | null = elementOf(hit);
    if (element?.type !== CURVE || !element.work || splines.has(element.params.type)) continue;
    if (!first) first = element;
    else if (element.id !== first.id) {
      const crossing = sketchFastCapture.buildIntersectPoint(hit.point, [first, element]);
      return crossing.obj3d ? { ...hit, object: crossing.obj3d, elementRef: crossing } : null;
    }
  }
  return null;
}
