// The page on which benches turn a part, or draw in a sketch, and nothing else.
import { BufferGeometry, DoubleSide, Group, MeshBasicMaterial, Vector3 } from 'three';
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { DimensionElement } from '../../src/workspace/model/annotations/DimensionElement.ts';
import { ConstraintElement } from '../../src/workspace/model/elements/ConstraintElement.ts';
import { CurveElement } from '../../src/workspace/model/elements/CurveElement.ts';
import { ConstraintType, constraintSymbol } from '../../src/workspace/model/elements/constraintTypes.ts';
import { compileForModel } from '../../src/workspace/scene/compilePrograms.ts';
import { createRenderer } from '../../src/workspace/scene/createRenderer.ts';
import { GeomType } from '../../src/workspace/scene/enums.ts';
import { LineGeometry } from '../../src/workspace/scene/LineGeometry.ts';
import { materialStore } from '../../src/workspace/scene/materials/materialStore.ts';
import { isFaceMesh } from '../../src/workspace/scene/merging/faceMesh.ts';
import { sketchManager } from '../../src/workspace/scene/registry/sketchManager.ts';
import type { Triple } from '../../src/workspace/scene/types.ts';
import { part } from './partStage.ts';
import { stage, stopLoop } from './stage.ts';

const kinds = ['Horizontal', 'Radius', 'Diameter', 'ANGLE'];
const frames = 10;

function makeDimension(i: number): DimensionElement {
  const dimension = new DimensionElement();
  const [x, y, z] = [((i % 10) - 5) * 20, Math.floor(i / 10) * 15, 60];
  dimension.dimensionType = kinds[i % kinds.length] ?? '';
  dimension.params = {
    systemValue: dimension.dimensionType === 'ANGLE' ? 45 : 8 + i / 10,
    position: new Vector3(x + 8, y + 6, z),
    centerPnt: [x, y, z],
    geomPnts: [x, y, z, x + 8, y, z, x, y, z, x + 6, y + 6, z],
    refPlane: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, z],
  };
  dimension.buildObject3d();
  return dimension;
}

const dimensions = Array.from({ length: 100 }, (_, i) => makeDimension(i));

/** A wavy way to and fro. */
const way = Array.from({ length: 801 }, (_, i) => {
  const [row, column] = [Math.floor(i / 25), i % 25];
  return [(row % 2 ? 24 - column : column) * 10 - 120, row * 10 - 160 + (i % 2) * 4, 0] as const;
});

/** With a point at its start, its middle and its end. */
function makeCurve(id: number, way: readonly (readonly [number, number, number])[]): CurveElement {
  const curve = new CurveElement();
  const [startPoint, middlePoint, endPoint] = [way[0], way[0], way.at(-1)];
  curve.id = id;
  curve.work = true;
  Object.assign(curve.params, { type: GeomType.LINE, status: 1, startPoint, middlePoint, endPoint });
  curve.shapes = [new BufferGeometry().setFromPoints(way.map(place => new Vector3(...place)))];
  curve.buildObject3d();
  return curve;
}

const bonds = Object.values(ConstraintType).filter(type => constraintSymbol(type));

/** Half of the curves are bound, in many ways. */
function makeConstraint(id: number, position: Triple): ConstraintElement {
  const constraint = new ConstraintElement();
  constraint.id = id;
  constraint.subType = bonds[id % bonds.length] ?? null;
  Object.assign(constraint, { position, offsetVector: [0, 1, 0] });
  return constraint;
}

/** Waits until the frame is on the screen. */
function finish(): void {
  const gl = stage.renderer.getContext();
  gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
}

// Frames have the time that a bench gives them, because the machine's own would decide how they are drawn.
stopLoop();
let time = 0;
let interval = 10;

/** The camera stands still until edges are smooth again. */
function rest(): void {
  for (let i = 0; i < 10; i += 1) {
    time += 20;
    stage.scene.update(time);
  }
}

export const benchStage = {
  async open(address: string): Promise<void> {
    part.leave();
    await part.open(address);
    stage.scene.cameraTransition.arrive();
    rest();
  },

  /** Turns the part by some frames. */
  orbit(): void {
    const { scene } = stage;
    for (let i = 0; i < frames; i += 1) {
      scene.camera.position.applyAxisAngle(scene.camera.up, 0.01);
      time += interval;
      scene.update(time);
      finish();
    }
  },

  /** Whether frames seem to take long. */
  slowDown(isSlow: boolean): void {
    interval = isSlow ? 100 : 10;
    this.orbit();
    if (!isSlow) rest();
  },

  /** Makes the canvas on which the open part will be shown, as the app does while a model is on its way. */
  prepare(): void {
    const { renderer } = stage;
    stage.renderer = createRenderer();
    renderer.domElement.replaceWith(stage.renderer.domElement);
    renderer.dispose();
    renderer.forceContextLoss();
    compileForModel(stage.renderer, false);
    finish();
  },

  /** Draws the first picture there. */
  show(isSmooth: boolean): void {
    const { renderer, scene } = stage;
    scene.setRenderer(renderer);
    if (isSmooth) rest();
    scene.fitToLayout();
    finish();
  },

  /** How often the fitted picture is enlarged. */
  zoom(factor: number): void {
    const { camera, cameraTransition } = stage.scene;
    camera.zoom = factor * cameraTransition.calcScaleOfModel();
    camera.updateProjectionMatrix();
    stage.scene.render(true);
    finish();
  },

  dimension(count: number): void {
    for (const [i, { obj3d }] of dimensions.entries())
      if (obj3d && i < count) stage.scene.entityGroup.add(obj3d);
      else obj3d?.removeFromParent();
    stage.scene.updateMatrixWorld();
    stage.scene.render(true);
    finish();
  },

  light(isLit: boolean): void {
    stage.scene.entityGroup.traverse(object => {
      if (isFaceMesh(object))
        object.material = isLit ? object.material0 : unlit(object.material0.color.getHex());
    });
    stage.scene.render(true);
    finish();
  },

  /** The same way as one curve or as a curve for each step. */
  sketch(areCurves: boolean): void {
    sketchManager.dispose();
    const curves = areCurves ? way.slice(1).map((end, i) => [way[i] ?? end, end]) : [way];
    for (const [i, steps] of curves.entries()) {
      sketchManager.addElement(makeCurve(i + 1, steps));
      if (i % 2) sketchManager.addElement(makeConstraint(1000 + i, steps[0] ?? [0, 0, 0]));
    }
    sketchManager.buildConstraintObj3ds();
    stage.scene.updateMatrixWorld();
    stage.scene.render(true);
    finish();
  },

  calls: () => stage.renderer.info.render.calls,

  /** A finger draws a line. */
  draw(): void {
    const { tempGroup } = stage.scene;
    const line = new LineSegments2(undefined, materialStore.getMaterial('SketchCurveMaterials', 'preview'));
    tempGroup.add(new Group().add(line));
    for (let i = 0; i < frames; i += 1) {
      line.geometry.dispose();
      line.geometry = new LineGeometry().setPositions([0, 0, 0, 10 * i, 50, 0]);
      stage.scene.render(true);
      finish();
    }
    tempGroup.clear();
  },
};
export type BenchStage = typeof benchStage;
Object.assign(window, { benchStage });

const looks = new Map<number, MeshBasicMaterial>();
function unlit(color: number): MeshBasicMaterial {
  const look = looks.get(color) ?? new MeshBasicMaterial({ color, side: DoubleSide });
  looks.set(color, look);
  return look;
}
