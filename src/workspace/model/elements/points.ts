import { BufferGeometry, Float32BufferAttribute, Points, type PointsMaterial, type Vector3 } from 'three';
import { RenderOrder } from '../../scene/enums.ts';

/** One vertex at the origin, shared by every point and symbol of the workspace, so nobody frees it. */
class SharedPoint extends BufferGeometry {
  constructor() {
    super();
    this.setAttribute('position', new Float32BufferAttribute([0, 0, 0], 3));
  }

  override dispose(): void {}

  /** The renderer ends with its scene and has to be let go. */
  release(): void {
    super.dispose();
  }
}

export const sharedPoint = new SharedPoint();

export function sprite(material: PointsMaterial, position?: Vector3): Points<BufferGeometry, PointsMaterial> {
  const points = new Points<BufferGeometry, PointsMaterial>(sharedPoint, material);
  // They hide what is drawn behind them later, all around their picture too: a datum plane would get holes.
  points.renderOrder = RenderOrder.Curve;
  if (position) points.position.copy(position);
  return points;
}
