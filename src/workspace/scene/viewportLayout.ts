import { type OrthographicCamera, Vector2 } from 'three';
import { sceneAccess } from './sceneAccess.ts';
import type { ViewportLayout } from './types.ts';

let layout: ViewportLayout | undefined;

/** The 3D view tells its place and size, also when they haven't changed. The picture follows a new size at once. */
export function setLayout(next: ViewportLayout): void {
  const isSameSize = layout?.width === next.width && layout.height === next.height;
  layout = next;
  if (!isSameSize) sceneAccess?.fitToLayout();
}

/** Undefined before the 3D view was laid out for the first time. */
export function getLayout(): ViewportLayout | undefined {
  return layout;
}

/** From pixels of the 3D view to device coordinates: -1 to 1, x to the right, y up. */
export function toDeviceCoordinates(x: number, y: number, target = new Vector2()): Vector2 {
  const { width, height } = layout ?? { width: 1, height: 1 };
  return target.set((x / width) * 2 - 1, 1 - (y / height) * 2);
}

/** What a pixel of the 3D view measures in the world. */
export const pixelSize = ({ top, zoom }: OrthographicCamera): number =>
  (2 * top) / zoom / (layout?.height ?? 1);
