// Who draws, and when. One renderer and one pending frame serve every scene: however many changes a turn brings,
// they are drawn together after it.
import type { WebGLRenderer } from 'three';

let renderer: WebGLRenderer | undefined;
let pending: ReturnType<typeof setTimeout> | undefined;

export const drawingRenderer = () => renderer;

export function setDrawingRenderer(next: WebGLRenderer | undefined): void {
  renderer = next;
}

type Draw = (renderer: WebGLRenderer) => void;

/** Draws after this turn, in place of a frame that was asked for before. */
export function drawLater(draw: Draw): void {
  if (!renderer) return;
  clearTimeout(pending);
  pending = setTimeout(() => renderer && draw(renderer), 0);
}

/** Draws at once. A frame that was still to come would show the same, so it is dropped. */
export function drawNow(draw: Draw): void {
  clearTimeout(pending);
  if (renderer) draw(renderer);
}
