import { Easing, Tween } from '@tweenjs/tween.js';
import { Box3, type Matrix4, type Object3D, type OrthographicCamera, Vector3, type Vector3Like } from 'three';
import type { DragSelectHelper } from '../picking/DragSelectHelper.ts';
import { SceneBoundingBox } from '../registry/sceneBoundingBox.ts';
import type { Triple } from '../types.ts';
import type { CameraControl } from './CameraControl.ts';
import { tweens } from './tweens.ts';
import { offsetOf, type View, viewBetween } from './View.ts';

/** Milliseconds of a move. */
const duration = 1000;
/** The share of the view that a fitted box fills. */
const filled = 0.75;

interface FaceView {
  surfaceNorm: Triple;
  geometry: { box: { MinCorner: Triple; MaxCorner: Triple } };
}

type Place = Vector3Like | undefined;

/**
 * Moves the camera smoothly. Fingers don't move it meanwhile. `focus`, `normalTo` and `zoomToArea` wait for a menu that
 * offers them.
 */
export class CameraTransition {
  private readonly camera: OrthographicCamera;
  private readonly control: CameraControl;
  private hasShape = false;
  private shrunk = 1;
  private running?: { start: View; end: View; stop(): void } | undefined;

  constructor(camera: OrthographicCamera, control: CameraControl) {
    this.camera = camera;
    this.control = control;
  }

  /**
   * What the camera shows now, or at the end of a running move. Whoever works out where it goes next begins here: halfway
   * through a move it looks from a side that nobody has asked for.
   */
  get view(): View {
    const { camera, control, running } = this;
    const { target, position, up, zoom } = running?.end ?? {
      target: control.target,
      position: camera.position,
      up: camera.up,
      zoom: camera.zoom,
    };
    return { target: target.clone(), position: position.clone(), up: up.clone(), zoom };
  }

  /**
   * Gives the view another shape. The model stays as large as the view's shorter side allows; a long one that was seen
   * whole shrinks further until it fits, and grows again with the view.
   */
  reshape(halfWidth: number): void {
    const { camera, running } = this;
    const isFirst = !this.hasShape;
    this.hasShape = true;
    if (isFirst) setWidth(camera, halfWidth);
    else if (halfWidth !== camera.right) {
      const size = this.modelSize();
      const { zoom: old } = this.view;
      const [before, side] = [old * shareOf(camera, size), shorterSide(camera)];
      setWidth(camera, halfWidth);
      const zoom = (old * shorterSide(camera)) / side / this.shrunk;
      const most = before > 1 ? Number.POSITIVE_INFINITY : Math.max(before, 0.9);
      this.shrunk = Math.min(1, most / (zoom * shareOf(camera, size)));
      // A panel may open or close during a move.
      for (const view of running ? [camera, running.start, running.end] : [camera])
        view.zoom *= (zoom * this.shrunk) / old;
    }
    camera.updateProjectionMatrix();
  }

  /** Moves to the given values. For the others, the end of a move that this one replaces still holds. */
  cameraAnimation(target?: Place, position?: Place, up?: Place, zoom?: number): void {
    const before = numbersOf(this.view);
    const end = this.viewAt(target, position, up, zoom);
    const numbers = numbersOf(end);
    if (numbers.every((number, i) => number === before[i]) || !numbers.every(Number.isFinite)) return;
    this.running?.stop();
    const start = this.view;
    const letGo = this.control.hold();
    const tween = new Tween({ share: 0 }, tweens)
      .to({ share: 1 }, duration)
      .easing(Easing.Cubic.InOut)
      .onUpdate(({ share }) => this.show(viewBetween(start, end, share)))
      .onComplete(() => this.arrive());
    const stop = () => {
      tween.stop();
      tweens.remove(tween);
      this.running = undefined;
      letGo();
    };
    this.running = { start, end, stop };
    this.changeCameraView();
    tween.start();
  }

  /** Shows the given values at once, and otherwise the end of a running move. */
  jump(target?: Place, position?: Place, up?: Place, zoom?: number): void {
    const view = this.viewAt(target, position, up, zoom);
    this.running?.stop();
    this.show(view);
  }

  /** Jumps to the end of a running move, because nobody has seen its beginning or will see its end. */
  arrive(): void {
    this.jump();
  }

  /** The zoom at which the box fills three quarters of the view, seen as now or from another side. */
  calcScaleBoxWithCanvas(box: Box3, up?: Vector3, viewDirection?: Vector3): number {
    const size = box.getSize(new Vector3());
    const [width, height] = this.axes(up, viewDirection).map(axis => extent(size, axis));
    return this.usable(filled / shareOf(this.camera, [width, height]));
  }

  /** The zoom at which all that the scene shows fills three quarters of the view, around the middle of its box. */
  calcScaleOfModel(): number {
    return this.usable(filled / shareOf(this.camera, this.modelSize()));
  }

  /** Fits the box, or all that the scene shows, and keeps the viewing direction. */
  zoomToFit(box?: Box3): void {
    const fitted = box ?? SceneBoundingBox.getBoundBox();
    this.control.updateBoxCenter(fitted);
    this.control.focusCenterPoint = null;
    const zoom = box ? this.calcScaleBoxWithCanvas(box) : this.calcScaleOfModel();
    this.moveTo(fitted.getCenter(new Vector3()), zoom);
  }

  /** Fits the objects and lets the model turn about their centre. */
  focus(objects: readonly Object3D[]): void {
    if (objects.length === 0) return;
    const box = new Box3();
    for (const object of objects) box.expandByObject(object);
    const center = box.getCenter(new Vector3());
    this.control.focusCenterPoint = center;
    this.moveTo(center, this.calcScaleBoxWithCanvas(box));
  }

