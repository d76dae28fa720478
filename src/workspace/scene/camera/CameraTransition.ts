import { Easing, Tween } from '@tweenjs/tween.js';
import { Box3, type Matrix4, type Object3D, type OrthographicCamera, Vector3 } from 'three';
import type { DragSelectHelper } from '../picking/DragSelectHelper.ts';
import { SceneBoundingBox } from '../registry/sceneBoundingBox.ts';
import type { Triple } from '../types.ts';
import type { CameraControl } from './CameraControl.ts';
import { tweens } from './tweens.ts';

/** Milliseconds of a move. */
const duration = 1000;
/** The share of the view that a fitted box fills. */
const filled = 0.75;

interface FaceView {
  surfaceNorm: Triple;
  geometry: { box: { MinCorner: Triple; MaxCorner: Triple } };
}

/**
 * Moves the camera smoothly. Fingers don't move it meanwhile. `focus`, `normalTo` and `zoomToArea` wait for a menu that
 * offers them.
 */
export class CameraTransition {
  private readonly camera: OrthographicCamera;
  private readonly control: CameraControl;
  private hasShape = false;
  private shrunk = 1;
  /** The factor by which the zoom has followed all changes of the view's shape. */
  private followed = 1;

  constructor(camera: OrthographicCamera, control: CameraControl) {
    this.camera = camera;
    this.control = control;
  }

  /**
   * Gives the view another shape. The model stays as large as the view's shorter side allows; a long one that was seen
   * whole shrinks further until it fits, and grows again with the view.
   */
  reshape(change: () => void): void {
    const { camera } = this;
    const size = this.modelSize();
    const [before, side] = [camera.zoom * shareOf(camera, size), shorterSide(camera)];
    change();
    if (this.hasShape) {
      const zoom = (camera.zoom * shorterSide(camera)) / side / this.shrunk;
      const most = before > 1 ? Number.POSITIVE_INFINITY : Math.max(before, 0.9);
      this.shrunk = Math.min(1, most / (zoom * shareOf(camera, size)));
      this.followed *= (zoom * this.shrunk) / camera.zoom;
      camera.zoom = zoom * this.shrunk;
    }
    this.hasShape = true;
    camera.updateProjectionMatrix();
  }

  /** Moves each value that is given and differs from the present one. */
  cameraAnimation(target?: Vector3, position?: Vector3, up?: Vector3, zoom?: number): void {
    const { camera, control } = this;
    if (target && !target.equals(control.target)) this.move(control.target, coordinates(target));
    if (position && !position.equals(camera.position)) {
      this.move(camera.position, coordinates(position));
      this.changeCameraView();
    }
    if (up && !up.equals(camera.up)) this.move(camera.up, coordinates(up));
    if (zoom !== undefined && zoom !== camera.zoom) {
      // The view may change its shape during the move, because a panel opens or closes.
      const start = this.followed;
      const moving = { zoom: camera.zoom };
      this.move(moving, { zoom }).onUpdate(() => {
        camera.zoom = (moving.zoom * this.followed) / start;
        camera.updateProjectionMatrix();
      });
    }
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

  /** Jumps to the end of every move, because nobody has seen its beginning. */
  arrive(): void {
    for (const tween of tweens.getAll()) tween.end();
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
    const { camera, control } = this;
    const target = start.clone().add(end).divideScalar(2);
    const offset = camera.position
      .clone()
      .sub(control.target)
      .setLength(filled * start.distanceTo(end));
    const from = start.clone().project(camera);
    const to = end.clone().project(camera);
    const share = Math.max(Math.abs(to.x - from.x), Math.abs(to.y - from.y)) / 2;
    this.cameraAnimation(target, offset.add(target), undefined, this.usable((filled * camera.zoom) / share));
  }

  /** Looks straight at a face, from the side on which the camera is. */
  normalTo({ surfaceNorm, geometry }: FaceView): void {
    const { camera, control } = this;
    const box = new Box3(new Vector3(...geometry.box.MinCorner), new Vector3(...geometry.box.MaxCorner));
    const target = box.getCenter(new Vector3());
    const offset = camera.position.clone().sub(control.target);
    const normal = new Vector3(...surfaceNorm);
    if (offset.dot(normal) < 0) normal.negate();
    const up = normal.clone().cross(longestAxis(box));
    if (up.dot(camera.up) < 0) up.negate();
    control.focusCenterPoint = null;
    this.cameraAnimation(target, normal.multiplyScalar(offset.length()).add(target), up);
  }

  /** Looks at the matrix's origin along its third axis, with the second one upright. */
  orient({ elements }: Matrix4): void {
    const target = new Vector3().fromArray(elements, 12);
    const up = new Vector3().fromArray(elements, 4);
    const distance = this.camera.position.distanceTo(this.control.target);
    const position = new Vector3().fromArray(elements, 8).multiplyScalar(distance).add(target);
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
    const { camera, control } = this;
    const position = camera.position.clone().sub(control.target).add(target);
    this.cameraAnimation(target, position, undefined, zoom);
  }

  /** The directions to the right and up on the screen. */
  private axes(
    up = this.camera.up,
    viewDirection = this.camera.position.clone().sub(this.control.target),
  ): [Vector3, Vector3] {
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
    return Number.isFinite(zoom) && zoom > 0 ? zoom : this.camera.zoom;
  }

  private move<T extends object>(value: T, end: Partial<Record<keyof T, number>>): Tween<T> {
    const letGo = this.control.hold();
    const tween = new Tween(value, tweens)
      .to(end as T, duration)
      .easing(Easing.Cubic.InOut)
      .onComplete(() => {
        tweens.remove(tween);
        letGo();
      });
    return tween.start();
  }
}

const coordinates = ({ x, y, z }: Vector3) => ({ x, y, z });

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
