import { type Camera, MathUtils, OrthographicCamera, Raycaster } from 'three';

/** The one ray caster of the workspace. How near a ray has to pass a line or a point follows the zoom. */
export class DynamicRaycaster {
  readonly raycaster = new Raycaster();
  /** The side of the square around a point, in world units. */
  spriteThreshold = 1;

  getRaycaster(): Raycaster {
    return this.raycaster;
  }

  /** Never more than the scene's own size, so that a small model zoomed far out isn't hit from anywhere. */
  updateThreshold(camera: Camera, boxSize: number): void {
    if (!(camera instanceof OrthographicCamera)) return;
    const { Line, Points } = this.raycaster.params;
    Line.threshold = MathUtils.clamp(5 / camera.zoom, 0, boxSize);
    this.spriteThreshold = MathUtils.clamp(10 / camera.zoom, 0, boxSize);
    Points.threshold = this.spriteThreshold / 2;
  }
}

export const dynamicRaycaster = new DynamicRaycaster();