  /** While it is on, the camera zooms to a box that the user draws, and nothing is selected. */
  zoomToArea(on: boolean, boxes: DragSelectHelper): void {
    boxes.intersectionTest = !on;
    boxes.removeEventListener('dragSelectBox', this.fitDrawnBox);
    if (on) boxes.addEventListener('dragSelectBox', this.fitDrawnBox);
  }

  private readonly fitDrawnBox = ({ startPoint, endPoint }: { startPoint: Vector3; endPoint: Vector3 }) =>
    this.fitArea(startPoint, endPoint);

  /** Fits the area between two world points that the user has dragged over the view. */
  fitArea(start: Vector3, end: Vector3): void {
    const { camera } = this;
    const target = start.clone().add(end).divideScalar(2);
    const offset = this.offset.setLength(filled * start.distanceTo(end));
    const from = start.clone().project(camera);
    const to = end.clone().project(camera);
    const share = Math.max(Math.abs(to.x - from.x), Math.abs(to.y - from.y)) / 2;
    this.cameraAnimation(target, offset.add(target), undefined, this.usable((filled * camera.zoom) / share));
  }

  /** Looks straight at a face, from the side on which the camera is. */
  normalTo({ surfaceNorm, geometry }: FaceView): void {
    const { offset } = this;
    const box = new Box3(new Vector3(...geometry.box.MinCorner), new Vector3(...geometry.box.MaxCorner));
    const target = box.getCenter(new Vector3());
    const normal = new Vector3(...surfaceNorm);
    if (offset.dot(normal) < 0) normal.negate();
    const up = normal.clone().cross(longestAxis(box));
    if (up.dot(this.view.up) < 0) up.negate();
    this.control.focusCenterPoint = null;
    this.cameraAnimation(target, normal.multiplyScalar(offset.length()).add(target), up);
  }

  /** Looks at the matrix's origin along its third axis, with the second one upright. */
  orient({ elements }: Matrix4): void {
    const target = new Vector3().fromArray(elements, 12);
    const up = new Vector3().fromArray(elements, 4);
    const position = new Vector3().fromArray(elements, 8).multiplyScalar(this.offset.length()).add(target);
    this.cameraAnimation(target, position, up);
  }

  /** Widens the depth range until it holds the whole scene. It never shrinks. */
  changeCameraView(): void {
    const { camera } = this;
    const { min, max } = SceneBoundingBox.getBoundBox();
    const distance = Math.max(camera.position.distanceTo(min), camera.position.distanceTo(max));
    if (distance <= camera.far) return;
    const times = Math.ceil(distance / camera.far);
    camera.far *= times;
    camera.near *= times;
    camera.updateProjectionMatrix();
  }

  private moveTo(target: Vector3, zoom: number): void {
    this.cameraAnimation(target, this.offset.add(target), undefined, zoom);
  }

  /** From what is looked at to the camera. */
  private get offset(): Vector3 {
    return offsetOf(this.view);
  }

  /** The directions to the right and up on the screen. */
  private axes(up = this.view.up, viewDirection = this.offset): [Vector3, Vector3] {
    const across = up.clone().cross(viewDirection).normalize();
    return [across, viewDirection.clone().cross(across).normalize()];
  }

  /** The width and height of all that the scene shows, around the middle of its box. */
  private modelSize(): Size {
    const axes = this.axes();
    const box = SceneBoundingBox.getBoundBox();
    const [across = 0, upright = 0] = SceneBoundingBox.reachFrom(box.getCenter(new Vector3()), axes);
    if (across + upright > 0) return [2 * across, 2 * upright];
    const size = box.getSize(new Vector3());
    return [extent(size, axes[0]), extent(size, axes[1])];
  }

  /** A box without any extent on the screen has no zoom that fits it. Then the present zoom stays. */
  private usable(zoom: number): number {
    return Number.isFinite(zoom) && zoom > 0 ? zoom : this.view.zoom;
  }

  private viewAt(target: Place, position: Place, up: Place, zoom?: number): View {
    const { view } = this;
    if (target) view.target.copy(target);
    if (position) view.position.copy(position);
    if (up) view.up.copy(up);
    if (zoom !== undefined) view.zoom = zoom;
    return view;
  }

  private show({ target, position, up, zoom }: View): void {
    const { camera, control } = this;
    control.target.copy(target);
    camera.position.copy(position);
    camera.up.copy(up);
    camera.zoom = zoom;
    camera.updateProjectionMatrix();
  }
}

const numbersOf = ({ target, position, up, zoom }: View) => [...target, ...position, ...up, zoom];

function setWidth(camera: OrthographicCamera, halfWidth: number): void {
  camera.right = halfWidth;
  camera.left = -halfWidth;
}

const shorterSide = ({ right, top }: OrthographicCamera) => Math.min(1, right / top);

type Size = readonly [width?: number, height?: number];

/** How much of the view something fills at zoom 1, in the direction in which it is tighter. */
const shareOf = ({ left, right, top, bottom }: OrthographicCamera, [width = 0, height = 0]: Size) =>
  Math.max(width / (right - left), height / (top - bottom));

/** How far a box of this size reaches along a direction. */
const extent = (size: Vector3, { x, y, z }: Vector3) =>
  Math.abs(size.x * x) + Math.abs(size.y * y) + Math.abs(size.z * z);

function longestAxis(box: Box3): Vector3 {
  const { x, y, z } = box.getSize(new Vector3());
  if (x >= y) return x >= z ? new Vector3(1, 0, 0) : new Vector3(0, 0, 1);
  return y > z ? new Vector3(0, 1, 0) : new Vector3(0, 0, 1);
}
