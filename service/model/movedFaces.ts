// Faces moved by a rigid transform. Whatever touches them follows: walls grow or shrink, edges stretch.
import { boxOf } from './mesh.ts';
import type { Plain } from './records.ts';
import type { Feature } from './state.ts';
import { add, frameOf, minus, place, pointsOf, print, size, times } from './vector.ts';

type Elements = Map<number, Plain<'ElementData'>>;

/** The elements that change when faces move, as they are afterwards. */
export function moveFaces(elements: Elements, { faces, matrix }: NonNullable<Feature['move']>): Elements {
  const moving = new Set(
    faces.flatMap(id => (elements.get(id)?.D ?? []).flatMap(({ V = [] }) => pointsOf(V).map(print))),
  );
  const frame = frameOf(matrix);
  const follow = (values: ArrayLike<number>) =>
    pointsOf(values).flatMap(point => (moving.has(print(point)) ? place(frame, point) : point));
  const moved: Elements = new Map();
  for (const [id, element] of elements) {
    if (!element.D?.some(({ V = [] }) => pointsOf(V).some(point => moving.has(print(point))))) continue;
    const D = element.D.map(piece => ({ ...piece, V: follow(piece.V ?? []) }));
    moved.set(id, { ...element, D, A: attributes(element.A ?? {}, D[0]?.V ?? [], follow) });
  }
  return moved;
}

function attributes(
  attribute: Plain<'AttributeData'>,
  V: number[],
  follow: (values: ArrayLike<number>) => number[],
): Plain<'AttributeData'> {
  const { Geom, Geometry, Point } = attribute;
  const points = pointsOf(V);
  const [first, last] = [points[0], points.at(-1)];
  const L = points.slice(1).reduce((sum, point, i) => sum + size(minus(point, points[i] ?? point)), 0);
  const middle =
    points.length === 2 && first && last ? times(add(first, last), 0.5) : points[points.length >> 1];
  return {
    ...attribute,
    ...(Point && { Point: follow(Point) }),
    ...(Geom && { Geom: { ...Geom, SP: first, EP: last, MP: middle, L } }),
    ...(Geometry && { Geometry: { ...Geometry, Box: boxOf(V) } }),
  };
}
