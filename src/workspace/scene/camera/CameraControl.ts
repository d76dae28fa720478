import {
  type Box3,
  EventDispatcher,
  MathUtils,
  type OrthographicCamera,
  Quaternion,
  Vector2,
  Vector3,
} from 'three';
import { claimGestures } from '../gestures/canvasGestures.ts';
import { SceneBoundingBox } from '../registry/sceneBoundingBox.ts';
import { getLayout, pixelSize } from '../viewportLayout.ts';
import { CameraFingers } from './CameraFingers.ts';

type Notices = Record<'change' | 'rotate', object>;

/**
 * How much the view's shorter side may show at most and at least, in multiples of the model's size. Further out the
 * model would be a speck that nobody finds again. Further in its coordinates are coarser than the pixels.
 */
const [most, least] = [20, 1e-5];

// Scratch values: nothing is allocated while a finger moves.
const right = new Vector3();
const up = new Vector3();
const back = new Vector3();
const move = new Vector3();
const axis = new Vector3();
const rotation = new Quaternion();
const fromCenter = new Vector2();

/**
 * Lets a finger turn the model as if it held it, without a fixed upright. Two fingers shift and zoom it. Gestures
 * are applied by `update`, once a frame.
 */
export class CameraControl extends EventDispatcher<Notices> {
  readonly camera: OrthographicCamera;
  /** What the camera looks at. */
  readonly target = new Vector3();
  /** In radians, for a drag along the view's longer side. At 5 the model's surface stays under the finger. */
  rotateSpeed = 5;
  /** At 2.5 the model stays under the fingers. */
  panSpeed = 2.5;
  /** The centre of the box last given to `updateBoxCenter`: the model turns about it while it is seen whole. */
  readonly boxCenter = new Vector3();
  /** A point of interest that the model turns about instead. */
  focusCenterPoint: Vector3 | null = null;
  /** What the user sees at a point of the view, in its pixels. */
  findPoint: (x: number, y: number) => Vector3 | null = () => null;

  private readonly fingers = new CameraFingers();
  private endClaim?: () => void;
  private readonly holds = new Set<object>();
  private readonly pivot = new Vector3();
  private readonly last = {
    position: new Vector3(),
    target: new Vector3(),
    up: new Vector3(),
    orientation: new Quaternion(),
    zoom: 1,
  };

  constructor(camera: OrthographicCamera) {
    super();
    this.camera = camera;
    this.aim();
    this.remember();
  }

  /** False while anybody holds the camera. Setting it to true only ends the hold that setting it to false has begun. */
  get enabled(): boolean {
    return this.holds.size === 0;
  }
  set enabled(enabled: boolean) {
    if (enabled) this.holds.delete(this);
    else this.holds.add(this);
  }

  /** Keeps fingers from moving the camera until the result is called. */
  hold(): () => void {
    const hold = {};
    this.holds.add(hold);
    return () => this.holds.delete(hold);
  }

  /** Takes the gestures that nobody else wants. */
  listen(): void {
    this.endClaim ??= claimGestures('camera', this.fingers);
  }

  dispose(): void {
    this.endClaim?.();
    this.endClaim = undefined;
  }

  updateBoxCenter(box: Box3): void {
    box.getCenter(this.boxCenter);
  }

  /** To be called in every frame. It announces a change, whoever has moved the camera. */
  update(): void {
    const { camera, fingers, last } = this;
    fingers.read(performance.now());
    const turned = this.enabled && this.applyFingers();
    fingers.clear();
    if (!this.hasPlace()) this.goBack();
    this.aim();

    const moved =
      !last.position.equals(camera.position) ||
      last.zoom !== camera.zoom ||
      1 - Math.abs(last.orientation.dot(camera.quaternion)) > 1e-12;
    if (!moved) return;
    this.remember();
    if (turned) this.dispatchEvent({ type: 'rotate' });
    this.dispatchEvent({ type: 'change' });
  }

  private hasPlace(): boolean {
    const { position, up, zoom } = this.camera;
    const sum = (vector: Vector3) => vector.x + vector.y + vector.z;
    return Number.isFinite(sum(position) + sum(this.target) + sum(up) + zoom) && zoom > 0;
  }

