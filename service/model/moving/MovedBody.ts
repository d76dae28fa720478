// One body whose faces move: first it shows which faces do, then where their edges go, and then what lies between them.
import type { Mesh } from '../mesh.ts';
import type { Plain } from '../records.ts';
import {
  add,
  cross,
  dot,
  type Frame,
  minus,
  place,
  pointAt,
  pointsOf,
  print,
  size,
  times,
  type Vec3,
} from '../vector.ts';
import { areCrossing } from './crossing.ts';
import { reasons } from './reasons.ts';
import { movedEdge, movedFace } from './reshaped.ts';
import type { Skin } from './Skin.ts';
import { meet, movedHold, type Surface, surfaceOf } from './surfaces.ts';

type Element = Plain<'ElementData'>;

export class MovedBody {
  private readonly elements: ReadonlyMap<number, Element>;
  private readonly skin: Skin;
  private readonly picked: readonly number[];
  private readonly frame: Frame;
  /** The picked faces, and the roundings that they take along. */
  private readonly moving: Set<number>;
  /** Where the points of edges go. Those that are missing stay. */
  private readonly spots = new Map<string, Vec3>();
  private readonly movedEdges = new Set<number>();

  constructor(elements: ReadonlyMap<number, Element>, skin: Skin, picked: readonly number[], frame: Frame) {
    this.elements = elements;
    this.skin = skin;
    this.picked = picked;
    this.frame = frame;
    this.moving = new Set(picked);
  }

  result(): Map<number, Element> | string {
    if (this.picked.every(face => this.isSliding(face))) return new Map();
    return this.takeAlong() ?? this.moveEdges() ?? this.changed();
  }

  /** Whether the surface is the same after the move, as a plane that slides in itself. */
  private isSliding(face: number): boolean {
    return this.pointsOf(face).every(point => this.staysOn(face, point, 1e-6));
  }

  private staysOn(face: number, point: Vec3, tolerance = 1e-4): boolean {
    const there = place(this.frame, point);
    return this.surface(face)
      .holds(point)
      .every(({ of }) => Math.abs(of(there)) < tolerance);
  }

  /** Roundings lead smoothly into the moving face, so they move along. What is beside them has to put up with that. */
  private takeAlong(): string | undefined {
    const { moving, skin } = this;
    // The set grows meanwhile.
    for (const face of moving)
      for (const edge of skin.edgesOf(face))
        for (const beside of skin.facesAt(edge)) {
          if (moving.has(beside)) continue;
          const point = this.middleOf(edge);
          const isSmooth = size(cross(this.normal(face, point), this.normal(beside, point))) < 0.01;
          if (isSmooth ? this.staysOn(beside, point) : this.meeting(point, [face, beside])) continue;
          const { kind } = this.surface(beside);
          if (kind === 'plane') return reasons.plane;
          if (kind === 'round' && !isSmooth) return reasons.round;
          moving.add(beside);
        }
    return moving.size === skin.faces.length && this.picked.length < moving.size ? reasons.round : undefined;
  }

  private middleOf(edge: number): Vec3 {
    const points = this.pointsOf(edge);
    return points[points.length >> 1] ?? [0, 0, 0];
  }

