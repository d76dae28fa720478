// The edges and vertices of a body. Faces that meet share them, so each is read once.
import type { Geom_Circle } from '@bitbybit-dev/occt';
import {
  add,
  cross,
  dot,
  minus,
  placeAll,
  pointAt,
  pointsOf,
  size,
  times,
  type Vec3,
} from '../model/geometry/vector.ts';
import type { CadEdge } from './CadModel.ts';
import { frameOfLocation, type Library, type Shape, shapesIn, vectorOf } from './library.ts';

type Curve = Pick<CadEdge, 'kind' | 'center' | 'radius'>;

export class Outline {
  readonly edges: CadEdge[] = [];
  readonly vertices: Vec3[] = [];
  private readonly occ: Library;
  private readonly knownEdges;
  private readonly knownVertices;

  constructor(occ: Library) {
    this.occ = occ;
    this.knownEdges = new occ.TopTools_IndexedMapOfShape_1();
    this.knownVertices = new occ.TopTools_IndexedMapOfShape_1();
  }

  /** The place of an edge. */
  edge(shape: Shape): number {
    const place = this.knownEdges.Add(shape) - 1;
    this.edges[place] ??= this.read(shape);
    return place;
  }

  private read(shape: Shape): CadEdge {
    const points = this.pointsOnTriangles(shape) ?? this.pointsOnCurve(shape);
    const length = this.lengthOf(shape);
    return { points, length, ends: this.endsOf(shape, points), ...this.curveOf(shape, points, length) };
  }

  /** Where the triangles of its faces have their corners, so that no gap shows between them. */
  private pointsOnTriangles(shape: Shape): Float64Array | undefined {
    const { occ } = this;
    const line = new occ.Handle_Poly_PolygonOnTriangulation_1();
    const [triangles, location] = [new occ.Handle_Poly_Triangulation_1(), new occ.TopLoc_Location_1()];
    occ.BRep_Tool.PolygonOnTriangulation_2(occ.TopoDS.Edge_1(shape), line, triangles, location);
    if (line.IsNull()) return undefined;
    const [corners, grid] = [line.get(), triangles.get()];
    const points = Array.from({ length: corners.NbNodes() }, (_, i) =>
      vectorOf(grid.Node(corners.Node(i + 1))),
    );
    return placeAll(frameOfLocation(location), points.flat());
  }

  private pointsOnCurve(shape: Shape): Float64Array {
    const curve = new this.occ.BRepAdaptor_Curve_2(this.occ.TopoDS.Edge_1(shape));
    const spots = new this.occ.GCPnts_TangentialDeflection_2(curve, 0.2, 1, 2, 1e-9, 1e-7);
    const points = Array.from({ length: spots.NbPoints() }, (_, i) => vectorOf(spots.Value(i + 1)));
    spots.delete();
    curve.delete();
    return Float64Array.from(points.flat());
  }

  private lengthOf(shape: Shape): number {
    const curve = new this.occ.BRepAdaptor_Curve_2(this.occ.TopoDS.Edge_1(shape));
    // Without a tolerance, long ellipses come out up to 1 % too long.
    const length = this.occ.GCPnts_AbscissaPoint.Length_3(curve, 1e-7);
    curve.delete();
    return length;
  }

  /** The vertex where the points begin comes first. */
  private endsOf(shape: Shape, points: ArrayLike<number>): number[] {
    const places = shapesIn(this.occ, shape, 'VERTEX').map(vertex => {
      const place = this.knownVertices.Add(vertex) - 1;
      this.vertices[place] ??= vectorOf(this.occ.BRep_Tool.Pnt(this.occ.TopoDS.Vertex_1(vertex)));
      return place;
    });
    const start = pointAt(points, 0);
    const away = (place: number) => size(minus(this.vertices[place] ?? start, start));
    return [...new Set(places)].sort((a, b) => away(a) - away(b));
  }

  private curveOf(shape: Shape, points: ArrayLike<number>, length: number): Curve {
    const [first, last] = [pointsOf(points)[0], pointsOf(points).at(-1)];
    if (first && last && size(minus(last, first)) > length * (1 - 1e-9)) return { kind: 'line' };
    const [from, to] = [{ current: 0 }, { current: 0 }] as unknown as [number, number];
    const handle = this.occ.BRep_Tool.Curve_2(this.occ.TopoDS.Edge_1(shape), from, to);
    const curve = handle.IsNull() ? undefined : handle.get();
    if (curve?.constructor.name !== 'Geom_Circle')
      return circleThrough(this.spotsOn(shape), length) ?? { kind: 'other' };
    const circle = curve as Geom_Circle;
    return { kind: 'circle', center: vectorOf(circle.Location()), radius: circle.Radius() };
  }

  /** A short edge has only two or three points on its triangles. Through those, a circle goes wherever they lie. */
  private spotsOn(shape: Shape): Vec3[] {
    const curve = new this.occ.BRepAdaptor_Curve_2(this.occ.TopoDS.Edge_1(shape));
    const [from, to] = [curve.FirstParameter(), curve.LastParameter()];
    const spots = Array.from({ length: 13 }, (_, i) => vectorOf(curve.Value(from + (i / 12) * (to - from))));
    curve.delete();
    return spots;
  }
}

/** Some programs write every circle as a spline, which is off by up to 2e-6 of its length. */
export const offRound = 3e-6;

function circleThrough(points: readonly Vec3[], length: number): Curve | undefined {
  const [first, second, third] = [0, 1, 2].map(part => points[Math.floor((part * points.length) / 3)]);
  if (!first || !second || !third) return undefined;
  const [one, other] = [minus(second, first), minus(third, first)];
  const up = cross(one, other);
  const toCenter = add(times(cross(up, one), dot(other, other)), times(cross(other, up), dot(one, one)));
  const center = add(first, times(toCenter, 1 / (2 * dot(up, up))));
  const radius = size(minus(first, center));
  const near = offRound * length;
  const isOnIt = (point: Vec3) =>
    Math.abs(size(minus(point, center)) - radius) < near &&
    Math.abs(dot(minus(point, center), up)) < near * size(up);
  const arcs = points.slice(1).map((point, i) => {
    const chord = size(minus(point, points[i] ?? point));
    return 2 * radius * Math.asin(Math.min(1, chord / (2 * radius)));
  });
  const around = arcs.reduce((sum, arc) => sum + arc, 0);
  const isRound = points.every(isOnIt) && Math.abs(around - length) < near;
  return isRound ? { kind: 'circle', center, radius } : undefined;
}
