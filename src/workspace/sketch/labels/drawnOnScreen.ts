import { Box3, Vector3 } from 'three';
import { scene } from '../../scene/currentScene.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ElementId } from '../../scene/types.ts';

/** How high these elements reach on the screen. */
export function drawnOnScreen(ids: readonly ElementId[]): { top: number } | undefined {
  const view = scene?.renderer?.domElement.getBoundingClientRect();
  const box = new Box3();
  for (const id of ids) {
    const { obj3d } = sketchManager.getElementById(id) ?? {};
    if (obj3d) box.expandByObject(obj3d);
  }
  if (!view || !scene || box.isEmpty()) return undefined;
  const { min, max } = box;
  const corners = [min, max].flatMap(({ x }) =>
    [min, max].flatMap(({ y }) => [min, max].map(({ z }) => new Vector3(x, y, z))),
  );
  return { top: view.top + Math.min(...corners.map(corner => scene?.worldToScreen(corner).y ?? 0)) };
}
