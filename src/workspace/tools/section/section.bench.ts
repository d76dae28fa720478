import { BoxGeometry, EdgesGeometry, type Group, LineSegments, Matrix4, Mesh } from 'three';
import type { Figure } from '../../../../scripts/figure.ts';
import { emptyWorkspace } from '../../model/testPart.ts';
import { blindRenderer } from '../../scene/blindRenderer.ts';
import { clippingManager, makeSectionPlane } from '../../scene/effects/ClippingManager.ts';
import { RenderOrder } from '../../scene/enums.ts';
import { setDrawingRenderer } from '../../scene/frames.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { TestEntity } from '../../scene/registry/testModel.ts';

const BODIES = 1000;
const STEPS = 60;

globalThis.requestAnimationFrame = step => Number(setTimeout(step));

class Box extends TestEntity {
  override buildObj3d(): Group {
    const place = Number(this.id);
    const geometry = new BoxGeometry(8, 8, 8).translate(10 * (place % 40), 10 * Math.floor(place / 40), 0);
    const material0 = materialStore.getMaterialByRenderMode(0, 'normal');
    const faces = Object.assign(new Mesh(geometry, material0), { material0 });
    const look = materialStore.getMaterial('EdgeMaterials', 'outwork');
    const edges = new LineSegments(new EdgesGeometry(geometry), look);
    edges.renderOrder = RenderOrder.Line;
    return super.buildObj3d().add(faces, edges) as Group;
  }
}

function timeOf(step: (place: number) => void): number {
  const times = Array.from({ length: STEPS }, (_, place) => {
    const start = performance.now();
    step(place);
    return performance.now() - start;
  });
  return times.sort((a, b) => a - b)[STEPS / 2] ?? 0;
}

export default async function (): Promise<Figure[]> {
  const scene = emptyWorkspace();
  setDrawingRenderer(blindRenderer());
  inOneStep(() => {
    for (let id = 1; id <= BODIES; id++) entityManager.addEntity(new Box(id));
  });
  scene.updateMatrixWorld();

  const at = (x: number) => new Matrix4().setPosition(x, 0, 0);
  const plane = { ...makeSectionPlane(1, at(200)), hasMarker: true };
  clippingManager.change({ isShown: true, planes: [plane] });

  const orbit = () => {
    scene.camera.position.applyAxisAngle(scene.camera.up, 0.01);
    scene.cameraControl.dispatchEvent({ type: 'change', target: scene.cameraControl } as never);
  };
  const drag = (place: number) => {
    clippingManager.changePlane(1, { frame: at(200 + place) });
    scene.render(true);
  };
  for (const warm of [orbit, drag]) timeOf(warm);
  return [
    {
      name: 'dragging the section of 1,000 bodies by a step, in orbit frames',
      figure: timeOf(drag) / timeOf(orbit),
      limit: 2,
    },
  ];
}
