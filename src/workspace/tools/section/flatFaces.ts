import { Matrix4, type Plane, Vector3 } from 'three';
import { visitShown } from '../../scene/registry/shownGeometries.ts';

const toGeometry = new Matrix4();
const point = new Vector3();
const facing = new Vector3();

/** Whether a flat face of what is shown lies in the plane. `tolerance` is in millimetres. */
export function hasFlatFaceIn(plane: Plane, tolerance: number): boolean {
  let found = false;
  visitShown(false, ({ attributes: { position, normal } }, place, box) => {
    // Lines have no normals.
    if (found || !position || !normal || !box.clone().expandByScalar(tolerance).intersectsPlane(plane))
      return;
    const local = plane.clone().applyMatrix4(toGeometry.copy(place).invert());
    for (let i = 0; i < position.count && !found; i++) {
      const isIn = Math.abs(local.distanceToPoint(point.fromBufferAttribute(position, i))) < tolerance;
      found = isIn && Math.abs(local.normal.dot(facing.fromBufferAttribute(normal, i))) > 0.999;
    }
  });
  return found;
}
