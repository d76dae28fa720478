import { LinearSRGBColorSpace, WebGLRenderer } from 'three';
import { sceneAccess } from './sceneAccess.ts';

/** Pixels in a unit of the page. Were they finer than this, model edges of one pixel would be too thin to see. */
export const sharpness = () => Math.min(window.devicePixelRatio, 2);

/** The renderer of a 3D view: give it to the scene with `setRenderer`, which also fits it to the view's size. */
export function createRenderer(canvas = document.createElement('canvas')): WebGLRenderer {
  // Each change of the size makes all buffers anew, so they are tiny until the size of the view is known.
  canvas.width = 1;
  canvas.height = 1;
  const renderer = new WebGLRenderer({ canvas, antialias: true, stencil: true });
  renderer.setDrawingBufferSize(1, 1, sharpness());
  renderer.setClearColor(0xf8f8f8);
  renderer.outputColorSpace = LinearSRGBColorSpace;
  // A phone takes the context away while the app is in the background. The renderer uploads everything anew but
  // forgets its background.
  canvas.addEventListener('webglcontextrestored', () => {
    renderer.setClearColor(0xf8f8f8);
    sceneAccess?.render();
  });
  return renderer;
}
