// Draws the scenes. All share one renderer and one pending frame, so the changes of a turn are drawn together after
// it.
import type { WebGLRenderer } from 'three';

let renderer: WebGLRenderer | undefined;
let pending: ReturnType<typeof setTimeout> | undefined;

export const drawingRenderer = () => renderer;

export function setDrawingRenderer(next: WebGLRenderer | undefined): void {
  renderer = next;
}

type Draw = (renderer: WebGLRenderer) => void;

/** Draws after this turn. It replaces a frame that was asked for before. */
export function drawLater(draw: Draw): void {
  if (!renderer) return;
  clearTimeout(pending);
  pending = setTimeout(() => renderer && draw(renderer), 0);
}

/** Draws at once. A pending frame would show the same, so it is dropped. */
export function drawNow(draw: Draw): void {
  clearTimeout(pending);
  if (renderer) draw(renderer);
}
