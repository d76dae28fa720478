// One body whose faces move: first it is clear which of them do, then where their edges go, and then what lies between them.
import type { Mesh } from '../mesh.ts';
import type { Plain } from '../records.ts';
import { add, type Frame, minus, pointsOf, print, size, times, type Vec3 } from '../vector.ts';
import { areCrossing, isOnFace } from './crossing.ts';
import { MovingFaces } from './MovingFaces.ts';
import { reasons } from './reasons.ts';
import { movedEdge, movedFace } from './reshaped.ts';
import type { Skin } from './Skin.ts';

type Element = Plain<'ElementData'>;

export class MovedBody {
  private readonly elements: ReadonlyMap<number, Element>;
  private readonly skin: Skin;
  private readonly frame: Frame;
  private readonly faces: MovingFaces;
  /** Where the points of edges go. Those that are missing stay. */
  private readonly spots = new Map<string, Vec3>();
  private readonly movedEdges = new Set<number>();

  constructor(elements: ReadonlyMap<number, Element>, skin: Skin, picked: readonly number[], frame: Frame) {
    this.elements = elements;
    this.skin = skin;
    this.frame = frame;
    this.faces = new MovingFaces(elements, skin, picked, frame);
  }

  /** What changes, or why it can't. */
  result(): Map<number, Element> | string {
    if (this.faces.areSliding) return new Map();
    return this.faces.takeAlong() ?? this.moveEdges() ?? this.changed();
  }

  /** Where something goes that stands on a moving face. */
  follow(point: Vec3): Vec3 | undefined {
    const { moving } = this.faces;
    const isOn = (face: number) => isOnFace(this.elements.get(face)?.D?.[0] as Mesh, point);
    if (![...moving.keys()].some(isOn)) return undefined;
    return this.faces.meeting(point, this.skin.faces.filter(isOn));
  }

  /** All points of edges that bound moving faces, and then of edges that end there. */
  private moveEdges(): string | undefined {
    const { skin, spots, movedEdges } = this;
    const { moving } = this.faces;
    const rims = new Set([...moving.keys()].flatMap(face => skin.edgesOf(face)));
    for (const edge of rims) {
      movedEdges.add(edge);
      const ends = this.endsOf(edge);
      for (const point of this.faces.pointsOf(edge)) {
        const key = print(point);
        if (spots.has(key)) continue;
        const faces = ends.get(key) ?? skin.facesAt(edge);
        const spot = this.faces.meeting(point, faces);
        if (!spot)
          return faces.some(face => !moving.has(face) && this.faces.surface(face).kind !== 'plane')
            ? reasons.round
            : reasons.corner;
        spots.set(key, spot);
      }
    }
    const touched = [...rims].flatMap(edge => skin.endsOf(edge)).flatMap(vertex => skin.edgesFrom(vertex));
    for (const edge of touched) {
      if (movedEdges.has(edge)) continue;
      movedEdges.add(edge);
      if (!this.stretch(edge)) return reasons.round;
    }
    return undefined;
  }

  /** The points between the ends of an edge spread out anew on the two faces that meet there. */
  private stretch(edge: number): boolean {
    const points = this.faces.pointsOf(edge);
    const shift = (point: Vec3) => minus(this.spots.get(print(point)) ?? point, point);
    const [first, last] = [shift(points[0] ?? [0, 0, 0]), shift(points.at(-1) ?? [0, 0, 0])];
    const ways = points.map((point, i) => size(minus(point, points[i - 1] ?? point)));
    const length = ways.reduce((sum, way) => sum + way, 0);
    let way = 0;
    for (const [i, point] of points.entries()) {
      way += ways[i] ?? 0;
      if (i === 0 || i === points.length - 1) continue;
      const start = add(point, add(times(first, 1 - way / length), times(last, way / length)));
      const spot = this.faces.meeting(point, this.skin.facesAt(edge), start);
      if (!spot) return false;
      this.spots.set(print(point), spot);
    }
    return true;
  }

  /** The faces that meet at the ends of an edge, by where those are. */
  private endsOf(edge: number): Map<string, number[]> {
    const { skin } = this;
    return new Map(
      skin.endsOf(edge).map(vertex => {
        const [point] = pointsOf(this.elements.get(vertex)?.A?.Point ?? []);
        const faces = skin.edgesFrom(vertex).flatMap(other => skin.facesAt(other));
        return [print(point ?? [0, 0, 0]), [...new Set(faces)]];
      }),
    );
  }

  private changed(): Map<number, Element> | string {
    const { elements, skin, spots, frame, movedEdges } = this;
    const { moving } = this.faces;
    const changed = new Map<number, Element>();
    const edges = [...movedEdges];
    for (const id of [...edges, ...edges.flatMap(edge => skin.endsOf(edge))]) {
      const element = elements.get(id);
      if (element) changed.set(id, movedEdge(element, spots, frame));
    }
    for (const face of new Set([...moving.keys(), ...edges.flatMap(edge => skin.facesAt(edge))])) {
      const element = elements.get(face);
      if (!element) continue;
      const result = movedFace(element, {
        surface: this.faces.surface(face),
        frame: moving.get(face),
        loops: skin.loopsOf(face).map(loop => loop.map(edge => this.faces.pointsOf(edge))),
        spots,
      });
      if (typeof result === 'string') return result;
      changed.set(face, result);
    }
    return this.isFree(changed) ? changed : reasons.crossing;
  }

  /** Whether the changed faces run into no other face, unless they did before. Neighbours only meet at their edges. */
  private isFree(changed: ReadonlyMap<number, Element>): boolean {
    const { elements, skin } = this;
    const { moving } = this.faces;
    const before = (id: number) => elements.get(id)?.D?.[0] as Mesh;
    const after = (id: number) => (changed.get(id)?.D?.[0] as Mesh | undefined) ?? before(id);
    return skin.faces.every(face => {
      if (!changed.has(face)) return true;
      const beside = new Set(skin.edgesOf(face).flatMap(edge => skin.facesAt(edge)));
      return skin.faces.every(
        other =>
          beside.has(other) ||
          (moving.has(face) && moving.get(face) === moving.get(other)) ||
          !areCrossing(after(face), after(other)) ||
          areCrossing(before(face), before(other)),
      );
    });
  }
}
