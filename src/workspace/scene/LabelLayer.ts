import type { Camera, Group, Scene } from 'three';
import { CSS2DRenderer } from 'three/addons/renderers/CSS2DRenderer.js';

/** Labels of the page's own text, laid over the canvas at their 3D points. */
export class LabelLayer {
  readonly renderer = new CSS2DRenderer();
  private readonly labels: Group;

  constructor(canvas: HTMLCanvasElement, labels: Group) {
    this.labels = labels;
    Object.assign(this.renderer.domElement.style, {
      position: 'absolute',
      inset: '0',
      // Keeps the order of the labels from mixing with what lies over the view.
      isolation: 'isolate',
      pointerEvents: 'none',
    });
    canvas.parentElement?.append(this.renderer.domElement);
  }

  setSize(width: number, height: number): void {
    this.renderer.setSize(width, height);
  }

  /** Labels stand in one group: looking for them in the whole model would cost more than drawing it. */
  draw(camera: Camera): void {
    if (this.labels.children.length > 0) this.renderer.render(this.labels as unknown as Scene, camera);
  }

  dispose(): void {
    this.renderer.domElement.remove();
  }
}
