import {
  type Object3D,
  OrthographicCamera,
  type Plane,
  Scene,
  Vector2,
  Vector3,
  type WebGLRenderer,
} from 'three';
import { eventBus } from '../../common/eventBus.ts';
import { CameraFollowers } from './CameraFollowers.ts';
import { CameraControl } from './camera/CameraControl.ts';
import { CameraTransition } from './camera/CameraTransition.ts';
import { keepInSight } from './camera/keepInSight.ts';
import { tweens } from './camera/tweens.ts';
import { sharpness } from './createRenderer.ts';
import { type RenderMode, ViewState } from './enums.ts';
import { FramePainter } from './FramePainter.ts';
import { drawingRenderer, drawLater, drawNow, setDrawingRenderer } from './frames.ts';
import { canvasGestures } from './gestures/canvasGestures.ts';
import { LightingRig } from './LightingRig.ts';
import { modelLook } from './modelLook.ts';
import { modelServices } from './modelServices.ts';
import { DragSelectHelper } from './picking/DragSelectHelper.ts';
import { PickHelper } from './picking/PickHelper.ts';
import { resolvePickingEntity } from './picking/PickResolver.ts';
import { calcIntersections, calcIntersectionsWithPlane } from './picking/rayPicking.ts';
import { VisibleHelper } from './picking/VisibleHelper.ts';
import type { PointerLike } from './pointer.ts';
import { elementManager } from './registry/elementManager.ts';
import { viewEffectManager } from './registry/viewEffectManager.ts';
import { createSceneGroups, type SceneGroups } from './sceneGroups.ts';
import type { RayHit, ViewTouch, ViewTouchEvent } from './types.ts';
import { ViewCube } from './viewCube/ViewCube.ts';
import { getLayout } from './viewportLayout.ts';

/** Half the height of the picture at zoom 1, in world units. */
const halfHeight = 500;

/** Wires the 3D view together. Whoever changes the picture asks it to `render`; it draws nothing by itself. */
export class WorkspaceScene {
  readonly scene = new Scene();
  readonly camera = createCamera();
  readonly cameraControl = new CameraControl(this.camera);
  readonly cameraTransition = new CameraTransition(this.camera, this.cameraControl);
  readonly viewCube = new ViewCube(this.camera, this.cameraControl, this.cameraTransition);
  /** Selects by a drawn box. A sketch switches it on. */
  readonly dragSelectHelper = new DragSelectHelper(this.camera);
  readonly visibleHelper = new VisibleHelper();
  /** Picks points while a tool activates it. */
  readonly selectHelper = new PickHelper();
  disposed = false;

  private readonly groups: SceneGroups = createSceneGroups();
  private readonly followers = new CameraFollowers(this.camera, this.groups);
  readonly painter = new FramePainter(this.scene, this.cameraControl, this.groups);

  constructor() {
    // World matrices change only through `updateMatrixWorld`: a large model would pay for them in every frame.
    this.scene.matrixWorldAutoUpdate = false;
    this.scene.add(...Object.values(this.groups));
    // Otherwise whatever stands in them would have its place worked out anew each time.
    for (const still of [this.scene, ...Object.values(this.groups)]) still.matrixAutoUpdate = false;
    new LightingRig(this.scene, this.camera).setupLighting();
    this.dragSelectHelper.enabled = false;
    this.listenToControl();
    // A document that is opened in place of another takes over the view.
    if (this.renderer) this.setRenderer(this.renderer);
    else this.resize();
  }

  get renderer(): WebGLRenderer | undefined {
    return drawingRenderer();
  }
  get renderMode(): RenderMode {
    return modelLook.state.renderMode;
  }
  get entityGroup() {
    return this.groups.entityGroup;
  }
  get selectGroup() {
    return this.groups.selectGroup;
  }
  get clipHelpGroup() {
    return this.groups.clipHelpGroup;
  }
  get stencilGroup() {
    return this.groups.stencilGroup;
  }
  get helperGroup() {
    return this.groups.helperGroup;
  }
  get handleGroup() {
    return this.groups.handleGroup;
  }
  get tempGroup() {
    return this.groups.tempGroup;
  }
  get highlightGroup() {
    return this.groups.highlightGroup;
  }
  get css2DGroup() {
    return this.groups.css2DGroup;
  }
  /** Undefined until the scene has a canvas to lay labels over. Not called yet. */
  get css2DRenderer() {
    return this.painter.labels?.renderer;
  }

  /** Draws the scene on a canvas, whose touches move the camera from now on. */
  setRenderer(renderer: WebGLRenderer): void {
    setDrawingRenderer(renderer);
    canvasGestures.connect(renderer.domElement);
    this.cameraControl.listen();
    this.dragSelectHelper.activate();
    this.painter.begin(renderer);
    this.resize();
    this.render();
  }

  /** Gives up the canvas, because another scene takes it over. */
  leaveView(): void {
    this.cameraControl.dispose();
    this.dragSelectHelper.deactivate();
    this.selectHelper.deactivate();
    this.painter.leave();
  }

  /** Fits the picture to the 3D view. */
  fitToLayout(): void {
    keepInSight(this.groups.selectGroup, this.cameraControl, () => this.resize());
    this.followCamera();
    // Resizing a canvas empties it.
    drawNow(this.painter.draw);
  }

  /**
   * Fits the camera to the view's shape, so that circles stay round and a model that filled the view still does after
   * the phone was turned.
   */
  private resize(): void {
    const { width = 0, height = 0 } = getLayout() ?? {};
    if (width <= 0 || height <= 0) return;
    this.cameraTransition.reshape((halfHeight * width) / height);
    this.painter.labels?.setSize(width, height);
    const { renderer } = this;
    const { x, y } = renderer?.getSize(new Vector2()) ?? {};
    // The zoom of a browser changes all three.
    if (x !== width || y !== height || renderer?.getPixelRatio() !== sharpness())
      renderer?.setDrawingBufferSize(width, height, sharpness());
  }

