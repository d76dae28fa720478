import { LineGeometry } from 'three/addons/lines/LineGeometry.js';

/** The geometry of a wide line through points, three numbers each. A single point, or none, makes an empty one. */
export const lineThrough = (points: ArrayLike<number>): LineGeometry =>
  new LineGeometry().setPositions(points.length > 0 ? (points as Float32Array) : [0, 0, 0]);
