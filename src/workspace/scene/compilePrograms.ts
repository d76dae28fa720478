// Compiles programs for the graphics processor ahead of the frame that needs them. Each takes some milliseconds.
import {
  BufferAttribute,
  BufferGeometry,
  FrontSide,
  InstancedMesh,
  LineSegments,
  Mesh,
  type Object3D,
  OrthographicCamera,
  PlaneGeometry,
  Points,
  Scene,
  Vector3,
  type WebGLRenderer,
} from 'three';
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { PlainPicture } from './effects/PlainPicture.ts';
import { RenderMode } from './enums.ts';
import { LightingRig } from './LightingRig.ts';
import { LightPicture } from './LightPicture.ts';
import { materialStore } from './materials/materialStore.ts';
import { InstancedLineSegments } from './merging/InstancedLineSegments.ts';

// A program also depends on what the geometry has. A line of a single point would draw nothing.
const faces = new PlaneGeometry();
const points = new BufferGeometry()
  .setFromPoints([new Vector3(), new Vector3()])
  .setAttribute('room', new BufferAttribute(new Float32Array(2), 1));

/**
 * What every document shows in its first frame: closed and open bodies, edges, axes and the origin. It is drawn once where
 * nobody sees it, because a program is only finished when it first draws something.
 */
export function compileForModel(renderer: WebGLRenderer, isAssembly: boolean): void {
  const open = materialStore.getMaterialByRenderMode(RenderMode.Shaded, 'normal');
  const closed = open.clone();
  closed.side = FrontSide;
  const edges = materialStore.getMaterial('EdgeMaterials', 'outwork');
  const placed = [
    new InstancedMesh(faces, open, 1),
    new InstancedMesh(faces, closed, 1),
    new InstancedLineSegments(points, edges, 1),
  ];
  const model = compile(renderer, [
    ...(isAssembly ? placed : []),
    new Mesh(faces, open),
    new Mesh(faces, closed),
    new LineSegments(points, edges),
    new LineSegments(points, materialStore.getMaterial('DatumLineMaterials', 'x')),
    new Points(points, materialStore.getMaterial('OriginPointMaterials', 'normal')),
  ]);
  const [light, picture] = [new LightPicture(camera), new PlainPicture()];
  picture.draw(renderer, () => {
    light.draw(renderer, camera);
    renderer.render(model, camera);
  });
  for (const used of [light, picture]) used.rest();
  for (const used of [...placed, faces, points]) used.dispose();
}

/** What shows a face, an edge or a body as selected. */
export function compileForSelection(renderer: WebGLRenderer): void {
  compile(renderer, [
    new Mesh(faces, materialStore.getMaterial('Edge2Materials', 'faceSelected')),
    new LineSegments2(undefined, materialStore.getMaterial('Edge2Materials', 'selected')),
    new LineSegments(points, materialStore.getMaterial('EdgeMaterials', 'selected')),
  ]);
}

const camera = new OrthographicCamera();

/** With other lights than the scene's, the programs would be others too. */
function compile(renderer: WebGLRenderer, objects: readonly Object3D[]): Scene {
  const stage = new Scene().add(...objects) as Scene;
  new LightingRig(stage, camera).setupLighting();
  renderer.compile(stage, camera);
  for (const object of objects) object.frustumCulled = false;
  return stage;
}
