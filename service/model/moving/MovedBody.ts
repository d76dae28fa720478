// One body whose faces move: first it shows which faces do, then where their edges go, and then what lies between them.
import type { Mesh } from '../mesh.ts';
import type { Plain } from '../records.ts';
import {
  add,
  cross,
  dot,
  type Frame,
  isShift,
  minus,
  place,
  placeBack,
  pointAt,
  pointsOf,
  print,
  size,
  times,
  type Vec3,
  WORLD,
} from '../vector.ts';
import { areCrossing } from './crossing.ts';
import { reasons } from './reasons.ts';
import { movedEdge, movedFace } from './reshaped.ts';
import type { Skin } from './Skin.ts';
import { type Hold, meet, movedHold, type Surface, surfaceOf } from './surfaces.ts';

type Element = Plain<'ElementData'>;

export class MovedBody {
  private readonly elements: ReadonlyMap<number, Element>;
  private readonly skin: Skin;
  private readonly picked: readonly number[];
  private readonly frame: Frame;
  /** How the picked faces move, and the roundings that they take along. */
  private readonly moving: Map<number, Frame>;
  /** Where the points of edges go. Those that are missing stay. */
  private readonly spots = new Map<string, Vec3>();
  private readonly movedEdges = new Set<number>();

  constructor(elements: ReadonlyMap<number, Element>, skin: Skin, picked: readonly number[], frame: Frame) {
    this.elements = elements;
    this.skin = skin;
    this.picked = picked;
    this.frame = frame;
    this.moving = new Map(picked.map(face => [face, frame]));
  }

  result(): Map<number, Element> | string {
    if (this.picked.every(face => this.isSliding(face))) return new Map();
    return this.takeAlong() ?? this.moveEdges() ?? this.changed();
  }

  /** Whether the surface is the same after the move, as a plane that slides in itself. */
  private isSliding(face: number): boolean {
    return this.isOn(face, WORLD, this.pointsOf(face), this.frame);
  }

  /** Whether points that move as one frame says lie on a face that moves as another one says. */
  private isOn(face: number, own: Frame, points: readonly Vec3[], frame: Frame): boolean {
    const surface = this.surface(face);
    return points.every(point => {
      const there = placeBack(own, place(frame, point));
      return surface.holds(point).every(({ of }) => Math.abs(of(there)) < 1e-4);
    });
  }

  /** Roundings lead smoothly into the moving face, so they move along. What is beside them has to put up with that. */
  private takeAlong(): string | undefined {
    const { moving, skin } = this;
    // More of them join meanwhile.
    for (const [face, frame] of moving)
      for (const edge of skin.edgesOf(face))
        for (const beside of skin.facesAt(edge)) {
          if (moving.has(beside)) continue;
          const isSmooth = this.isSmooth(edge, face, beside);
          if (
            isSmooth ? this.stillTouch(edge, face, beside) : this.meeting(this.middleOf(edge), [face, beside])
          )
            continue;
          const { kind } = this.surface(beside);
          if (kind === 'round' && !isSmooth) return reasons.round;
          const along = kind === 'plane' ? undefined : this.alongWith(beside, frame);
          if (!along) return reasons.plane;
          moving.set(beside, along);
        }
    const isTorn = [...moving.keys()].some(face =>
      skin
        .edgesOf(face)
        .some(edge =>
          skin
            .facesAt(edge)
            .some(beside => this.isSmooth(edge, face, beside) && !this.stillTouch(edge, face, beside)),
        ),
    );
    const isAll = moving.size === skin.faces.length && this.picked.length < moving.size;
    return isTorn || isAll ? reasons.round : undefined;
  }

  /** Two faces that lead smoothly into each other do so after the move if one slides on the other. */
  private stillTouch(edge: number, a: number, b: number): boolean {
    const points = this.pointsOf(edge);
    const [one, other] = [this.moving.get(a) ?? WORLD, this.moving.get(b) ?? WORLD];
    return one === other || this.isOn(b, other, points, one) || this.isOn(a, one, points, other);
  }

  /** A rounding still touches the faces between which it lies. Where a wall leans, it goes along that. */
  private alongWith(face: number, frame: Frame): Frame | undefined {
    if (!isShift(frame)) return frame;
    const { moving, skin } = this;
    const holds = skin.edgesOf(face).flatMap(edge =>
      skin.facesAt(edge).flatMap((beside): Hold[] => {
        const isKnown = moving.has(beside) || this.surface(beside).kind === 'plane';
        if (beside === face || !isKnown || !this.isSmooth(edge, face, beside)) return [];
        return this.pointsOf(edge).map(point => {
          const normal = this.normal(face, point);
          const height = dot(normal, moving.get(beside)?.origin ?? [0, 0, 0]);
          return { of: way => dot(normal, way) - height, up: () => normal };
        });
      }),
    );
    const origin = meet(holds, frame.origin);
    return origin && (size(minus(origin, frame.origin)) < 1e-9 ? frame : { ...frame, origin });
  }

  private isSmooth(edge: number, a: number, b: number): boolean {
    const point = this.middleOf(edge);
    return size(cross(this.normal(a, point), this.normal(b, point))) < 0.01;
  }

  private middleOf(edge: number): Vec3 {
    const points = this.pointsOf(edge);
    return points[points.length >> 1] ?? [0, 0, 0];
  }

  /** All points of edges that bound moving faces, and then of edges that end there. */
  private moveEdges(): string | undefined {
    const { skin, spots, moving, movedEdges } = this;
    const rims = new Set([...moving.keys()].flatMap(face => skin.edgesOf(face)));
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
    const frames = faces.map(face => this.moving.get(face));
    const [frame = this.frame] = frames.filter(known => known !== undefined);
    const along = place(frame, point);
    if (frames.every(known => known === frame)) return along;
    const holds = faces.flatMap((face, i) => {
      const [known, own] = [this.surface(face).holds(point), frames[i]];
      return own ? known.map(hold => movedHold(hold, own)) : known;
    });
    return meet(holds, start ?? this.above(point, faces) ?? along);
  }

  /** A plane that turns about a far axis mustn't take its rim with it: the rim goes straight up or down to it. */
  private above(point: Vec3, faces: readonly number[]): Vec3 | undefined {
    const movers = faces.filter(face => this.moving.has(face));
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
    for (const face of new Set([...moving.keys(), ...edges.flatMap(edge => skin.facesAt(edge))])) {
      const element = elements.get(face);
      if (!element) continue;
      const result = movedFace(element, {
        surface: this.surface(face),
        frame: moving.get(face),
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
          (moving.has(face) && moving.get(face) === moving.get(other)) ||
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
