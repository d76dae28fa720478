import { LinearSRGBColorSpace, WebGLRenderer } from 'three';
import { sceneAccess } from './sceneAccess.ts';

/** The renderer of a 3D view: give it to the scene with `setRenderer`, which also fits it to the view's size. */
export function createRenderer(canvas = document.createElement('canvas')): WebGLRenderer {
  // Each change of the size makes all buffers anew, so they are tiny until the size of the view is known.
  canvas.width = 1;
  canvas.height = 1;
  const renderer = new WebGLRenderer({ canvas, antialias: true, stencil: true });
  // Finer than this, model edges of one pixel grow too thin to see.
  renderer.setDrawingBufferSize(1, 1, Math.min(window.devicePixelRatio, 2));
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
