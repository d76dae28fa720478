import { type OrthographicCamera, type Scene, Vector2, type Vector3, type WebGLRenderer } from 'three';
import { eventBus } from '../../common/eventBus.ts';
import type { CameraControl } from './camera/CameraControl.ts';
import { withFittedDepth } from './camera/fittedDepth.ts';
import { countTriangles } from './countTriangles.ts';
import { PlainPicture } from './effects/PlainPicture.ts';
import { hasFaces } from './effects/renderModes.ts';
import { SelectionOutline } from './effects/SelectionOutline.ts';
import { RenderMode } from './enums.ts';
import { LabelLayer } from './LabelLayer.ts';
import { LightPicture } from './LightPicture.ts';
import { MovementPace } from './MovementPace.ts';
import { halfPicture, leastStrength } from './materials/EdgeMaterial.ts';
import { rimStrength } from './materials/MetalMaterial.ts';
import { sinking } from './materials/SilhouetteMaterial.ts';
import { JoinedSelection } from './merging/JoinedSelection.ts';
import { MergedBodies } from './merging/MergedBodies.ts';
import { modelLook } from './modelLook.ts';
import type { SceneGroups } from './sceneGroups.ts';

/** In triangles. The first picture of such a model is there clearly sooner if smooth edges wait. */
const large = 100_000;

const drawnSize = new Vector2();

/** Draws a frame of the 3D view: the model, what is selected in it, and the labels over it. */
export class FramePainter {
  readonly selectionOutline: SelectionOutline;
  labels?: LabelLayer | undefined;
  private readonly scene: Scene;
  private readonly control: CameraControl;
  private readonly groups: SceneGroups;
  private readonly mergedBodies: MergedBodies;
  private readonly joinedSelection: JoinedSelection;
  private readonly lightPicture: LightPicture;
  private readonly pace = new MovementPace();
  private readonly plainPicture = new PlainPicture();

  constructor(scene: Scene, control: CameraControl, groups: SceneGroups) {
    this.scene = scene;
    this.control = control;
    this.groups = groups;
    this.selectionOutline = new SelectionOutline(groups.selectGroup, control.camera);
    this.mergedBodies = new MergedBodies(groups.entityGroup);
    this.joinedSelection = new JoinedSelection(groups.selectGroup);
    this.lightPicture = new LightPicture(control.camera);
  }

  /** The next frames are drawn on this canvas. */
  begin({ domElement }: WebGLRenderer): void {
    this.mergedBodies.dispose();
    this.labels?.dispose();
    this.labels = new LabelLayer(domElement, this.groups.css2DGroup);
    if (countTriangles(this.groups.entityGroup) >= large) this.pace.begin();
  }

  /** Gives up the canvas, and all that was made on it. */
  leave(): void {
    this.mergedBodies.dispose();
    this.joinedSelection.dispose();
    this.lightPicture.dispose();
    this.plainPicture.dispose();
    this.selectionOutline.dispose();
    this.labels?.dispose();
    this.labels = undefined;
  }

  /** To be called when the model or the selection may look different. While only the camera moves nobody calls it. */
  lookAgain(): void {
    this.mergedBodies.lookAgain();
    this.joinedSelection.lookAgain();
  }

  /** At another zoom some things of the model have another size, such as datum planes. */
  followCamera(): void {
    this.mergedBodies.lookAgain();
  }

  /** To be called before the frame that shows the camera's new place. */
  move(): void {
    this.pace.move();
  }

  /** To be called at the beginning of every frame. Tells whether the picture has to be drawn anew, with smooth edges. */
  next(time: number): boolean {
    const isSmooth = this.pace.next(time);
    if (isSmooth) this.plainPicture.rest();
    return isSmooth;
  }

  readonly draw = (renderer: WebGLRenderer): void => {
    const { camera, target } = this.control;
    eventBus.emit('beforeFrame');
    const draw = () =>
      this.joinedSelection.draw(() => {
        this.drawFrom(camera, target, renderer);
        this.selectionOutline.draw(renderer, camera);
      });
    if (this.pace.isHasty) this.plainPicture.draw(renderer, draw);
    else draw();
    eventBus.emit('afterFrame');
    this.labels?.draw(camera);
  };

  /** Draws what the camera sees of the scene, without the labels over it. */
  drawFrom(camera: OrthographicCamera, target: Vector3, renderer: WebGLRenderer): void {
    halfPicture.value =
      (renderer.getRenderTarget()?.height ?? renderer.getDrawingBufferSize(drawnSize).y) / 2;
    const { renderMode } = modelLook.state;
    rimStrength.value = renderMode === RenderMode.Shaded ? 1 : 0;
    leastStrength.value = hasFaces(renderMode) ? 0 : 0.25;
    sinking.value = renderMode === RenderMode.Translucent ? 1 : 0;
    this.lightPicture.draw(renderer, camera);
    withFittedDepth(camera, target, () =>
      this.mergedBodies.draw(camera, () => renderer.render(this.scene, camera)),
    );
  }
}
