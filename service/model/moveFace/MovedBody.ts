// One body whose faces move: first it is clear which of them do, then where their edges go, and then what lies between them.
import type { Mesh } from '../geometry/mesh.ts';
import { add, type Frame, minus, size, times, type Vec3 } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import { areCrossing, isOnFace } from './crossing.ts';
import { MovingFaces } from './MovingFaces.ts';
import { movedEdge, movedFace } from './movedPieces.ts';
import { nameOf, placesOf } from './places.ts';
import { reasons } from './refusalTexts.ts';
import type { Skin } from './Skin.ts';

type Element = Plain<'ElementData'>;

export class MovedBody {
  private readonly elements: ReadonlyMap<number, Element>;
  private readonly skin: Skin;
  private readonly frame: Frame;
  private readonly faces: MovingFaces;
  /** Where the points of edges go, by their names. Those that are missing stay. */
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

  /** The corners of moving faces, and then all edges that end there. */
  private moveEdges(): string | undefined {
    const { faces, skin, spots, movedEdges } = this;
    const rims = [...faces.moving.keys()].flatMap(face => skin.edgesOf(face));
    const corners = new Set(rims.flatMap(edge => skin.endsOf(edge)));
    for (const corner of corners) {
      const [point = [0, 0, 0]] = placesOf(this.elements.get(corner)?.A?.Point ?? []);
      const around = [...new Set(skin.edgesFrom(corner).flatMap(edge => skin.facesAt(edge)))];
      const spot = faces.meeting(point, around);
      if (!spot) return this.blame(around);
      spots.set(nameOf(point), spot);
    }
    for (const edge of [...rims, ...[...corners].flatMap(corner => skin.edgesFrom(corner))]) {
      if (movedEdges.has(edge)) continue;
      movedEdges.add(edge);
      const points = faces.pointsOf(edge);
      const after = this.edgeAfter(points, skin.facesAt(edge));
      for (const [i, point] of points.entries()) {
        const spot = spots.get(nameOf(point)) ?? after[i];
        if (!spot) return this.blame(skin.facesAt(edge));
        spots.set(nameOf(point), spot);
      }
    }
    return undefined;
  }

  private blame(faces: readonly number[]): string {
    const isBent = (face: number) =>
      !this.faces.moving.has(face) && this.faces.surface(face).kind !== 'plane';
    return faces.some(isBent) ? reasons.round : reasons.corner;
  }

  /**
   * An edge goes where its two faces take it. If another face keeps an end of it from that, its points spread out anew
   * between the ends.
   */
  private edgeAfter(points: readonly Vec3[], faces: readonly number[]): (Vec3 | undefined)[] {
    const taken = points.map(point => this.faces.meeting(point, faces));
    const shiftAt = (place: number): Vec3 => {
      const point = points.at(place) ?? [0, 0, 0];
      return minus(this.spots.get(nameOf(point)) ?? point, point);
    };
    const [first, last] = [shiftAt(0), shiftAt(-1)];
    const isTaken = (place: number, shift: Vec3) => {
      const [point, spot] = [points.at(place), taken.at(place)];
      return point && spot && size(minus(add(point, shift), spot)) < 1e-6;
    };
    if (isTaken(0, first) && isTaken(-1, last)) return taken;
    const ways = points.map((point, i) => size(minus(point, points[i - 1] ?? point)));
    const length = ways.reduce((sum, way) => sum + way, 0);
    let way = 0;
    return points.map((point, i) => {
      way += ways[i] ?? 0;
      const shift = add(times(first, 1 - way / length), times(last, way / length));
      return this.faces.meetingNear(add(point, shift), point, faces);
    });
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
