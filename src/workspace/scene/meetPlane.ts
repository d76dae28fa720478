import { type OrthographicCamera, type Plane, Raycaster, type Vector2, Vector3 } from 'three';
import { SceneBoundingBox } from './registry/sceneBoundingBox.ts';

const raycaster = new Raycaster();
const middle = new Vector3();

/** The sine of the angle at which a plane is seen. Below the first it is seen from its edge: the rest is rounding. */
const [edgeOn, flat] = [1e-6, 0.1];

/**
 * Where the user sees a plane at a point of the view, given in device coordinates. Null where he looks at its edge, or where
 * it lies far behind him.
 */
export function meetPlane(at: Vector2, camera: OrthographicCamera, plane: Plane): Vector3 | null {
  raycaster.setFromCamera(at, camera);
  const { ray } = raycaster;
  const slope = Math.abs(ray.direction.dot(plane.normal));
  if (slope < edgeOn) return null;
  // The camera stays near its target: what the user sees may lie behind it.
  ray.recast(-Math.max(10_000, camera.far));
  const place = ray.intersectPlane(plane, new Vector3());
  return place && slope < flat && isFarAway(place, camera, plane) ? null : place;
}

/** Beside a plane that is nearly seen from its edge, a pixel is a long way on it. Nobody means a place that far out. */
function isFarAway(place: Vector3, { top, zoom }: OrthographicCamera, plane: Plane): boolean {
  const viewHeight = (2 * top) / zoom;
  plane.projectPoint(SceneBoundingBox.bbox.getCenter(middle), middle);
  return place.distanceTo(middle) > Math.max(SceneBoundingBox.getBoundBoxSize(), viewHeight);
}
