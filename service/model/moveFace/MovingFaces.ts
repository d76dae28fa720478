// Which faces of a body move, which roundings roll along, and where their surfaces meet afterwards.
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
  size,
  times,
  turn,
  type Vec3,
  WORLD,
} from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import { placesOf } from './places.ts';
import { reasons } from './refusalTexts.ts';
import type { Skin } from './Skin.ts';
import { type Hold, meet, movedHold, type Surface, surfaceOf } from './surfaces.ts';
import { ballOn, isWider } from './touchingBall.ts';

type Element = Plain<'ElementData'>;

export class MovingFaces {
  /** How the picked faces move, and the roundings that they take along. */
  readonly moving: Map<number, Frame>;
  private readonly elements: ReadonlyMap<number, Element>;
  private readonly skin: Skin;
  private readonly picked: readonly number[];
  private readonly frame: Frame;

  constructor(elements: ReadonlyMap<number, Element>, skin: Skin, picked: readonly number[], frame: Frame) {
    this.elements = elements;
    this.skin = skin;
    this.picked = picked;
    this.frame = frame;
    this.moving = new Map(picked.map(face => [face, frame]));
  }

  /** Whether all surfaces are the same after the move, as a plane that slides in itself. */
  get areSliding(): boolean {
    return this.picked.every(face => this.isOn(face, WORLD, this.pointsOf(face), this.frame));
  }

  /**
   * Whether points that move as one frame says lie on a face that moves as another one says. A rounding that was left
   * behind can have them on its other side, where it looks another way.
   */
  private isOn(face: number, own: Frame, points: readonly Vec3[], frame: Frame): boolean {
    const surface = this.surface(face);
    return points.every(point => {
      const there = placeBack(own, place(frame, point));
      return surface
        .holds(point)
        .every(
          ({ height, up }) =>
            Math.abs(height(there)) < 1e-4 && dot(turn(own, up(there)), turn(frame, up(point))) > 0.9,
        );
    });
  }

