import { ArrowHelper, Group, type Line, type Material, MathUtils, type Mesh, Vector3 } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { scene } from '../../scene/currentScene.ts';
import { releaseGeometries } from '../../scene/registry/Element.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';

const arrows = [
  { direction: new Vector3(1, 0, 0), length: 50, color: 0xff0000 },
  { direction: new Vector3(0, 1, 0), length: 100, color: 0xff0000 },
  { direction: new Vector3(0, 0, 1), length: 100, color: 0x0000ff },
];

/** Shows where the edited sketch has its origin and how it lies, through the model and in one size on the screen. */
export class SketchAxes {
  private readonly axes = new Group();
  private readonly endFollowing: () => void;

  constructor() {
    for (const { direction, length, color } of arrows) {
      const arrow = new ArrowHelper(direction, new Vector3(), length, color, 10, 5);
      for (const part of [arrow.line, arrow.cone]) showThrough(part);
      this.axes.add(arrow);
    }
    this.axes.matrixAutoUpdate = false;
    this.place();
    this.fit();
    scene?.addHelper(this.axes);
    this.endFollowing = eventBus.on('cameraChangeUpdate', () => this.fit());
  }

  place(): void {
    this.axes.matrix.copy(sketchManager.matrix);
    this.axes.updateMatrixWorld(true);
  }

  dispose(): void {
    this.endFollowing();
    this.axes.removeFromParent();
    releaseGeometries(this.axes);
    this.axes.traverse(part => 'material' in part && (part.material as Material).dispose());
  }

  private fit(): void {
    const size = MathUtils.clamp(1 / (scene?.camera.zoom ?? 1), 0, 10);
    for (const arrow of this.axes.children) arrow.scale.setScalar(size);
    this.axes.updateMatrixWorld(true);
  }
}

function showThrough({ material }: Line | Mesh): void {
  Object.assign(material, { transparent: true, depthTest: false, depthWrite: false });
}
