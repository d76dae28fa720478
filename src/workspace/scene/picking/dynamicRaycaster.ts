import { type Camera, MathUtils, OrthographicCamera, Raycaster } from 'three';

/**
 * One unit of the world at zoom 1, as it looks in an upright view. A view that lies on its side is lower and shows the
 * same height of the world: its units look smaller there, but fingers don't.
 */
function fingerLength({ zoom, right, top }: OrthographicCamera): number {
  return Math.max(1, right / top) / zoom;
}

/** How far beside a line or a point a mouse still hits it. */
export const mouseReach = (camera: OrthographicCamera) => 5 * fingerLength(camera);

/** What lies deeper behind the nearest surface is hidden by it. */
export const hiddenDepth = (camera: OrthographicCamera) => 3 * fingerLength(camera);

/** The one ray caster of the workspace. How near a ray has to pass a line or a point follows the zoom. */
export class DynamicRaycaster {
  readonly raycaster = new Raycaster();
  /** The side of the square around a point, in world units. */
  spriteThreshold = 1;

  /** Never more than the scene's own size, so that a small model zoomed far out isn't hit from anywhere. */
  updateThreshold(camera: Camera, boxSize: number, reach?: number): void {
    if (!(camera instanceof OrthographicCamera)) return;
    const { Line, Points } = this.raycaster.params;
    Line.threshold = MathUtils.clamp(reach ?? mouseReach(camera), 0, boxSize);
    Points.threshold = Line.threshold;
    this.spriteThreshold = MathUtils.clamp(2 * (reach ?? mouseReach(camera)), 0, boxSize);
  }
}

export const dynamicRaycaster = new DynamicRaycaster();
