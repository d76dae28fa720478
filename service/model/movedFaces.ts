// Faces moved by a rigid transform. Whatever touches them follows: walls grow or shrink, edges stretch, and roundings,
// which can do neither, move along.
import { along } from './along.ts';
import { inSpace } from './inSpace.ts';
import { MovingPoints } from './MovingPoints.ts';
import { areaOf, boxOf, type Mesh, triangles } from './mesh.ts';
import type { Plain } from './records.ts';
import type { Feature } from './state.ts';
import { type Surface, stretches } from './stretches.ts';
import { isTilting, slidingPoints } from './tilted.ts';
import { add, cross, dot, frameOf, minus, pointsOf, size, unit, type Vec3 } from './vector.ts';

type Element = Plain<'ElementData'>;
type Elements = ReadonlyMap<number, Element>;

/** The elements that change, as they are afterwards, or why the faces can't be moved so. */
export function moveFaces(
  elements: Elements,
  { faces, matrix }: NonNullable<Feature['move']>,
): Map<number, Element> | string {
  const frame = frameOf(matrix);
  const points = new MovingPoints(
    frame,
    isTilting(frame) ? slidingPoints(elements, faces, frame) : undefined,
  );
  const moving = new Set(faces);
  for (const id of moving) points.add(pointsIn(elements.get(id)));
  let stretched = 0;
  // A face that moves along may force its neighbours to do the same, so this goes on until no more join.
  for (let known = 0; known < moving.size; ) {
    known = moving.size;
    stretched = 0;
    for (const [id, element] of elements) {
      if (!isFace(element) || moving.has(id)) continue;
      const { V, count } = points.move(pointsIn(element));
      if (count === 0) continue;
      const surface = element.A?.Surface as Surface;
      if (stretches(surface, V)) stretched += 1;
      else if (surface?.Norm) return '相邻的平面不能随之移动';
      else {
        moving.add(id);
        points.add(pointsIn(element));
      }
    }
  }
  if (stretched === 0 && moving.size > faces.length) return '相邻的曲面不能延伸';
  return followed(elements, points);
}

const pointsIn = ({ D }: Element = {}): ArrayLike<number> => D?.[0]?.V ?? [];
const isFace = ({ D }: Element) => D?.[0]?.T === 't';

function followed(elements: Elements, points: MovingPoints): Map<number, Element> | string {
  const changed = new Map<number, Element>();
  for (const [id, element] of elements) {
    const { V, count } = points.move(pointsIn(element));
    if (count === 0) continue;
    const isWhole = points.isRigid && count === V.length / 3;
    if (!isFace(element))
      changed.set(id, isWhole ? inSpace(element, points.frame) : stretchedEdge(element, V));
    else {
      const face = isWhole ? inSpace(element, points.frame) : stretchedFace(element, V);
      if (!isWhole && isTurnedOver(element, face)) return '移动后的面与其他面相交';
      changed.set(id, withBox(face));
    }
  }
  return changed;
}

function withBox(element: Element): Element {
  const mesh = element.D?.[0] as Mesh;
  return { ...element, A: { ...element.A, Geometry: { Area: areaOf(mesh), Box: boxOf(mesh.V) } } };
}

const normals = ({ D }: Element): Vec3[] =>
  [...triangles(D?.[0] as Mesh)].map(([a, b, c]) => cross(minus(b, a), minus(c, a)));

function isTurnedOver(before: Element, after: Element): boolean {
  const old = normals(before);
  return normals(after).reduce((sum, normal, i) => sum + dot(normal, old[i] ?? normal), 0) < 0;
}

/** A plane that is tilted looks another way; round walls keep the directions that they had. */
function stretchedFace(element: Element, V: number[]): Element {
  const face = { ...element, D: [{ ...element.D?.[0], V }] };
  if (!(element.A?.Surface as Surface)?.Norm) return face;
  const normal = unit(normals(face).reduce(add, [0, 0, 0]));
  const Surface = { kind: 'PlaneSurfaceData', Norm: normal } as const;
  const N = pointsOf(V).flatMap(() => normal);
  return { ...face, A: { ...element.A, Surface }, D: [{ ...face.D[0], N }] };
}

function stretchedEdge(element: Element, V: number[]): Element {
  if (element.A?.Point) return { ...element, A: { Point: V }, D: [{ T: 'p', V }] };
  const points = pointsOf(V);
  const length = points.slice(1).reduce((sum, point, i) => sum + size(minus(point, points[i] ?? point)), 0);
  return {
    ...element,
    A: { ...element.A, Geom: along(points, length), Curve: undefined },
    D: element.D?.map(piece => ({ ...piece, V })),
  };
}
