import { Mesh, MeshBasicMaterial, SphereGeometry, type Vector3 } from 'three';
import type { Handle } from '../../src/workspace/commands/addHandle.ts';
import { scene } from '../../src/workspace/scene/currentScene.ts';
import type { GestureEvent } from '../../src/workspace/scene/gestures/GestureTaker.ts';
import { pixelSize } from '../../src/workspace/scene/viewportLayout.ts';

/** A ball that is dragged up and down and says how far, in millimetres. */
export class BallHandle implements Handle {
  readonly obj3d = new Mesh(
    new SphereGeometry(1),
    new MeshBasicMaterial({ color: '#e8890c', depthTest: false }),
  );
  private readonly onDrag: (up: number) => void;
  private from = 0;

  constructor(at: Vector3, onDrag: (up: number) => void) {
    this.obj3d.position.copy(at);
    this.onDrag = onDrag;
  }

  press(event: GestureEvent): boolean {
    this.from = event.locationY;
    return (scene?.calcIntersections([this.obj3d], event).length ?? 0) > 0;
  }

  move({ locationY }: GestureEvent): void {
    const up = Math.round((this.from - locationY) * this.pixel);
    this.from -= up / this.pixel;
    if (up !== 0) this.onDrag(up);
  }

  update(): void {
    // Wide enough for a finger.
    this.obj3d.scale.setScalar(22 * this.pixel);
    this.obj3d.updateMatrixWorld();
  }

  dispose(): void {
    this.obj3d.material.dispose();
  }

  /** What a pixel of the screen measures in the model. */
  private get pixel(): number {
    return scene ? pixelSize(scene.camera) : 1;
  }
}
