import {
  Box3,
  type Camera,
  Color,
  ColorManagement,
  DirectionalLight,
  EdgesGeometry,
  LinearSRGBColorSpace,
  LineBasicMaterial,
  LineSegments,
  Mesh,
  OrthographicCamera,
  PMREMGenerator,
  Scene,
  SRGBColorSpace,
  Vector3,
  WebGLRenderer,
} from 'three';
import { RoomEnvironment } from 'three/addons/environments/RoomEnvironment.js';
import { ground, height, width } from '../../service/cad/thumbnail/size.ts';
import { LightPicture } from '../../src/workspace/scene/LightPicture.ts';
import * as documents from './documents.ts';
import { type Piece, parts } from './parts.ts';

const renderer = new WebGLRenderer({ antialias: true, preserveDrawingBuffer: true });
renderer.setSize(width, height);
const environment = new PMREMGenerator(renderer).fromScene(new RoomEnvironment(), 0.04).texture;

type Studio = {
  /** The workspace hands its colours to the screen as they are, without converting them. */
  readonly colors: typeof SRGBColorSpace | typeof LinearSRGBColorSpace;
  /** From the middle of the model to the camera. */
  readonly view: Vector3;
  readonly up: Vector3;
  light(scene: Scene, camera: Camera): void;
};

const photographer: Studio = {
  colors: SRGBColorSpace,
  view: new Vector3(-340, -560, 430),
  up: new Vector3(0, 0, 1),
  light(scene) {
    const sun = new DirectionalLight(0xffffff, 1);
    sun.position.set(-2, -3, 5);
    scene.add(sun);
    scene.environment = environment;
  },
};

/** The light and the view in which a document opens. */
const workspace: Studio = {
  colors: LinearSRGBColorSpace,
  view: new Vector3(125, 152, 207).multiplyScalar(3),
  up: new Vector3(0, 1, 0),
  light: (_, camera) => new LightPicture(camera).draw(renderer, camera),
};

/** Draws all pictures. Each comes with its name and as the data address of a JPEG. */
export async function drawAll(): Promise<[name: string, address: string][]> {
  const machines = Object.entries(parts).map(([name, make]) => [name, photograph(make, photographer)]);
  const models = Object.entries(documents.models).map(([name, make]) => [name, photograph(make, workspace)]);
  const pages = Object.entries(documents.pages).map(async ([name, address]) => [
    name,
    jpegOf(await documents.drawFirstPage(address, width, height)),
  ]);
  return (await Promise.all([...machines, ...models, ...pages])) as [string, string][];
}

const jpegOf = (canvas: HTMLCanvasElement) => canvas.toDataURL('image/jpeg', 0.84);

function photograph(make: () => Piece[], { colors, view, up, light }: Studio): string {
  ColorManagement.enabled = colors === SRGBColorSpace;
  renderer.outputColorSpace = colors;
  const scene = new Scene();
  scene.background = new Color(ground);
  scene.add(...make().flatMap(drawn));
  const camera = fittingCamera(new Box3().setFromObject(scene), view, up);
  light(scene, camera);
  renderer.render(scene, camera);
  return jpegOf(renderer.domElement);
}

function drawn({ geometry, material }: Piece) {
  const edges = new LineSegments(new EdgesGeometry(geometry, 28), new LineBasicMaterial({ color: 0x26303c }));
  return [new Mesh(geometry, material), edges];
}

function fittingCamera(box: Box3, view: Vector3, up: Vector3): OrthographicCamera {
  const camera = new OrthographicCamera();
  const middle = box.getCenter(new Vector3());
  camera.up.copy(up);
  camera.position.copy(middle).add(view);
  camera.lookAt(middle);
  camera.updateMatrixWorld();
  const seen = box.clone().applyMatrix4(camera.matrixWorldInverse).getSize(new Vector3());
  const half = Math.max(seen.y, (seen.x * height) / width) * 0.56;
  Object.assign(camera, {
    top: half,
    bottom: -half,
    right: (half * width) / height,
    left: (-half * width) / height,
  });
  Object.assign(camera, { near: 1, far: 2000 });
  camera.updateProjectionMatrix();
  return camera;
}