  private remember(): void {
    const { camera, target, last } = this;
    last.position.copy(camera.position);
    last.target.copy(target);
    last.up.copy(camera.up);
    last.orientation.copy(camera.quaternion);
    last.zoom = camera.zoom;
  }

  /** With an infinite value in it, the camera would never find the model again. */
  private goBack(): void {
    const { camera, target, last } = this;
    camera.position.copy(last.position);
    target.copy(last.target);
    camera.up.copy(last.up);
    camera.zoom = last.zoom;
    camera.updateProjectionMatrix();
  }

  /**
   * Updates the camera's matrices at once, so that a ray that is cast before the next frame starts at the right
   * place.
   */
  private aim(): void {
    this.camera.lookAt(this.target);
    this.camera.updateMatrixWorld();
  }

  /**
   * When the user looks closely at a detail, the model turns about what the finger holds. If it turned about its own
   * middle, the detail would fly away.
   */
  private choosePivot(): Vector3 {
    const { camera, target, focusCenterPoint, boxCenter } = this;
    if (focusCenterPoint) return focusCenterPoint;
    // Some of the model may have been shown or hidden since, for this user alone too.
    this.updateBoxCenter(SceneBoundingBox.calcSceneBoundingBox());
    const shorterSide = (2 * Math.min(camera.right, camera.top)) / camera.zoom;
    if (SceneBoundingBox.getBoundBoxSize() < 2 * shorterSide) return boxCenter;
    const { x, y } = this.fingers.center;
    const held = this.findPoint(x, y);
    if (held) return held;
    back.subVectors(camera.position, target).normalize();
    return move.subVectors(boxCenter, target).projectOnVector(back).add(target);
  }

  /** Tells whether the view was turned. */
  private applyFingers(): boolean {
    const { turn, pan, zoom, center } = this.fingers;
    const { width, height } = getLayout() ?? { width: 1, height: 1 };
    const { camera } = this;
    back.subVectors(camera.position, this.target).normalize();
    right.crossVectors(camera.up, back).normalize();
    up.crossVectors(back, right);

    if (pan.lengthSq() > 0) this.shift(pan, pixelSize(camera) * (this.panSpeed / 2.5));
    if (zoom !== 1) {
      // What lies between the fingers stays between them.
      fromCenter.set(width / 2 - center.x, height / 2 - center.y);
      const before = pixelSize(camera);
      camera.zoom = this.limit(camera.zoom * zoom);
      camera.updateProjectionMatrix();
      this.shift(fromCenter, before - pixelSize(camera));
    }
    if (turn.lengthSq() === 0) return false;
    if (this.fingers.isNew) this.pivot.copy(this.choosePivot());
    this.fingers.isNew = false;
    this.turnBy((turn.length() * this.rotateSpeed) / Math.max(width, height));
    return true;
  }

  /** Keeps a camera that is already beyond a limit from jumping back. */
  private limit(zoom: number): number {
    const { camera } = this;
    const fitting = (2 * Math.min(camera.right, camera.top)) / SceneBoundingBox.getBoundBoxSize();
    return MathUtils.clamp(
      zoom,
      Math.min(camera.zoom, fitting / most),
      Math.max(camera.zoom, fitting / least),
    );
  }

  /** Moves the picture by pixels of the given size. */
  private shift(pixels: Vector2, size: number): void {
    move.copy(right).multiplyScalar(-pixels.x).addScaledVector(up, pixels.y).multiplyScalar(size);
    this.camera.position.add(move);
    this.target.add(move);
  }

  private turnBy(angle: number): void {
    const { camera, target, pivot } = this;
    const { turn } = this.fingers;
    axis.copy(up).multiplyScalar(turn.x).addScaledVector(right, turn.y).normalize();
    rotation.setFromAxisAngle(axis, -angle);
    camera.up.copy(up).applyQuaternion(rotation);
    camera.position.sub(pivot).applyQuaternion(rotation).add(pivot);
    target.sub(pivot).applyQuaternion(rotation).add(pivot);
  }
}