  /**
   * Roundings lead smoothly into the moving face, so they move along, and so does what continues it in the same plane.
   * What is beside them has to put up with that.
   */
  takeAlong(): string | undefined {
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
          const isContinued = isSmooth && kind === 'plane' && this.surface(face).kind === 'plane';
          if (kind === 'plane' && !isContinued) return reasons.plane;
          const isBent = kind === 'round' && !isSmooth;
          const along = isContinued ? frame : isBent ? undefined : this.alongWith(beside, frame);
          if (!along) return reasons.round;
          moving.set(beside, along);
        }
    const isAll = moving.size === skin.faces.length && this.picked.length < moving.size;
    return isAll || [...moving.keys()].some(face => this.isTorn(face)) ? reasons.round : undefined;
  }

  /** Whether the face no longer leads smoothly into one into which it did. */
  private isTorn(face: number): boolean {
    return this.skin
      .edgesOf(face)
      .some(edge =>
        this.skin
          .facesAt(edge)
          .some(beside => !this.stillTouch(edge, face, beside) && this.isSmooth(edge, face, beside)),
      );
  }

  /** Two faces that lead smoothly into each other do so after the move if one slides or rolls on the other. */
  private stillTouch(edge: number, a: number, b: number): boolean {
    const points = this.pointsOf(edge);
    const [one, other] = [this.moving.get(a) ?? WORLD, this.moving.get(b) ?? WORLD];
    const isRolling = (point: Vec3) => {
      const touch = ballOn(this.surface(b), this.surface(a), point);
      return touch && Math.abs(movedHold(touch.hold, other).height(place(one, touch.ball))) < 1e-4;
    };
    return (
      one === other ||
      this.isOn(b, other, points, one) ||
      this.isOn(a, one, points, other) ||
      points.every(isRolling)
    );
  }

  /** A rounding still touches the faces between which it lies. Where a wall leans or is round, it goes along that. */
  private alongWith(face: number, frame: Frame): Frame | undefined {
    if (!isShift(frame)) return frame;
    const origin = this.rolled(face, frame, 1);
    if (!origin || this.isJumping(face, frame, origin)) return undefined;
    return size(minus(origin, frame.origin)) < 1e-9 ? frame : { ...frame, origin };
  }

  /** Where walls no longer fit around a rounding, it would jump to where they do, as soon as they begin to move. */
  private isJumping(face: number, frame: Frame, origin: Vec3): boolean {
    const [way, own] = [size(frame.origin), size(origin)];
    if (own <= way) return false;
    const early = this.rolled(face, frame, 0.1);
    return !early || size(early) > Math.max(way, own / 2);
  }

  /** Where a rounding is when everything has moved by a share of its way. */
  private rolled(face: number, { origin }: Frame, share: number): Vec3 | undefined {
    const { skin } = this;
    const holds: Hold[] = [];
    for (const edge of skin.edgesOf(face))
      for (const beside of skin.facesAt(edge)) {
        if (beside === face || !this.isSmooth(edge, face, beside)) continue;
        holds.push(...this.pointsOf(edge).flatMap(point => this.touching(face, beside, point, share) ?? []));
      }
    return meet(holds, times(origin, share));
  }

  /** What keeps a rounding on a face beside it, by the ways that the rounding may go. */
  private touching(rounding: number, face: number, point: Vec3, share: number): Hold | undefined {
    const [own, other, moved] = [this.surface(rounding), this.surface(face), this.moving.get(face)];
    const frame = moved && { ...moved, origin: times(moved.origin, share) };
    if (!frame && !isWider(other, own, point)) return undefined;
    const touch = ballOn(other, own, point);
    if (touch) {
      const { height, up } = movedHold(touch.hold, frame ?? WORLD);
      return { height: way => height(add(touch.ball, way)), up: way => up(add(touch.ball, way)) };
    }
    const [hold] = other.kind === 'plane' ? other.holds(point) : [];
    const normal = hold?.up(point) ?? this.normal(rounding, point);
    const raised = dot(normal, frame?.origin ?? [0, 0, 0]);
    return { height: way => dot(normal, way) - raised, up: () => normal };
  }

  private isSmooth(edge: number, a: number, b: number): boolean {
    const point = this.middleOf(edge);
    return size(cross(this.normal(a, point), this.normal(b, point))) < 0.01;
  }

  private middleOf(edge: number): Vec3 {
    const points = this.pointsOf(edge);
    return points[points.length >> 1] ?? [0, 0, 0];
  }

  /** Where the surfaces of these faces meet afterwards, near a point where they met before. */
  meeting(point: Vec3, faces: readonly number[]): Vec3 | undefined {
    const holds = this.holdsAt(point, faces);
    // Mostly one face takes the point along, and the others allow that.
    const frames = new Set(faces.map(face => this.moving.get(face)));
    const taken = [...frames].flatMap(frame => (frame ? [place(frame, point)] : []));
    const spot = taken.find(there => holds.every(({ height }) => Math.abs(height(there)) < 1e-6));
    if (spot) return spot;
    const wall = this.wallAt(point, faces);
    const near = this.above(point, faces) ?? wall?.start ?? taken[0] ?? point;
    return (wall && meet([...holds, wall.upright], near)) ?? meet(holds, near);
  }

  /** The same, but nearest to a start that is known to be better. */
  meetingNear(start: Vec3, point: Vec3, faces: readonly number[]): Vec3 | undefined {
    return meet(this.holdsAt(point, faces), start);
  }

  private holdsAt(point: Vec3, faces: readonly number[]): Hold[] {
    return faces.flatMap(face => {
      const [known, frame] = [this.surface(face).holds(point), this.moving.get(face)];
      return frame ? known.map(hold => movedHold(hold, frame)) : known;
    });
  }

  /**
   * One round wall keeps its straight sides, or else it would be twisted. It is the largest one, unless the edge goes around
   * a narrower one, as that of a hole across a shaft does.
   */
  private wallAt(point: Vec3, faces: readonly number[]): { start: Vec3; upright: Hold } | undefined {
    const areaOf = (face: number) => this.elements.get(face)?.A?.Geometry?.Area ?? 0;
    const radius = (face = 0) => this.surface(face).around?.(point)[2] ?? 0;
    const walls = faces.filter(face => this.surface(face).upright).sort((a, b) => areaOf(b) - areaOf(a));
    const wall = walls.find(face => radius(face) < radius(walls[0]) - 1e-3) ?? walls[0];
    if (wall === undefined) return undefined;
    const [hold, frame] = [this.surface(wall).upright?.(point), this.moving.get(wall) ?? WORLD];
    return hold && { start: place(frame, point), upright: movedHold(hold, frame) };
  }

  /** A plane that turns about a far axis mustn't take its rim with it: the rim goes straight up or down to it. */
  private above(point: Vec3, faces: readonly number[]): Vec3 | undefined {
    const movers = faces.filter(face => this.moving.has(face));
    const [hold] = movers.flatMap(face => this.surface(face).holds(point));
    if (!hold || !movers.every(face => this.surface(face).kind === 'plane')) return undefined;
    const [up, { height, up: tilted }] = [hold.up(point), movedHold(hold, this.frame)];
    return minus(point, times(up, height(point) / dot(up, tilted(point))));
  }

  surface(face: number): Surface {
    return surfaceOf(this.elements.get(face) ?? {});
  }

  /** All points of a face or an edge. */
  pointsOf(id: number): readonly Vec3[] {
    return placesOf(this.elements.get(id)?.D?.[0]?.V ?? []);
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
