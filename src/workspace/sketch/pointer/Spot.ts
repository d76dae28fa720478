// Where the user points in the sketch, and what lies there.
import { type Object3D, type Plane, Vector3 } from 'three';
import { FastCapturePoint } from '../../model/elements/FastCapturePoint.ts';
import { PointOnCurveElement } from '../../model/elements/pointElements.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { elementOf } from '../../scene/picking/elementOf.ts';
import { resolvePickingForSketch } from '../../scene/picking/PickResolver.ts';
import { Element } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { sketchFastCapture } from '../../scene/sketchPlane/fastCapture.ts';
import { fromXoy, toXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { getCurDistol } from '../../scene/sketchPlane/tolerances.ts';
import type { ElementId, ElementView, ViewTouchEvent } from '../../scene/types.ts';
import { getLayout } from '../../scene/viewportLayout.ts';
import { isDraft } from '../kernel/drafts.ts';

export interface Spot {
  /** In the sketch's own coordinates. Inference may move it. */
  at: Vector3;
  /** Where the pointer is, whatever it touches there. */
  pointed?: Vector3;
  /** What is shown as touched: a curve, or one of its points. */
  touched?: ElementView;
  /** The element that constraints name: for the end of a line it is the line. */
  element?: ElementView;
  /** Which point of the element is meant, 0 for none. */
  snap: PointOnCurveType | 0;
  /** Two curves cross here. */
  crossing?: readonly ElementView[];
  /** How far off the user may point and still mean a suggestion, in the sketch. */
  reach?: number;
  /** When the finger came down: see `canMean`. */
  time?: number | undefined;
  /** What the same touch would find now, of all that the kernel has made. */
  again?(except?: Touches['except']): Spot;
}

/** What lies further than this from the sketch plane is no part of the drawing. */
const planeTolerance = 1e-5;

export interface Touches {
  /** What may be touched, best first. */
  types: readonly ElementType[];
  /**
   * What may be touched of the model around the sketch. Left out, it is the same as in the sketch, but curves only
   * where they lie in its plane.
   */
  around?: readonly ElementType[];
  /** Places that nothing marks can be touched too: where two curves of the sketch cross, and the centre of a hole. */
  unmarked?: boolean;
  /** A finger with nothing under it takes the nearest part of the sketch, within the reach of a handle. */
  roomy?: boolean;
  /** Parts of the sketch that can't be touched. */
  except?: ReadonlySet<ElementId>;
}

/** How far a finger may miss a part of the sketch when nothing lies under it, in pixels. Handles allow as much. */
const room = 22;

/** A finger is less exact than a mouse. */
const fingerReach = 2;

/** Undefined where the user sees the sketch plane from its edge. */
export function spotAt(event: GestureEvent, touches: Touches): Spot | undefined {
  const onPlane = scene?.calcIntersectionsWithPlane(sketchManager.geoPlane, event);
  if (!onPlane) return undefined;
  const at = toXoy(onPlane).setZ(0);
  const { pointerType } = event;
  const again = (except = touches.except) => {
    const drafts = sketchManager.elementList.filter(isDraft).map(({ id }) => id);
    const others = { ...touches, except: new Set([...drafts, ...(except ?? [])]) };
    return look(at, touchAt(at, pointerType), others);
  };
  return { ...look(at, event, touches), time: event.time, again };
}

/**
 * For what needs no place on the plane. Where the user sees that from its edge, he still finds what is drawn: a spot without
 * `pointed`.
 */
export function touchedAt(event: GestureEvent, touches: Touches): Spot | undefined {
  const spot = spotAt(event, touches);
  if (spot) return spot;
  const { touched } = look(new Vector3(), event, touches);
  return touched && spotOn(touched);
}

function look(at: Vector3, event: ViewTouchEvent, touches: Touches): Spot {
  const { types, around, unmarked = false, roomy, except } = touches;
  const reach = getCurDistol() * (event.pointerType === 'touch' ? fingerReach : 1);
  sketchFastCapture.setIntersectEnabled(unmarked);
  const touchedIn = (objects: readonly Object3D[], wanted = types, pixels?: number) => {
    if (wanted.length === 0) return null;
    const hits = scene?.calcIntersections(objects, event, pixels) ?? [];
    // Under the centre of a hole there may be a point of a sketch in another plane.
    const hit = resolvePickingForSketch(hits, wanted, around ? undefined : liesInPlane);
    return hit && elementOf(hit);
  };
  const drawn = sketchManager.elementObj3dList.filter(({ elementRef }) => !except?.has(elementRef?.id ?? ''));
  const { elementObj3dList: model } = elementManager;
  const touched =
    touchedIn(drawn) ??
    touchedIn(unmarked ? [...model, ...centersNear(at)] : model, around) ??
    (roomy ? touchedIn(drawn, types, room) : null);
  if (!touched) return { at, snap: 0, reach };
  if (touched instanceof FastCapturePoint) return { at, snap: 0, reach, crossing: touched.captureRefs };
  const { position } = touched.params;
  if (position && !isInPlane([position])) return { at, snap: 0, reach };
  return { ...spotOn(touched, at), pointed: at, reach };
}

type Centers = readonly PointOnCurveElement[];
const knownCenters = new WeakMap<readonly Element[], { plane: Plane; centers: Centers }>();

/**
 * The centres of the model's holes in the plane of the sketch, of which some come in halves. A rounded corner goes less far
 * around: what is drawn near its centre lies there by chance.
 */
function centersIn(model: readonly Element[]): Centers {
  const { geoPlane } = sketchManager;
  const known = knownCenters.get(model);
  if (known?.plane.equals(geoPlane)) return known.centers;
  const centers = model.flatMap(edge => {
    const { centerPoint, radius = 0, length = 0 } = edge.params;
    if (edge.type !== ElementType.EDGE || !centerPoint || length < 3 * radius || !isFlat(edge)) return [];
    const center = new PointOnCurveElement({ position: new Vector3(...centerPoint) });
    center.id = `${edge.id}_center`;
    center.elementRef = edge;
    center.pntType = PointOnCurveType.Center;
    return center;
  });
  knownCenters.set(model, { plane: geoPlane.clone(), centers });
  return centers;
}

/** For a ray to meet: those to which the user points nearer than to the edge around them. */
function centersNear(at: Vector3): readonly Object3D[] {
  const place = fromXoy(at);
  const isNear = ({ params: { position }, elementRef: edge }: PointOnCurveElement) =>
    edge?.active && position.distanceTo(place) < (edge.params.radius ?? 0) / 2;
  return centersIn(elementManager.elementList)
    .filter(isNear)
    .flatMap(({ pickObject }) => pickObject ?? []);
}

/** The view may have moved since. */
function touchAt(at: Vector3, pointerType: string | undefined): ViewTouchEvent {
  const { width, height } = getLayout() ?? { width: 0, height: 0 };
  const { x, y } = scene ? fromXoy(at).project(scene.camera) : at;
  return { locationX: ((x + 1) * width) / 2, locationY: ((1 - y) * height) / 2, touches: [], pointerType };
}

/** Points have a place of their own. For a curve it is the middle, unless another place is given. */
export function spotOn(
  touched: ElementView,
  at = toXoy(new Vector3(...(touched.params.middlePoint ?? []))),
): Spot {
  const { position } = touched.params;
  const element = Element.findElementRefofElement(touched);
  return { at: position ? toXoy(position).setZ(0) : at, touched, element, snap: snapOf(touched) };
}

/** The curve instead of one of its points. */
export const wholeCurve = (spot: Spot): Spot =>
  spot.element ? { ...spot, ...spotOn(spot.element, spot.at) } : spot;

/** The curve instead of its middle point. */
export const curveForMiddle = (spot: Spot): Spot =>
  spot.snap === PointOnCurveType.Middle ? wholeCurve(spot) : spot;

const isInPlane = (points: readonly Vector3[]) =>
  points.every(point => Math.abs(sketchManager.geoPlane.distanceToPoint(point)) < planeTolerance);

/** The whole curve lies in the plane of the sketch. */
export const isFlat = (curve: ElementView) => isInPlane(outlineOf(curve));

const liesInPlane = (element: ElementView) => {
  const { position } = element.params;
  return position ? isInPlane([position]) : isFlat(element);
};

/** With a step along the curve: a circle may stand upright on the plane and cross it at its start and its middle. */
function outlineOf({ params: { startPoint, middlePoint, endPoint, startVector } }: ElementView): Vector3[] {
  const points = [startPoint, middlePoint, endPoint].flatMap(end => (end ? new Vector3(...end) : []));
  const [start] = points;
  return start && startVector ? [...points, start.clone().add(new Vector3(...startVector))] : points;
}

function snapOf({ type, ...touched }: ElementView & { pntType?: PointOnCurveType }): Spot['snap'] {
  switch (type) {
    case ElementType.SNAPPOINT:
      return PointOnCurveType.SnapPoint;
    case ElementType.POINT:
    case ElementType.VERTEX:
      return PointOnCurveType.Point;
    case ElementType.POINTONCURVE:
      // The kernel knows one kind of inner points of splines.
      return touched.pntType === PointOnCurveType.Control
        ? PointOnCurveType.Interpolation
        : (touched.pntType ?? 0);
    case ElementType.CURVE:
    case ElementType.EDGE:
      return PointOnCurveType.OnCurve;
    default:
      return 0;
  }
}
