// Triangles between an outer rim and the holes in it, all in one plane.
import { ShapeUtils, type Vector2 } from 'three';

export type Rim = readonly Vector2[];
type Corners = readonly number[];

/** The corners of the triangles, as places among the points of all rims. The outer rim comes first. */
export function fillRims(rims: readonly Rim[]): number[] {
  const [outer = [], ...holes] = rims.map(rim => [...rim]);
  let triangles: Corners[] = ShapeUtils.triangulateShape(outer, holes);
  const points = rims.flat();
  // The library leaves out points on a straight line. The faces beside the plane have corners there, so gaps would show.
  for (const place of openPlaces(rims, triangles.flat()))
    triangles = triangles.flatMap(corners => dividedAt(place, corners, points));
  return triangles.flat();
}

/** The ends of those pieces of the rims that are no side of a triangle. */
export function openPlaces(rims: readonly Rim[], corners: Corners): Set<number> {
  const sides = new Set(corners.map((corner, at) => `${corner},${corners[at % 3 === 2 ? at - 2 : at + 1]}`));
  const open = new Set<number>();
  let start = 0;
  for (const { length } of rims) {
    for (let i = 0; i < length; i += 1) {
      const [from, to] = [start + i, start + ((i + 1) % length)];
      if (!sides.has(`${from},${to}`) && !sides.has(`${to},${from}`)) open.add(from).add(to);
    }
    start += length;
  }
  return open;
}

/** In millimetres. */
const exactly = 1e-6;

/** Two triangles in place of one that has the point on a side. */
function dividedAt(place: number, corners: Corners, points: Rim): Corners[] {
  for (const i of [0, 1, 2]) {
    const [a = 0, b = 0, c = 0] = [0, 1, 2].map(k => corners[(i + k) % 3]);
    const [from, to, point] = [points[a], points[b], points[place]];
    if (from && to && point && isBetween(from, to, point))
      return [
        [a, place, c],
        [place, b, c],
      ];
  }
  return [corners];
}

function isBetween(from: Vector2, to: Vector2, point: Vector2): boolean {
  const way = to.clone().sub(from);
  const part = point.clone().sub(from);
  const length = way.length();
  const along = part.dot(way) / length;
  return along > exactly && along < length - exactly && Math.abs(part.cross(way)) < exactly * length;
}
