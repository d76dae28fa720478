import { EventDispatcher, type Object3D, Plane, Vector3 } from 'three';
import { ElementType, GeomType } from '../enums.ts';
import { Element } from '../registry/Element.ts';
import { elementManager } from '../registry/elementManager.ts';
import { scene } from '../sceneAccess.ts';
import { PointOnCurveType } from '../sketchPlane/pointTypes.ts';
import type { ElementView, RayHit, Triple } from '../types.ts';
import { elementOf, resolvePickingForAnnotate } from './PickResolver.ts';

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

  private readonly canvas: HTMLElement;
  private objects: readonly Object3D[];
  private types: readonly ElementType[];
  private needElements = false;
  private plane: Plane | null = null;
  private facesCamera = false;
  private held: Object3D | null = null;

  constructor(objects: readonly Object3D[], types: readonly ElementType[], canvas: HTMLElement) {
    super();
    this.objects = objects;
    this.types = types;
    this.canvas = canvas;
  }

  activate(): void {
    this.canvas.addEventListener('pointermove', this.move);
    this.canvas.addEventListener('pointerdown', this.press);
    this.canvas.addEventListener('dblclick', this.doubleClick);
  }

  deactivate(): void {
    this.canvas.removeEventListener('pointermove', this.move);
    this.canvas.removeEventListener('pointerdown', this.press);
    this.canvas.removeEventListener('dblclick', this.doubleClick);
    this.canvas.removeEventListener('pointerup', this.release);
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

  private readonly press = (event: PointerEvent) => {
    if (!this._enabled || event.button !== 0) return;
    const pick = this.pick(event);
    this.held = pick?.object ?? null;
    if (pick) this.dispatchEvent({ type: 'selectEnd', ...pick });
    this.canvas.addEventListener('pointerup', this.release);
  };

  private readonly release = (event: PointerEvent) => {
    if (!this._enabled || event.button !== 0) return;
    this.dispatchEvent({ type: 'selectCancel', object: this.held });
    this.held = null;
    this.canvas.removeEventListener('pointerup', this.release);
  };

  private readonly move = (event: PointerEvent) => {
    if (!this._enabled) return;
    const dragged: Snapping | null = this.held && Element.findElementRef(this.held);
    if (annotations.has(dragged?.type) && dragged?.planeObj) {
      const pickPnt = this.meet(dragged.planeObj, event);
      if (pickPnt) this.dispatchEvent({ type: 'preselectEnd', object: this.held, pickPnt });
      return;
    }
    const pick = this.pick(event);
    if (!pick?.object) this.dispatchEvent({ type: 'preselectCancel' });
    if (pick) this.dispatchEvent({ type: 'preselectEnd', ...pick });
  };

  private readonly doubleClick = (event: MouseEvent) => {
    if (!this._enabled) return;
    const hit = this.hit(event, this.objects);
    if (hit) this._enabled = false;
    this.dispatchEvent({ type: 'doubleClick', object: hit?.object ?? null, pickPnt: hit?.point ?? null });
  };

  private pick(event: MouseEvent): Pick | null {
    const objects = this.needElements ? [...elementManager.elementObj3dList, ...this.objects] : this.objects;
    const hit = this.hit(event, objects);
    if (hit) return { object: hit.object, pickPnt: snap(hit) };
    const pickPnt = this.meet(this.workingPlane(), event);
    return pickPnt && { object: null, pickPnt };
  }

  private hit(event: MouseEvent, objects: readonly Object3D[]): RayHit | null {
    const { left, top } = this.canvas.getBoundingClientRect();
    const at = { locationX: event.clientX - left, locationY: event.clientY - top };
    const hits = scene?.calcIntersections(objects, { ...at, touches: [at] }) ?? [];
    const hit = resolvePickingForAnnotate(hits, this.types);
    return hit && { ...hit, object: elementOf(hit)?.obj3d ?? hit.object };
  }

  private workingPlane(): Plane | null {
    if (!this.facesCamera || !scene) return this.plane;
    return new Plane(scene.camera.getWorldDirection(new Vector3()), 0);
  }

  private meet(plane: Plane | null, event: MouseEvent): Vector3 | null {
    return (plane && scene?.calcIntersectionsWithPlane(plane, event)) ?? null;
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