  addHelper(object: Object3D): void {
    this.groups.helperGroup.add(object);
  }
  addHighlight(object: unknown): void {
    if (isObject3D(object)) this.groups.highlightGroup.add(object);
  }
  removeHighlight(object: Object3D): void {
    this.groups.highlightGroup.remove(object);
  }
  addSelect(object: unknown): void {
    if (isObject3D(object)) this.groups.selectGroup.add(object);
  }
  removeSelect(object: Object3D): void {
    this.groups.selectGroup.remove(object);
  }
  /** Not called yet. */
  addCmdSelect(object: unknown): void {
    if (isObject3D(object)) this.groups.cmdSelectGroup.add(object);
  }
  /** Not called yet. */
  removeCmdSelect(object: Object3D): void {
    this.groups.cmdSelectGroup.remove(object);
  }
  /** Tells whether anything was highlighted. */
  clearHighlights(): boolean {
    return empty(this.groups.highlightGroup);
  }
  clearSelects(): boolean {
    return empty(this.groups.selectGroup);
  }

  /** What lies under a touch, nearest first. */
  calcIntersections(
    objects: readonly (Object3D | null | undefined)[],
    event: ViewTouchEvent,
    around?: number,
  ): RayHit[] {
    return calcIntersections(this.camera, objects, event, around);
  }
  calcIntersectionsWithPlane(plane: Plane, event: PointerLike): Vector3 | null {
    return this.renderer
      ? calcIntersectionsWithPlane(this.camera, this.renderer.domElement, plane, event)
      : null;
  }

  setDragSelectHelperEnable(enabled: boolean): void {
    this.dragSelectHelper.enabled = enabled;
  }

  /** Only notes the mode: the caller applies it to the objects. */
  setRenderMode(mode: RenderMode): void {
    modelLook.setRenderMode(mode);
  }

  /** Not called yet. */
  resetToNormal(objects: readonly Object3D[]): void {
    for (const { elementRef } of objects) elementRef?.setViewState(ViewState.Normal);
  }

  /** A world point in pixels of the screen, counted like touches; z keeps its depth. */
  worldToScreen(point: Vector3): Vector3;
  worldToScreen(point: Vector3 | null | undefined): Vector3 | undefined;
  worldToScreen(point: Vector3 | null | undefined): Vector3 | undefined {
    if (!point) return undefined;
    const { width, height, left = 0, top = 0 } = getLayout() ?? { width: 0, height: 0 };
    const { x, y, z } = point.clone().project(this.camera);
    return new Vector3(((x + 1) * width) / 2 + left, ((1 - y) * height) / 2 + top, z);
  }

  /** The touch that hits a world point. */
  touchAt(point: Vector3): ViewTouch {
    const { left = 0, top = 0 } = getLayout() ?? {};
    const { x, y } = this.worldToScreen(point);
    return { locationX: x - left, locationY: y - top };
  }

  updateMatrixWorld(): void {
    this.scene.updateMatrixWorld();
  }

  /** All calls of one turn give one frame after it. */
  render(atOnce = false): void {
    this.painter.lookAgain();
    if (atOnce) {
      drawNow(this.painter.draw);
      this.painter.lookAgain();
    }
    drawLater(this.painter.draw);
  }

  /** Moves the camera on. To be called in every frame, with its time. */
  update(time: number): void {
    if (this.painter.next(time)) drawLater(this.painter.draw);
    this.cameraControl.update();
  }

  dispose(): void {
    if (this.disposed) return;
    this.leaveView();
    canvasGestures.disconnect();
    this.viewCube.dispose();
    tweens.removeAll();
    this.scene.clear();
    this.renderer?.dispose();
    // The next document brings a canvas of its own, and a phone allows only a few contexts.
    this.renderer?.forceContextLoss();
    setDrawingRenderer(undefined);
    this.disposed = true;
  }

  private followCamera(): void {
    if (this.followers.update()) this.painter.followCamera();
  }

  private pointUnder(locationX: number, locationY: number): Vector3 | null {
    const objects = [...elementManager.elementObj3dList, ...modelServices.assemblyManager.instanceObj3dList];
    const hits = this.calcIntersections(objects, { locationX, locationY, touches: [] });
    return resolvePickingEntity(hits)?.point ?? null;
  }

  private listenToControl(): void {
    const control = this.cameraControl;
    control.findPoint = (x, y) => this.pointUnder(x, y);
    control.addEventListener('change', () => {
      this.followCamera();
      this.painter.move();
      drawNow(this.painter.draw);
      this.viewCube.render();
    });
    control.addEventListener('change', notice => eventBus.emit('cameraChange', notice));
    control.addEventListener('rotate', () => viewEffectManager.clearHighlights());
  }
}

/** Looks at the origin with +Y upright. */
function createCamera(): OrthographicCamera {
  const camera = new OrthographicCamera(-300, 300, halfHeight, -halfHeight, -100_000, 100_000);
  camera.position.set(125, 152, 207);
  camera.up
    .copy(camera.position)
    .cross(new Vector3(0, 1, 0))
    .cross(camera.position)
    .normalize();
  return camera;
}

const isObject3D = (object: unknown): object is Object3D =>
  typeof object === 'object' && object !== null && 'isObject3D' in object;

function empty(group: Object3D): boolean {
  const held = group.children.length > 0;
  group.clear();
  return held;
}
