import { LinearSRGBColorSpace, WebGLRenderer } from 'three';
import { scene } from './sceneAccess.ts';

/** The renderer of a 3D view: give it to the scene with `setRenderer`, which also fits it to the view's size. */
export function createRenderer(canvas: HTMLCanvasElement): WebGLRenderer {
  // Finer than this, model edges of one pixel grow too thin to see.
  const ratio = Math.min(window.devicePixelRatio, 2);
  const { clientWidth, clientHeight } = canvas;
  // Once the canvas has a context, each change of its size makes all buffers anew.
  canvas.width = Math.floor(clientWidth * ratio);
  canvas.height = Math.floor(clientHeight * ratio);
  const renderer = new WebGLRenderer({ canvas, antialias: true, stencil: true });
  renderer.setDrawingBufferSize(clientWidth, clientHeight, ratio);
  renderer.setClearColor(0xf8f8f8);
  renderer.outputColorSpace = LinearSRGBColorSpace;
  // A phone takes the context away while the app is in the background. The renderer uploads everything anew but
  // forgets its background.
  canvas.addEventListener('webglcontextrestored', () => {
    renderer.setClearColor(0xf8f8f8);
    scene?.render();
  });
  return renderer;
}
