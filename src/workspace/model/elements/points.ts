import { BufferGeometry, Float32BufferAttribute, Points, type PointsMaterial, type Vector3 } from 'three';
import { RenderOrder } from '../../scene/enums.ts';

/** One vertex at the origin, shared by every point and symbol of the workspace, so nobody frees it. */
class SharedPoint extends BufferGeometry {
  constructor() {
    super();
    this.setAttribute('position', new Float32BufferAttribute([0, 0, 0], 3));
  }

  override dispose(): void {}

  /** The renderer ends with its scene. Until it is released here, it would stay in memory. */
  release(): void {
    super.dispose();
  }
}

export const sharedPoint = new SharedPoint();

export function sprite(material: PointsMaterial, position?: Vector3): Points<BufferGeometry, PointsMaterial> {
  const points = new Points<BufferGeometry, PointsMaterial>(sharedPoint, material);
  // They cover what is drawn later behind them, with the empty border of their picture too. So a datum plane would
  // get holes.
  points.renderOrder = RenderOrder.Curve;
  if (position) points.position.copy(position);
  return points;
}
