// Faces moved by a rigid transform. Whatever touches them follows: walls grow or shrink, edges stretch.
import { along } from './along.ts';
import { inSpace } from './inSpace.ts';
import { areaOf, boxOf, type Mesh, triangles } from './mesh.ts';
import type { Plain } from './records.ts';
import type { Feature } from './state.ts';
import { cross, frameOf, minus, place, pointsOf, print, size, unit, type Vec3 } from './vector.ts';

type Element = Plain<'ElementData'>;

/** The elements that change when faces move, as they are afterwards. */
export function moveFaces(
  elements: ReadonlyMap<number, Element>,
  { faces, matrix }: NonNullable<Feature['move']>,
): Map<number, Element> {
  const touched = new Set(
    faces.flatMap(id => (elements.get(id)?.D ?? []).flatMap(({ V = [] }) => pointsOf(V).map(print))),
  );
  const frame = frameOf(matrix);
  const moved = new Map<number, Element>();
  for (const [id, element] of elements) {
    const [piece] = element.D ?? [];
    const points = pointsOf(piece?.V ?? []);
    const moving = points.filter(point => touched.has(print(point))).length;
    if (!piece || moving === 0) continue;
    const V = points.flatMap(point => (touched.has(print(point)) ? place(frame, point) : point));
    if (piece.T === 't')
      moved.set(id, withBox(moving < points.length ? stretchedFace(element, V) : inSpace(element, frame)));
    else moved.set(id, moving < points.length ? stretchedEdge(element, V) : inSpace(element, frame));
  }
  return moved;
}

function withBox(element: Element): Element {
  const mesh = element.D?.[0] as Mesh;
  return { ...element, A: { ...element.A, Geometry: { Area: areaOf(mesh), Box: boxOf(mesh.V) } } };
}

/** A plane that is tilted looks another way; round walls keep the directions that they had. */
function stretchedFace(element: Element, V: number[]): Element {
  const mesh = { ...element.D?.[0], V } as Mesh;
  const isPlane = (element.A?.Surface as Plain<'PlaneSurfaceData'> | undefined)?.Norm;
  const normal = isPlane && normalOf(mesh);
  if (!normal) return { ...element, D: [{ T: 't', ...mesh }] };
  const N = pointsOf(V).flatMap(() => normal);
  const Surface = { kind: 'PlaneSurfaceData', Norm: normal } as const;
  return { ...element, A: { ...element.A, Surface }, D: [{ T: 't', ...mesh, N }] };
}

function normalOf(mesh: Mesh): Vec3 | undefined {
  for (const [a, b, c] of triangles(mesh)) {
    const normal = cross(minus(b, a), minus(c, a));
    if (size(normal) > 1e-6) return unit(normal);
  }
}

function stretchedEdge(element: Element, V: number[]): Element {
  const points = pointsOf(V);
  const length = points.slice(1).reduce((sum, point, i) => sum + size(minus(point, points[i] ?? point)), 0);
  return {
    ...element,
    A: { ...element.A, Geom: along(points, length), Curve: undefined },
    D: element.D?.map(piece => ({ ...piece, V })),
  };
}
