// A body of the local service's sample parts: its faces, edges and vertices, as a modelling kernel sends them.
// Bands sweep an outline along a section and caps close it; where two faces meet they share the edge.
import { along, segments } from '../geometry/along.ts';
import type { Vec2 } from '../geometry/flat.ts';
import { areaOf, boxOf, type Mesh, orient } from '../geometry/mesh.ts';
import { TOP } from '../geometry/standardPlanes.ts';
import { type Frame, middle, minus, place, print, size, turn, type Vec3 } from '../geometry/vector.ts';
import type { IdOf } from '../messages/Ids.ts';
import { EntityKind, GeometryKind } from '../messages/kinds.ts';
import type { Plain } from '../messages/records.ts';
import { fill, isCircle, moved, type Outline, type OutlinePoint, type Segment, sample } from './outline.ts';
import type { Section, SectionPoint } from './section.ts';

const { FACE, EDGE, VERTEX } = EntityKind;
const { LINE, CIRCLE, ARC, PLANE, CYLINDER, CONE, TORUS } = GeometryKind;

type Curve = { type: number; points: readonly Vec3[]; center?: Vec3; radius?: number; angle?: number };

function surfaceOf(segment: Segment, section: Section): number {
  const straight = section.length === 2;
  if (segment.kind === 'line') return straight ? PLANE : CYLINDER;
  if (!straight) return TORUS;
  return section[0]?.out === section[1]?.out ? CYLINDER : CONE;
}

export class Solid {
  /** The feature that makes the next pieces. */
  feature = { id: 0, key: '' };
  /** Samples stand on the top plane: what is up in their formulas is up in the view. */
  frame: Frame = TOP;
  /** Colour, opacity and texture of the next faces. */
  look: Pick<Plain<'AttributeData'>, 'Color' | 'Opacity' | 'Material'> = {};
  /** The next bands carry a cosmetic thread. */
  thread = false;
  readonly elements: Plain<'ElementData'>[] = [];
  readonly topology = {
    Faces: [] as Plain<'FaceTopoData'>[],
    Edges: [] as Plain<'EdgeTopoData'>[],
    Vertices: [] as Plain<'VerticeTopoData'>[],
  };
  private readonly idOf: IdOf;
  private readonly shared = new Map<string, number>();
  private readonly counts = new Map<string, number>();

  constructor(idOf: IdOf) {
    this.idOf = idOf;
  }

  /** Sweeps an outline along a section: each of its segments becomes a face. */
  band(outline: Outline, section: Section): void {
    const [low, high] = [section[0], section.at(-1)];
    for (const segment of outline) {
      const points = sample(segment);
      const [start, end] = [points[0], points.at(-1)];
      if (!low || !high || !start || !end) continue;
      const rims = [this.rim(segment, low), this.rim(segment, high)] as const;
      const loops = isCircle(segment)
        ? [[rims[0]], [rims[1]]]
        : [[rims[0], this.side(end, section), rims[1], this.side(start, section)]];
      const type = surfaceOf(segment, section);
      this.face(type, this.sweep(points, section), loops, type === CYLINDER && this.cylinder(segment, low));
    }
  }

  /** Closes an outline at a height with a plane face that looks up or down. The outlines may be moved outward. */
  cap(
    level: { z: number; up: boolean; out?: number },
    outer: Outline,
    holes: readonly { outline: Outline; out?: number }[] = [],
  ): void {
    const normal: Vec2 = [0, level.up ? 1 : -1];
    const outlines = [{ outline: outer, out: level.out }, ...holes];
    const { points, triangles } = fill(
      outlines.map(({ outline }) => outline),
      outlines.map(({ out = 0 }) => out),
    );
    const facing = turn(this.frame, [0, 0, normal[1]]);
    const mesh: Mesh = {
      V: points.flatMap(([x, y]) => place(this.frame, [x, y, level.z])),
      N: points.flatMap(() => facing),
      I: triangles,
    };
    const loops = outlines.map(({ outline, out = 0 }) =>
      outline.map(segment => this.rim(segment, { out, z: level.z, normal })),
    );
    this.face(PLANE, mesh, loops);
  }

  private sweep(points: readonly OutlinePoint[], section: Section): Mesh {
    const mesh: Mesh = { V: [], N: [], I: [], ...(this.thread && { TE: [] }) };
    let height = 0;
    for (const [row, { out, z, normal }] of section.entries()) {
      const before = section[row - 1] ?? { out, z };
      height += Math.hypot(out - before.out, z - before.z);
      for (const [column, point] of points.entries()) {
        const [x, y] = moved(point, out);
        mesh.V.push(...place(this.frame, [x, y, z]));
        mesh.N.push(...turn(this.frame, [point.out[0] * normal[0], point.out[1] * normal[0], normal[1]]));
        // The height is counted in millimetres, so that the pitch is the same on screws of all lengths.
        mesh.TE?.push(column / (points.length - 1), height);
        if (row === 0 || column === 0) continue;
        const here = row * points.length + column;
        const below = here - points.length;
        mesh.I.push(below - 1, below, here, below - 1, here, here - 1);
      }
    }
    return mesh;
  }