  /** All points of edges that bound moving faces, and then of edges that end there. */
  private moveEdges(): string | undefined {
    const { skin, spots, moving, movedEdges } = this;
    const rims = new Set([...moving].flatMap(face => skin.edgesOf(face)));
    for (const edge of rims) {
      movedEdges.add(edge);
      const ends = this.endsOf(edge);
      for (const point of this.pointsOf(edge)) {
        const key = print(point);
        if (spots.has(key)) continue;
        const faces = ends.get(key) ?? skin.facesAt(edge);
        const spot = this.meeting(point, faces);
        if (!spot)
          return faces.some(face => !moving.has(face) && this.surface(face).kind !== 'plane')
            ? reasons.round
            : reasons.plane;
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
    const points = this.pointsOf(edge);
    const shift = (point: Vec3) => minus(this.spots.get(print(point)) ?? point, point);
    const [first, last] = [shift(points[0] ?? [0, 0, 0]), shift(points.at(-1) ?? [0, 0, 0])];
    const ways = points.map((point, i) => size(minus(point, points[i - 1] ?? point)));
    const length = ways.reduce((sum, way) => sum + way, 0);
    let way = 0;
    for (const [i, point] of points.entries()) {
      way += ways[i] ?? 0;
      if (i === 0 || i === points.length - 1) continue;
      const start = add(point, add(times(first, 1 - way / length), times(last, way / length)));
      const spot = this.meeting(point, this.skin.facesAt(edge), start);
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

  /** Where the surfaces of these faces meet afterwards, near a point where they met before. */
  private meeting(point: Vec3, faces: readonly number[], start?: Vec3): Vec3 | undefined {
    const { frame, moving } = this;
    const movers = faces.filter(face => moving.has(face));
    const along = place(frame, point);
    if (movers.length === faces.length) return along;
    const holds = faces.flatMap(face => {
      const known = this.surface(face).holds(point);
      return moving.has(face) ? known.map(hold => movedHold(hold, frame)) : known;
    });
    return meet(holds, start ?? this.above(point, movers) ?? along);
  }

  /** A plane that turns about a far axis mustn't take its rim with it: the rim goes straight up or down to it. */
  private above(point: Vec3, movers: readonly number[]): Vec3 | undefined {
    if (!movers.every(face => this.surface(face).kind === 'plane')) return undefined;
    const [hold] = movers.flatMap(face => this.surface(face).holds(point));
    if (!hold) return point;
    const [up, { of, up: tilted }] = [hold.up(point), movedHold(hold, this.frame)];
    return minus(point, times(up, of(point) / dot(up, tilted(point))));
  }

  private changed(): Map<number, Element> | string {
    const { elements, skin, spots, frame, moving, movedEdges } = this;
    const changed = new Map<number, Element>();
    const edges = [...movedEdges];
    for (const id of [...edges, ...edges.flatMap(edge => skin.endsOf(edge))]) {
      const element = elements.get(id);
      if (element) changed.set(id, movedEdge(element, spots, frame));
    }
    for (const face of new Set([...moving, ...edges.flatMap(edge => skin.facesAt(edge))])) {
      const element = elements.get(face);
      if (!element) continue;
      const result = movedFace(element, {
        surface: this.surface(face),
        frame: moving.has(face) ? frame : undefined,
        loops: skin.loopsOf(face).map(loop => loop.map(edge => this.pointsOf(edge))),
        spots,
      });
      if (typeof result === 'string') return result;
      changed.set(face, result);
    }
    return this.isFree(changed) ? changed : reasons.crossing;
  }

  /** Whether the changed faces run into no other face, unless they did before. Neighbours only meet at their edges. */
  private isFree(changed: ReadonlyMap<number, Element>): boolean {
    const { elements, skin, moving } = this;
    const before = (id: number) => elements.get(id)?.D?.[0] as Mesh;
    const after = (id: number) => (changed.get(id)?.D?.[0] as Mesh | undefined) ?? before(id);
    return skin.faces.every(face => {
      if (!changed.has(face)) return true;
      const beside = new Set(skin.edgesOf(face).flatMap(edge => skin.facesAt(edge)));
      return skin.faces.every(
        other =>
          beside.has(other) ||
          (moving.has(face) && moving.has(other)) ||
          !areCrossing(after(face), after(other)) ||
          areCrossing(before(face), before(other)),
      );
    });
  }

  private surface(face: number): Surface {
    return surfaceOf(this.elements.get(face) ?? {});
  }

  /** All points of a face or an edge. */
  private pointsOf(id: number): Vec3[] {
    return pointsOf(this.elements.get(id)?.D?.[0]?.V ?? []);
  }

  private normal(face: number, at: Vec3): Vec3 {
    const { V = [], N = [] } = this.elements.get(face)?.D?.[0] ?? {};
    let [place, least] = [0, Infinity];
    for (let i = 0; i < V.length / 3 && least > 1e-12; i += 1) {
      const away =
        ((V[3 * i] ?? 0) - at[0]) ** 2 +
        ((V[3 * i + 1] ?? 0) - at[1]) ** 2 +
        ((V[3 * i + 2] ?? 0) - at[2]) ** 2;
      if (away < least) [place, least] = [i, away];
    }
    return pointAt(N, place);
  }
}
