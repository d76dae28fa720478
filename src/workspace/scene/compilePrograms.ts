// Compiles programs for the graphics processor ahead of the frame that needs them. Each takes some milliseconds.
import {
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

// A program also depends on what the geometry has.
const faces = new PlaneGeometry();
const points = new BufferGeometry().setFromPoints([new Vector3()]);

/** What every document shows in its first frame: closed and open bodies, edges, axes and the origin. */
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
  compile(renderer, [
    ...(isAssembly ? placed : []),
    new Mesh(faces, open),
    new Mesh(faces, closed),
    new LineSegments(points, edges),
    new LineSegments(points, materialStore.getMaterial('DatumLineMaterials', 'x')),
    new Points(points, materialStore.getMaterial('OriginPointMaterials', 'normal')),
  ]);
  new LightPicture(camera).compile(renderer, camera);
  new PlainPicture().compile(renderer);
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
function compile(renderer: WebGLRenderer, objects: readonly Object3D[]): void {
  const stage = new Scene().add(...objects) as Scene;
  new LightingRig(stage, camera).setupLighting();
  renderer.compile(stage, camera);
}
