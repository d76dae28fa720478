import { Box2, type Camera, EventDispatcher, type Object3D, Plane, Vector2, Vector3 } from 'three';
import type { ElementType } from '../enums.ts';
import { drawingRenderer } from '../frames.ts';
import { claimGestures } from '../gestures/canvasGestures.ts';
import type { GestureEvent } from '../gestures/GestureTaker.ts';
import { Element } from '../registry/Element.ts';
import { elementManager } from '../registry/elementManager.ts';
import { selectionManager } from '../registry/selectionManager.ts';
import { sketchManager } from '../registry/sketchManager.ts';
import { sceneAccess } from '../sceneAccess.ts';
import { isInBox } from './isInBox.ts';

interface Notices {
  /** A click: no box was drawn. */
  dragClear: object;
  /** Everything that boxes have selected so far. The model selects it after this event. */
  dragSelectEnd: { object: Object3D[] };
  /** The corners of the box, on the plane through the origin that faces the camera. */
  dragSelectBox: { startPoint: Vector3; endPoint: Vector3 };
  dragSelecteds: { object: Object3D[] };
}

/**
 * Selects with a box that the mouse draws. Drawn to the right it takes what lies inside, to the left also what it
 * touches. Fingers turn the camera instead.
 */
export class DragSelectHelper extends EventDispatcher<Notices> {
  enabled = true;
  /** False while the box selects nothing and is only announced, for the camera to zoom to it. */
  intersectionTest = true;

  private readonly camera: Camera;
  private found: readonly Object3D[] = [];
  private endClaims: (() => void)[] = [];
  private objects: ReadonlySet<Object3D> = new Set();
  private selectTypes: readonly ElementType[] = [];
  private selectTolerance = 10;
  private start: { pixel: Vector2; point: Vector3 } | null = null;
  private frame?: HTMLElement;

  constructor(camera: Camera) {
    super();
    this.camera = camera;
  }

  activate(): void {
    if (this.endClaims.length > 0) return;
    this.endClaims = [
      claimGestures('selection', {
        press: event => this.press(event),
        drag: event => this.drag(event),
        move: event => this.move(event),
        lift: event => this.lift(event),
        lost: () => this.stop(),
      }),
      // Claimed later than the selection by taps, so this hears of clicks first.
      claimGestures('tool', { tap: () => this.click(), target: () => undefined }),
    ];
  }

  deactivate(): void {
    this.stop();
    for (const end of this.endClaims.splice(0)) end();
  }

  /** What boxes have selected so far, without what clicks have deselected. The next box adds to it. */
  get selecteds(): Object3D[] {
    return this.found.filter(object => elementsOf([object])[0]?.isSelected());
  }

  /**
   * Limits boxes to these objects. An empty list means all. It is for a command that offers its own objects, and no
   * tool of this app does.
   */
  setObjects(objects: readonly Object3D[]): void {
    this.objects = new Set(objects);
  }

  /** None means all. */
  setSelectTypes(types: readonly ElementType[]): void {
    this.selectTypes = types;
  }

  clearSelectTypes(): void {
    this.selectTypes = [];
  }

  /** In pixels. A shorter drag is a click. Not called yet. */
  setSelectTolerance(pixels: number): void {
    this.selectTolerance = pixels;
  }

  /** Not called yet. */
  clearSelectObjs(): void {
    this.found = [];
  }

  /** Not called yet. */
  getSelectedElementsByType(type: ElementType): Element[] {
    return elementsOf(this.selecteds).filter(element => element.type === type);
  }

  private press(event: GestureEvent): boolean {
    this.stop();
    if (!this.enabled || event.pointerType === 'touch') return false;
    const point = this.pointUnder(event);
    if (point) this.start = { pixel: new Vector2(event.clientX, event.clientY), point };
    return false;
  }

  private click(): boolean {
    if (this.enabled && this.start) this.dispatchEvent({ type: 'dragClear' });
    this.stop();
    return false;
  }

  private drag(event: GestureEvent): boolean {
    if (!this.enabled || !this.start || this.isClick(event)) return false;
    this.showFrame(this.boxTo(event));
    return true;
  }

  private move(event: GestureEvent): void {
    if (this.enabled && this.start) this.showFrame(this.boxTo(event));
    else this.stop();
  }

  private lift(event: GestureEvent): void {
    const { start } = this;
    const isBox = start && this.enabled && !this.isClick(event);
    const box = this.boxTo(event);
    this.stop();
    if (!isBox) return;
    if (this.intersectionTest) {
      this.select(box, event.clientX < start.pixel.x);
    } else {
      const endPoint = this.pointUnder(event);
      if (endPoint) this.dispatchEvent({ type: 'dragSelectBox', startPoint: start.point, endPoint });
    }
    sceneAccess?.render();
  }

  private select(box: Box2, touching: boolean): void {
    const canvas = drawingRenderer()?.domElement.getBoundingClientRect();
    if (!canvas) return;
    const { elementList } = sketchManager.sketchId ? sketchManager : elementManager;
    const found = elementList.flatMap(element => {
      const { type, active, obj3d } = element;
      if (this.selectTypes.length > 0 && !this.selectTypes.includes(type)) return [];
      if (!active || !obj3d?.visible) return [];
      if (this.objects.size > 0 && !this.objects.has(obj3d)) return [];
      return isInBox(obj3d, box, touching, this.camera, canvas) ? obj3d : [];
    });
    if (found.length === 0) return;
    // Elements that a click has selected stay selected if they lie in the box.
    this.found = [...new Set([...this.selecteds, ...found])];
    this.dispatchEvent({ type: 'dragSelectEnd', object: [...this.found] });
    selectionManager.addDragSelectElements(elementsOf(this.found));
    this.dispatchEvent({ type: 'dragSelecteds', object: [...this.found] });
  }

  private pointUnder(event: GestureEvent): Vector3 | null {
    const facing = new Plane(this.camera.getWorldDirection(new Vector3()), 0);
    return sceneAccess?.calcIntersectionsWithPlane(facing, event) ?? null;
  }

  private boxTo({ clientX, clientY }: GestureEvent): Box2 {
    const end = new Vector2(clientX, clientY);
    return new Box2().setFromPoints([this.start?.pixel ?? end, end]);
  }

  private isClick({ clientX, clientY }: GestureEvent): boolean {
    const { x = clientX, y = clientY } = this.start?.pixel ?? {};
    return Math.hypot(clientX - x, clientY - y) < this.selectTolerance;
  }

  private showFrame({ min, max }: Box2): void {
    if (!this.frame) {
      this.frame = document.createElement('div');
      this.frame.style.cssText = 'position:fixed;border:1px solid #f00;pointer-events:none';
      document.body.append(this.frame);
    }
    Object.assign(this.frame.style, {
      left: `${min.x}px`,
      top: `${min.y}px`,
      width: `${max.x - min.x}px`,
      height: `${max.y - min.y}px`,
    });
  }

  private stop(): void {
    this.start = null;
    this.frame?.remove();
    this.frame = undefined;
  }
}

function elementsOf(objects: readonly Object3D[]): Element[] {
  return objects.flatMap(object => {
    const element = Element.findElementRef(object);
    return element instanceof Element ? element : [];
  });
}
