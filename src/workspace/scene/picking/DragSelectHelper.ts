import { Box2, type Camera, EventDispatcher, type Object3D, Plane, Vector2, Vector3 } from 'three';
import type { ElementType } from '../enums.ts';
import { Element } from '../registry/Element.ts';
import { elementManager } from '../registry/elementManager.ts';
import { selectionManager } from '../registry/selectionManager.ts';
import { sketchManager } from '../registry/sketchManager.ts';
import { scene } from '../sceneAccess.ts';
import { isInBox } from './boxTest.ts';
import { calcIntersectionsWithPlane } from './rayPicking.ts';

interface Notices {
  /** A click: the box selection is over. */
  dragClear: object;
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
  /** False: the box is only announced, for the camera to zoom to it. */
  intersectionTest = true;
  /** Grows from box to box until a click. */
  selecteds: Object3D[] = [];

  private readonly camera: Camera;
  private canvas?: HTMLElement;
  private selectTypes: readonly ElementType[] = [];
  private selectTolerance = 10;
  private start: { pixel: Vector2; point: Vector3 } | null = null;
  private frame?: HTMLElement;

  constructor(camera: Camera) {
    super();
    this.camera = camera;
  }

  activate(canvas: HTMLElement): void {
    this.deactivate();
    this.canvas = canvas;
    window.addEventListener('pointerdown', this.press);
    window.addEventListener('pointermove', this.move);
    window.addEventListener('pointerup', this.release);
  }

  deactivate(): void {
    this.stop();
    if (!this.canvas) return;
    this.canvas = undefined;
    window.removeEventListener('pointerdown', this.press);
    window.removeEventListener('pointermove', this.move);
    window.removeEventListener('pointerup', this.release);
  }

  dispose(): void {
    this.deactivate();
  }

  /** None means all. */
  setSelectTypes(types: readonly ElementType[]): void {
    this.selectTypes = types;
  }

  clearSelectTypes(): void {
    this.selectTypes = [];
  }

  /** The shortest drag that is no click, in pixels. */
  setSelectTolerance(pixels: number): void {
    this.selectTolerance = pixels;
  }

  clearSelectObjs(): void {
    this.selecteds = [];
  }

  getSelectedElementsByType(type: ElementType): Element[] {
    return elementsOf(this.selecteds).filter(element => element.type === type);
  }

  private readonly press = (event: PointerEvent) => {
    this.stop();
    if (!this.enabled || event.button !== 0 || event.pointerType === 'touch') return;
    const point = event.target === this.canvas && this.pointUnder(event);
    if (point) this.start = { pixel: new Vector2(event.clientX, event.clientY), point };
  };

  private readonly move = (event: PointerEvent) => {
    if (!this.start) return;
    if (!this.enabled || (event.buttons & 1) === 0) this.stop();
    else if (!this.isClick(event)) this.showFrame(this.boxTo(event));
  };

  private readonly release = (event: PointerEvent) => {
    const { start, canvas } = this;
    if (!start || !canvas || !this.enabled || event.button !== 0) {
      this.stop();
      return;
    }
    const [click, box] = [this.isClick(event), this.boxTo(event)];
    this.stop();
    if (click) {
      this.dispatchEvent({ type: 'dragClear' });
      this.selecteds = [];
    } else if (this.intersectionTest) {
      this.select(box, event.clientX < start.pixel.x, canvas.getBoundingClientRect());
    } else {
      const endPoint = this.pointUnder(event);
      if (endPoint) this.dispatchEvent({ type: 'dragSelectBox', startPoint: start.point.clone(), endPoint });
    }
    scene?.render();
  };

  private select(box: Box2, touching: boolean, canvas: DOMRect): void {
    const { elementList } = sketchManager.sketchId ? sketchManager : elementManager;
    const found = elementList.flatMap(element => {
      const { type, active, obj3d } = element;
      if (this.selectTypes.length > 0 && !this.selectTypes.includes(type)) return [];
      if (!active || !obj3d?.visible || element.isSelected()) return [];
      return isInBox(obj3d, box, touching, this.camera, canvas) ? obj3d : [];
    });
    if (found.length === 0) return;
    this.selecteds = [...new Set([...this.selecteds, ...found])];
    selectionManager.addDragSelectElements(elementsOf(this.selecteds));
    this.dispatchEvent({ type: 'dragSelecteds', object: this.selecteds });
  }

  private pointUnder(event: PointerEvent): Vector3 | null {
    if (!this.canvas || !scene) return null;
    const facing = new Plane(this.camera.getWorldDirection(new Vector3()), 0);
    return calcIntersectionsWithPlane(scene.camera, this.canvas, facing, event);
  }

  private boxTo({ clientX, clientY }: PointerEvent): Box2 {
    const end = new Vector2(clientX, clientY);
    return new Box2().setFromPoints([this.start?.pixel ?? end, end]);
  }

  private isClick({ clientX, clientY }: PointerEvent): boolean {
    const { pixel } = this.start ?? {};
    return !pixel || pixel.distanceTo(new Vector2(clientX, clientY)) < this.selectTolerance;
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
