import {
  DoubleSide,
  Group,
  type Material,
  Mesh,
  type MeshPhongMaterial,
  type Object3D,
  OrthographicCamera,
  Quaternion,
  Raycaster,
  Scene,
  Vector2,
  Vector3,
  type WebGLRenderer,
} from 'three';
import { MTLLoader } from 'three/addons/loaders/MTLLoader.js';
import { OBJLoader } from 'three/addons/loaders/OBJLoader.js';
import { picture } from '../../../common/picture.ts';
import type { CameraControl } from '../camera/CameraControl.ts';
import type { CameraTransition } from '../camera/CameraTransition.ts';
import { Colors, setColor } from '../colors.ts';
import { LightingRig } from '../LightingRig.ts';
import { SceneBoundingBox } from '../registry/sceneBoundingBox.ts';
import type { Triple, ViewTouchEvent } from '../types.ts';
import { type ArrowName, arrowTurns, createArrows, isArrow, SCREEN_SIZE } from './arrows.ts';
import { createAxisTripod } from './axisTripod.ts';
import { directions, lookFrom } from './directions.ts';

/** The cube view's size in pixels. */
const viewSize = 90;
const CAMERA_NEAR = -1000;
const CAMERA_FAR = 1000;

interface CubeView {
  scene: Scene;
  camera: OrthographicCamera;
  /** Turns against the main camera. */
  turning: Group;
  cube: Group;
  arrows: Group;
}

/**
 * Shows the model's orientation in a corner of the 3D view, and turns the camera to the standard views. No screen mounts it so
 * far (`ViewCubeView.tsx`).
 */
export class ViewCube {
  private readonly mainCamera: OrthographicCamera;
  private readonly control: CameraControl;
  private readonly transition: CameraTransition;
  private renderer: WebGLRenderer | null = null;
  private view?: CubeView;

  constructor(mainCamera: OrthographicCamera, control: CameraControl, transition: CameraTransition) {
    this.mainCamera = mainCamera;
    this.control = control;
    this.transition = transition;
  }

  /** Everything but the cube itself is there at once; the promise ends when its model has arrived. */
  async setupView(
    model = picture('viewCube/viewCube.obj'),
    materials = picture('viewCube/viewCube.mtl'),
  ): Promise<void> {
    this.view = createView(this.lookDistance);
    const { cube } = this.view;
    for (const mesh of await loadCube(model, materials)) cube.add(mesh);
    this.render();
  }

  setRenderer(renderer: WebGLRenderer): void {
    this.renderer = renderer;
  }

  render(): void {
    if (!this.view) return;
    this.view.turning.quaternion.copy(this.mainCamera.quaternion).invert();
    this.renderer?.render(this.view.scene, this.view.camera);
  }

  /** An arrow turns the view at once; a piece of the cube moves the camera to its side. */
  onTouchDown({ touches }: ViewTouchEvent): void {
    const [touch] = touches;
    if (!touch || !this.view) return;
    const { scene, camera, cube, arrows } = this.view;
    const pointer = new Vector2((touch.locationX / viewSize) * 2 - 1, 1 - (touch.locationY / viewSize) * 2);
    const raycaster = new Raycaster();
    scene.updateMatrixWorld();
    raycaster.setFromCamera(pointer, camera);
    const [hit] = [
      ...raycaster.intersectObjects(arrows.children, false),
      ...raycaster.intersectObjects(cube.children, false),
    ];
    if (!hit) return;
    if (isArrow(hit.object.name)) {
      this.turn(hit.object.name, SceneBoundingBox.calcSceneBoundingBox().getCenter(new Vector3()));
    } else {
      const direction = directionOf(hit.object);
      if (direction) this.lookAtScene(direction);
    }
    this.mainCamera.updateProjectionMatrix();
    this.render();
  }

  /** Looks at the scene's middle from the given side. */
  setViewDirection(direction: Triple): void {
    this.control.updateBoxCenter(SceneBoundingBox.calcSceneBoundingBox());
    this.lookAtScene(direction);
  }

  /** Turns like a tap on that arrow, but about the origin. */
  rotate(arrow: ArrowName): void {
    this.turn(arrow, new Vector3());
    this.mainCamera.updateProjectionMatrix();
    this.render();
  }

  dispose(): void {
    this.view?.scene.traverse(object => {
      if (!('geometry' in object && 'material' in object)) return;
      (object as Mesh).geometry.dispose();
      const material = object.material as Material & { map?: { dispose(): void } | null };
      material.map?.dispose();
      material.dispose();
    });
    this.view = undefined;
    this.renderer = null;
  }

  private get lookDistance(): number {
    const { position, target } = this.transition.view;
    return position.distanceTo(target);
  }

  private lookAtScene(direction: Triple): void {
    const { back, up } = lookFrom(direction);
    const target = SceneBoundingBox.calcSceneBoundingBox().getCenter(new Vector3());
    const position = back.multiplyScalar(this.lookDistance).add(target);
    this.transition.cameraAnimation(target, position, up);
  }

  private turn(arrow: ArrowName, center: Vector3): void {
    const { target, position, up } = this.transition.view;
    const back = position.clone().sub(target);
    up.normalize();
    const right = up.clone().cross(back).normalize();
    const { axis, angle } = arrowTurns[arrow];
    const axes = { right, up, back: back.clone().normalize() };
    const rotation = new Quaternion().setFromAxisAngle(axes[axis], angle);
    position.sub(center).applyQuaternion(rotation).add(center);
    target.copy(position).sub(back.applyQuaternion(rotation));
    this.transition.jump(target, position, up.applyQuaternion(rotation));
    this.mainCamera.lookAt(target);
  }
}

function createView(distance: number): CubeView {
  const half = SCREEN_SIZE / 2;
  const near = Math.min(CAMERA_NEAR, -distance);
  const far = Math.max(CAMERA_FAR, distance);
  const camera = new OrthographicCamera(-half, half, half, -half, near, far);
  camera.position.z = distance;
  camera.updateMatrixWorld();
  const scene = new Scene();
  const turning = new Group();
  const cube = new Group();
  const { arrows, lines } = createArrows();
  turning.add(cube, createAxisTripod());
  scene.add(turning, lines.add(arrows));
  new LightingRig(scene, camera).setupLighting();
  return { scene, camera, turning, cube, arrows };
}

async function loadCube(model: string, library: string): Promise<Mesh[]> {
  const materials = await new MTLLoader().loadAsync(library);
  materials.preload();
  const { FACE, TEXT, EDGE, CORNER } = Colors.VIEW_CUBE;
  for (const [name, color] of Object.entries({ face: FACE, text: TEXT, edge: EDGE, corner: CORNER })) {
    const material = materials.materials[name] as MeshPhongMaterial | undefined;
    setColor(material, color);
    if (material) material.side = DoubleSide;
  }
  const loaded = await new OBJLoader().setMaterials(materials).loadAsync(model);
  return loaded.children
    .filter(child => child instanceof Mesh)
    .map(child => {
      const mesh = child.clone();
      mesh.scale.setScalar(1.7);
      return mesh;
    });
}

/** A piece without a place in the table looks along its own surface. */
function directionOf(object: Object3D): Triple | undefined {
  const known = directions[object.name];
  if (known || !(object instanceof Mesh)) return known;
  const normal = object.geometry.getAttribute('normal');
  return normal && [normal.getX(0), normal.getY(0), normal.getZ(0)];
}
