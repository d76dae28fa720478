// The elements of one imported body, with the data that a modelling kernel sends for them.
import { along, segments } from '../model/geometry/along.ts';
import { boxOf } from '../model/geometry/mesh.ts';
import { pointsOf, type Vec3 } from '../model/geometry/vector.ts';
import type { IdOf } from '../model/messages/Ids.ts';
import { EntityKind, GeometryKind } from '../model/messages/kinds.ts';
import type { Plain } from '../model/messages/records.ts';
import type { CadBody, CadEdge, CadFace, CadSurface } from './CadModel.ts';

type Element = Plain<'ElementData'>;
type Topology = Plain<'SolidSketchTopoData'>;
export type Pieces = {
  readonly type: number;
  readonly elements: readonly Element[];
  readonly topology: Topology;
  /** Exact figures by the ids of the faces. */
  readonly areas: readonly (readonly [id: number, area: number])[];
};

const { CURVE, FACE, EDGE, VERTEX, MESH } = EntityKind;
const curves = { line: GeometryKind.LINE, circle: GeometryKind.CIRCLE, other: GeometryKind.FREE_CURVE };
const surfaces = {
  plane: GeometryKind.PLANE,
  cylinder: GeometryKind.CYLINDER,
  cone: GeometryKind.CONE,
  sphere: GeometryKind.SPHERE,
  torus: GeometryKind.TORUS,
  other: GeometryKind.FREE_SURFACE,
};

/** The feature that brought the body names all its pieces. */
export function piecesOf(body: CadBody, idOf: IdOf, { id: FID, key }: { id: number; key: string }): Pieces {
  const piece = (name: string, T: number, G: number): Element & { ID: number } => {
    const ID = idOf(name);
    return { ID, T, FID, Visible: true, G, TID: `${key}#${ID}` };
  };
  if (body.mesh) {
    const mesh = { ...piece('mesh', MESH, GeometryKind.NONE), D: [{ T: 't', ...body.mesh }] };
    return { type: MESH, elements: [mesh], topology: { Elements: [{ ID: mesh.ID }] }, areas: [] };
  }
  const { faces, edges = [], vertices = [] } = body;
  const isLoose = faces.length === 0;
  const corners = vertices.map((point, i) => ({
    ...piece(`vertex${i}`, VERTEX, GeometryKind.POINT),
    ...dataOfPoint(point),
  }));
  const lines = edges.map((edge, i) => ({
    ...piece(`edge${i}`, isLoose ? CURVE : EDGE, curveOf(edge)),
    ...dataOfEdge(edge),
  }));
  const patches = faces.map((face, i) => ({
    ...piece(`face${i}`, FACE, surfaces[face.surface?.kind ?? 'other']),
    ...dataOfFace(face),
  }));
  const idAt = (list: readonly { ID: number }[]) => (place: number) => list[place]?.ID ?? 0;
  if (isLoose)
    return {
      type: CURVE,
      elements: lines,
      topology: { Elements: lines.map(({ ID }) => ({ ID })) },
      areas: [],
    };
  return {
    type: body.mass ? EntityKind.SOLID : EntityKind.SHELL,
    elements: [...corners, ...lines, ...patches],
    topology: {
      Vertices: corners.map(({ ID }) => ({ ID })),
      Edges: lines.map(({ ID }, i) => ({ ID, Vertices: (edges[i]?.ends ?? []).map(idAt(corners)) })),
      Faces: patches.map(({ ID }, i) => ({ ID, Loops: loopsOf(faces[i], idAt(lines)) })),
    },
    areas: patches.flatMap(({ ID }, i) => {
      const area = faces[i]?.area;
      return area === undefined ? [] : [[ID, area] as const];
    }),
  };
}

const isClosed = ({ ends }: CadEdge) => ends.length < 2;
const curveOf = (edge: CadEdge) =>
  edge.kind === 'circle' && !isClosed(edge) ? GeometryKind.ARC : curves[edge.kind];

const loopsOf = ({ loops = [] }: Partial<CadFace> = {}, idOf: (place: number) => number) =>
  loops.map((loop, i) => ({ Type: i === 0 ? 'Outer' : 'Inner', Coedges: loop.map(idOf) }));

const dataOfPoint = (point: Vec3): Element => ({ A: { Point: point }, D: [{ T: 'p', V: point }] });

function dataOfEdge({ points, length, center, radius }: CadEdge): Element {
  const Curve =
    center && radius
      ? ({ kind: 'AttributeArcData', SA: 0, EA: length / radius, R: radius, CP: center } as const)
      : undefined;
  return {
    A: { Geom: along(pointsOf(points), length), Curve },
    D: [{ T: 'c', V: points, I: segments(points.length / 3) }],
  };
}

function dataOfFace({ mesh, color, surface, area }: CadFace): Element {
  return {
    A: {
      ...(color && { Color: color }),
      Geometry: { Area: area, Box: boxOf(mesh.V) },
      Surface: surface && surfaceData(surface),
    },
    D: [{ T: 't', ...mesh }],
  };
}

function surfaceData(surface: CadSurface): Plain<'AttributeData'>['Surface'] {
  switch (surface.kind) {
    case 'plane':
      return { kind: 'PlaneSurfaceData', Norm: surface.normal };
    case 'cylinder':
      return {
        kind: 'CylSurfaceData',
        Axis: surface.axis,
        Origin: surface.origin,
        Radius: surface.radius,
      };
    // The schema has no data of their own for these.
    case 'sphere':
    case 'torus':
      return { kind: 'CylSurfaceData', Radius: surface.radius };
    default:
      return undefined;
  }
}
