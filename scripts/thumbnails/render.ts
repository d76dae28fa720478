import {
  Box3,
  Color,
  DirectionalLight,
  EdgesGeometry,
  LineBasicMaterial,
  LineSegments,
  Mesh,
  MeshStandardMaterial,
  OrthographicCamera,
  PMREMGenerator,
  Scene,
  Vector3,
  WebGLRenderer,
} from 'three';
import { RoomEnvironment } from 'three/addons/environments/RoomEnvironment.js';
import { documents } from './documents.ts';
import { type Piece, parts } from './parts.ts';

const models = { ...parts, ...documents };

const [width, height] = [360, 210];
const renderer = new WebGLRenderer({ antialias: true, preserveDrawingBuffer: true });
renderer.setPixelRatio(4 / 3);
renderer.setSize(width, height);
const environment = new PMREMGenerator(renderer).fromScene(new RoomEnvironment(), 0.04).texture;

export const names = Object.keys(models);

export function render(name: string): string {
  const scene = new Scene();
  scene.background = new Color(0xe9eef5);
  scene.environment = environment;
  const sun = new DirectionalLight(0xffffff, 1);
  sun.position.set(-2, -3, 5);
  scene.add(sun, ...(models[name]?.() ?? []).flatMap(drawn));
  renderer.render(scene, fittingCamera(new Box3().setFromObject(scene)));
  return renderer.domElement.toDataURL('image/jpeg', 0.84);
}

function drawn({ geometry, colour, opacity = 1 }: Piece) {
  const look = { color: colour, opacity, transparent: opacity < 1 };
  const material = new MeshStandardMaterial({ ...look, metalness: 0.35, roughness: 0.42 });
  const edges = new LineSegments(new EdgesGeometry(geometry, 28), new LineBasicMaterial({ color: 0x26303c }));
  return [new Mesh(geometry, material), edges];
}

function fittingCamera(box: Box3): OrthographicCamera {
  const camera = new OrthographicCamera();
  const middle = box.getCenter(new Vector3());
  camera.up.set(0, 0, 1);
  camera.position.copy(middle).add(new Vector3(-340, -560, 430));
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
