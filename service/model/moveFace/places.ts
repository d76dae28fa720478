// The points of pieces, and the names by which all pieces know those that they share.
import { remembered } from '../geometry/remembered.ts';
import { pointsOf, print, type Vec3 } from '../geometry/vector.ts';

export const placesOf = remembered<ArrayLike<number>, readonly Vec3[]>(pointsOf);
export const nameOf = remembered<Vec3, string>(print);
