// Not called yet: for a tool that places something at a point, as notes and dimensions are. Tools that ask for whole
// pieces of the model take `PickSlots`.
import { EventDispatcher, type Object3D, Plane, Vector3 } from 'three';
import { ElementType, GeomType } from '../enums.ts';
import { claimGestures } from '../gestures/canvasGestures.ts';
import type { GestureEvent } from '../gestures/GestureTaker.ts';
import { Element } from '../registry/Element.ts';
import { elementManager } from '../registry/elementManager.ts';
import { sceneAccess } from '../sceneAccess.ts';
import { PointOnCurveType } from '../sketchPlane/pointTypes.ts';
import type { ElementView, RayHit, Triple } from '../types.ts';
import { elementOf } from './elementOf.ts';
import { resolvePickingForAnnotate } from './PickResolver.ts';

/** What was picked, null for a bare point on the working plane. */
interface Pick {
  object: Object3D | null;
  pickPnt: Vector3 | null;
}

interface Notices {
  selectEnd: Pick;
  selectCancel: { object: Object3D | null };
  preselectEnd: Pick;
  preselectCancel: object;
  doubleClick: Pick;
}

/** Members that only some kinds of elements have. */
interface Snapping extends ElementView {
  point?: Triple;
  /** The plane that a dimension or label lies in. */
  planeObj?: Plane;
  getPickPointType?(point: Vector3): PointOnCurveType;
  getSnapPoint?(type: PointOnCurveType): Vector3;
}

const straightOrRound: ReadonlySet<GeomType | undefined> = new Set([
  GeomType.LINE,
  GeomType.CIRCLE,
  GeomType.ARC,
]);
const annotations: ReadonlySet<ElementType | undefined> = new Set([
  ElementType._3DDIMENSION,
  ElementType.DRIVEDIMENSION,
  ElementType.LABEL,
]);

/** Picks points: on elements, at their ends, middles and centres first, else on a working plane. */
export class PickHelper extends EventDispatcher<Notices> {
  _enabled = true;

  private objects: readonly Object3D[] = [];
  private types: readonly ElementType[] = [];
  private needElements = false;
  private plane: Plane | null = null;
  private facesCamera = false;
  private held: Object3D | null = null;
  private endClaim?: () => void;

  activate(): void {
    this.endClaim ??= claimGestures('tool', {
      press: event => this.press(event),
      move: event => this.move(event),
      hover: event => this.move(event),
      lift: () => this.lift(),
      lost: () => this.lift(),
      doubleTap: event => this.doubleTap(event),
    });
  }

  deactivate(): void {
    this.endClaim?.();
    this.endClaim = undefined;
    this.held = null;
  }

  setObjects(objects: readonly Object3D[]): void {
    this.objects = objects;
  }
  clearObjects(): void {
    this.objects = [];
  }
  setSelectTypes(types: readonly ElementType[]): void {
    this.types = types;
  }
  clearSelectTypes(): void {
    this.types = [];
  }
  /** Whether the whole model can be picked too. */
  setNeedElements(flag: boolean): void {
    this.needElements = flag;
  }
  setPickPlane(plane: Plane | null): void {
    this.plane = plane;
  }
  /** 1: the plane that was set; 2: the one through the origin that faces the camera. */
  setPlaneType(type: 1 | 2): void {
    this.facesCamera = type === 2;
  }

  private press(event: GestureEvent): boolean {
    const pick = this._enabled && this.pick(event);
    if (!pick) return false;
    this.held = pick.object;
    this.dispatchEvent({ type: 'selectEnd', ...pick });
    return true;
  }

  private lift(): void {
    const object = this.held;
    this.held = null;
    if (this._enabled) this.dispatchEvent({ type: 'selectCancel', object });
  }

  /** Tells whether anything is under the pointer. */
  private move(event: GestureEvent): boolean {
    if (!this._enabled) return false;
    const dragged: Snapping | null = this.held && Element.findElementRef(this.held);
    if (annotations.has(dragged?.type) && dragged?.planeObj) {
      const pickPnt = this.meet(dragged.planeObj, event);
      if (pickPnt) this.dispatchEvent({ type: 'preselectEnd', object: this.held, pickPnt });
      return true;
    }
    const pick = this.pick(event);
    if (!pick?.object) this.dispatchEvent({ type: 'preselectCancel' });
    if (pick) this.dispatchEvent({ type: 'preselectEnd', ...pick });
    return pick !== null;
  }

  private doubleTap(event: GestureEvent): boolean {
    if (!this._enabled) return false;
    this.held = null;
    const hit = this.hit(event, this.objects);
    if (hit) this._enabled = false;
    this.dispatchEvent({ type: 'doubleClick', object: hit?.object ?? null, pickPnt: hit?.point ?? null });
    return true;
  }

  private pick(event: GestureEvent): Pick | null {
    const objects = this.needElements ? [...elementManager.elementObj3dList, ...this.objects] : this.objects;
    const hit = this.hit(event, objects);
    if (hit) return { object: hit.object, pickPnt: snap(hit) };
    const pickPnt = this.meet(this.workingPlane(), event);
    return pickPnt && { object: null, pickPnt };
  }

  private hit(event: GestureEvent, objects: readonly Object3D[]): RayHit | null {
    const hits = sceneAccess?.calcIntersections(objects, event) ?? [];
    const hit = resolvePickingForAnnotate(hits, this.types);
    return hit && { ...hit, object: elementOf(hit)?.obj3d ?? hit.object };
  }

  private workingPlane(): Plane | null {
    if (!this.facesCamera || !sceneAccess) return this.plane;
    return new Plane(sceneAccess.camera.getWorldDirection(new Vector3()), 0);
  }

  private meet(plane: Plane | null, event: GestureEvent): Vector3 | null {
    return (plane && sceneAccess?.calcIntersectionsWithPlane(plane, event)) ?? null;
  }
}

function snap({ object, point }: RayHit): Vector3 {
  const element: Snapping | null = Element.findElementRef(object);
  if (!element) return point;
  const { type, params } = element;
  if (type === ElementType.POINT || type === ElementType.VERTEX) {
    return element.point ? new Vector3(...element.point) : point;
  }
  if ((type !== ElementType.CURVE && type !== ElementType.EDGE) || !straightOrRound.has(params.type))
    return point;
  const role = element.getPickPointType?.(point) ?? PointOnCurveType.OnCurve;
  const isMarked = role >= PointOnCurveType.Start && role <= PointOnCurveType.Center;
  return (isMarked && element.getSnapPoint?.(role)) || point;
}
