// A page with nothing but the workspace scene and a flange in it. Tests reach what it sets up as `stage`.
import {
  BufferGeometry,
  EdgesGeometry,
  ExtrudeGeometry,
  Group,
  InstancedMesh,
  LineSegments,
  Matrix4,
  Mesh,
  Path,
  Points,
  Shape,
  SphereGeometry,
  Vector3,
  type WebGLRenderer,
} from 'three';
import { Line2 } from 'three/addons/lines/Line2.js';
import { eventBus } from '../../src/common/eventBus.ts';
import { createRenderer } from '../../src/workspace/scene/createRenderer.ts';
import { setScene } from '../../src/workspace/scene/currentScene.ts';
import { RenderOrder } from '../../src/workspace/scene/enums.ts';
import { startFrameLoop } from '../../src/workspace/scene/frameLoop.ts';
import { claimGestures } from '../../src/workspace/scene/gestures/canvasGestures.ts';
import { LineGeometry } from '../../src/workspace/scene/LineGeometry.ts';
import { entityMaterialStore } from '../../src/workspace/scene/materials/entityMaterialStore.ts';
import { materialStore } from '../../src/workspace/scene/materials/materialStore.ts';
import { SceneBoundingBox } from '../../src/workspace/scene/registry/sceneBoundingBox.ts';
import { setLayout } from '../../src/workspace/scene/viewportLayout.ts';
import { WorkspaceScene } from '../../src/workspace/scene/WorkspaceScene.ts';

const circle = (x: number, y: number, radius: number) => new Path().absarc(x, y, radius, 0, 2 * Math.PI);

function ring(radius: number, holes: Path[], height: number, bottom: number, color: number): Mesh[] {
  const shape = new Shape().absarc(0, 0, radius, 0, 2 * Math.PI) as Shape;
  shape.holes = holes;
  const body = new ExtrudeGeometry(shape, { depth: height, bevelEnabled: false, curveSegments: 48 })
    .translate(0, 0, bottom)
    .rotateX(-Math.PI / 2);
  const edges = new LineSegments(
    new EdgesGeometry(body, 20),
    materialStore.getMaterial('EdgeMaterials', 'outwork'),
  );
  edges.renderOrder = RenderOrder.Line;
  const mesh = new Mesh(body, entityMaterialStore.tryGetMaterial(color, 1));
  mesh.add(edges);
  return [mesh];
}

function flange(): Group {
  const bolts = [0, 1, 2, 3, 4, 5].map(i =>
    circle(90 * Math.cos((i * Math.PI) / 3), 90 * Math.sin((i * Math.PI) / 3), 11),
  );
  return new Group().add(
    ...ring(120, [circle(0, 0, 40), ...bolts], 24, 0, 0xc4d0de),
    ...ring(62, [circle(0, 0, 40)], 70, 24, 0xc4d0de),
    ...ring(70, [circle(0, 0, 40)], 12, 94, 0xd9a441),
  );
}

/** What a sketch and a selection draw over the model. */
function marks(): Group {
  const group = new Group();
  const at = (x: number, y: number, z: number) => new BufferGeometry().setFromPoints([new Vector3(x, y, z)]);
  const wide = (points: number[], material: ConstructorParameters<typeof Line2>[1]) =>
    new Line2(new LineGeometry().setPositions(points) as never, material).computeLineDistances();
  group.add(
    wide([-120, 24, 0, 120, 24, 0], materialStore.getMaterial('Edge2Materials', 'selected')),
    wide([0, 24, -120, 0, 24, 120], materialStore.getMaterial('ReferenceMaterials', 'normal')),
    new Points(at(-90, 24, 60), materialStore.getMaterial('ConstraintMaterials', 'TangentNormal2')),
    new Points(at(-90, 24, 60), materialStore.getMaterial('ConstraintMaterials', 'TangentNormal1')),
    new Points(at(90, 24, 60), materialStore.getMaterial('VertexMaterials', 'highlightSnowFlake')),
    new Points(at(0, 24, 100), materialStore.getMaterial('OriginPointMaterials', 'selected')),
  );
  return group;
}

const ball = () => new Mesh(new SphereGeometry(100, 64, 48), entityMaterialStore.tryGetMaterial(0x15325c, 1));

/** The same as an assembly places it. */
function placedBall(place: Matrix4): Mesh {
  const { geometry, material } = ball();
  const placed = new InstancedMesh(geometry, material, 1);
  placed.setMatrixAt(0, place);
  return placed;
}

const view = document.createElement('div');
document.body.style.margin = '0';
view.style.cssText = 'position:relative;width:100vw;height:100vh';
document.body.append(view);
const layOut = () => setLayout({ width: innerWidth, height: innerHeight });
addEventListener('resize', layOut);

export const stage = {
  scene: new WorkspaceScene(),
  renderer: undefined as unknown as WebGLRenderer,
  flange,
  marks,
  ball,
  placedBall: (...scale: [number, number, number]) => placedBall(new Matrix4().makeScale(...scale)),
  claimGestures,
  metal: (color: number) => entityMaterialStore.tryGetMaterial(color, 1),
  frames: 0,

  /** Brings a scene with a canvas of its own, as each document does. The model is there before the canvas. */
  open(load = () => {}): WebGLRenderer {
    const canvas = document.createElement('canvas');
    canvas.style.cssText = 'display:block;width:100%;height:100%';
    view.replaceChildren(canvas);
    this.scene = new WorkspaceScene();
    setScene(this.scene);
    load();
    this.renderer = createRenderer(canvas);
    layOut();
    this.scene.setRenderer(this.renderer);
    return this.renderer;
  },

  /** Shows only this model, fitted into the view without an animation. */
  show(model: Group | Mesh): void {
    const { scene } = this;
    scene.entityGroup.clear();
    scene.entityGroup.add(model);
    scene.updateMatrixWorld();
    const box = SceneBoundingBox.calcSceneBoundingBox();
    scene.cameraControl.updateBoxCenter(box);
    scene.camera.zoom = scene.cameraTransition.calcScaleOfModel();
    scene.camera.updateProjectionMatrix();
    scene.render();
  },
};
export type Stage = typeof stage;
eventBus.on('beforeFrame', () => {
  stage.frames += 1;
});
stage.open();
export const stopLoop = startFrameLoop();
Object.assign(window, { stage });
