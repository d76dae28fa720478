import { type OrthographicCamera, type Plane, Raycaster, type Vector2, Vector3 } from 'three';

const raycaster = new Raycaster();

/** A plane that is seen at a flatter angle is seen from its edge: the rest is rounding. */
const flattest = 1e-6;

/**
 * Where the user sees a plane at a point of the view, given in device coordinates. Null where he looks at its edge, or where
 * it lies far behind him.
 */
export function meetPlane(at: Vector2, camera: OrthographicCamera, plane: Plane): Vector3 | null {
  raycaster.setFromCamera(at, camera);
  const { ray } = raycaster;
  if (Math.abs(ray.direction.dot(plane.normal)) < flattest) return null;
  // The camera stays near its target: what the user sees may lie behind it.
  ray.recast(-Math.max(10_000, camera.far));
  return ray.intersectPlane(plane, new Vector3());
}