  private rim(segment: Segment, { out, z }: SectionPoint): number {
    const points = sample(segment).map(point => place(this.frame, [...moved(point, out), z]));
    if (segment.kind === 'line') return this.edge({ type: LINE, points });
    const { center, radius, sweep } = segment;
    return this.edge({
      type: isCircle(segment) ? CIRCLE : ARC,
      points,
      center: place(this.frame, [...center, z]),
      radius: radius + Math.sign(sweep) * out,
      angle: Math.abs(sweep),
    });
  }

  private side(point: OutlinePoint, section: Section): number {
    const points = section.map(({ out, z }) => place(this.frame, [...moved(point, out), z]));
    const [first, last] = [section[0], section.at(-1)];
    if (section.length === 2 || !first || !last) return this.edge({ type: LINE, points });
    // The centre of a rounding lies beside its end, that of a hollow above its start.
    const [out, z] = first.normal[0] === 0 ? [first.out, last.z] : [last.out, first.z];
    const center = place(this.frame, [...moved(point, out), z]);
    return this.edge({ type: ARC, points, center, radius: Math.abs(last.z - first.z), angle: Math.PI / 2 });
  }

  private cylinder(segment: Segment, { out, z }: SectionPoint): Plain<'CylSurfaceData'> | undefined {
    if (segment.kind === 'line') return undefined;
    const Origin = place(this.frame, [...segment.center, z]);
    return {
      kind: 'CylSurfaceData',
      Axis: this.frame.z,
      Origin,
      Radius: segment.radius + Math.sign(segment.sweep) * out,
    };
  }

  private face(type: number, raw: Mesh, loops: number[][], cylinder?: Plain<'CylSurfaceData'> | false): void {
    const mesh = orient(raw);
    const plane = type === PLANE && ({ kind: 'PlaneSurfaceData', Norm: mesh.N.slice(0, 3) } as const);
    const ID = this.idOf(this.nextKey('face'));
    this.elements.push({
      ...this.piece(ID, FACE, type),
      A: {
        ...this.look,
        Geometry: { Area: areaOf(mesh), Box: boxOf(mesh.V) },
        Surface: plane || cylinder || undefined,
      },
      D: [{ T: 't', ...mesh }],
    });
    this.topology.Faces.push({
      ID,
      Loops: loops.map((Coedges, i) => ({ Type: i === 0 ? 'Outer' : 'Inner', Coedges })),
    });
  }

  /** Faces that meet share one edge, whichever of them is made first. */
  private edge({ type, points, center, radius, angle = 0 }: Curve): number {
    const [start, end] = [points[0], points.at(-1)];
    if (!start || !end) return 0;
    const half = type === LINE ? middle(start, end) : (points[Math.floor(points.length / 2)] ?? start);
    const where = [print(half), ...[print(start), print(end)].sort()].join();
    return this.once(where, 'edge', ID => {
      const Geom = along(points, radius === undefined ? size(minus(end, start)) : radius * angle);
      const Curve =
        center && ({ kind: 'AttributeArcData', SA: 0, EA: angle, R: radius, CP: center } as const);
      this.elements.push({
        ...this.piece(ID, EDGE, type),
        A: { Geom, Curve },
        D: [{ T: 'c', V: points.flat(), I: segments(points.length) }],
      });
      const ends = type === CIRCLE ? [start] : [start, end];
      this.topology.Edges.push({ ID, Vertices: ends.map(point => this.vertex(point)) });
    });
  }

  private vertex(point: Vec3): number {
    return this.once(print(point), 'vertex', ID => {
      this.elements.push({
        ...this.piece(ID, VERTEX, GeometryKind.POINT),
        A: { Point: point },
        D: [{ T: 'p', V: point }],
      });
      this.topology.Vertices.push({ ID });
    });
  }

  private piece(ID: number, T: number, G: number): Plain<'ElementData'> {
    return { ID, T, FID: this.feature.id, Visible: true, G, TID: `${this.feature.key}#${ID}` };
  }

  private once(place: string, kind: string, make: (id: number) => void): number {
    const known = this.shared.get(place);
    if (known !== undefined) return known;
    const id = this.idOf(this.nextKey(kind));
    this.shared.set(place, id);
    make(id);
    return id;
  }

  private nextKey(kind: string): string {
    const key = `${this.feature.key}/${kind}`;
    const count = (this.counts.get(key) ?? 0) + 1;
    this.counts.set(key, count);
    return `${key}/${count}`;
  }
}
