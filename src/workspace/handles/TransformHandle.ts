// Moves and turns a frame: an origin and three axes. Each use shows the grips that it needs.
import { MathUtils, Matrix4, Vector3 } from 'three';
import { Colors } from '../scene/colors.ts';
import { scene } from '../scene/currentScene.ts';
import type { ViewTouch } from '../scene/types.ts';
import { getLayout } from '../scene/viewportLayout.ts';
import { arc, arrow, Grip, square } from './Grip.ts';
import { HandleBase } from './HandleBase.ts';
import { Limits } from './Limits.ts';
import { canGoAlong, canTurnAbout, stepSize, wayAlong } from './screenWays.ts';
import { Turning } from './Turning.ts';

/** Moves along an axis, slides in the plane across it, or turns about it. */
export type Way = 'move' | 'slide' | 'turn';
export type Axis = 0 | 1 | 2;

const colors = [Colors.AXIS.X, Colors.AXIS.Y, Colors.AXIS.Z] as const;
const shapes = { move: () => arrow(34, 104), slide: () => square(60, 26), turn: () => arc(90) };
/** In pixels: a grip is easy to take when the next one is this far away. */
const enough = 36;
/** On which side of its axes a grip can stand. */
const sides = [
  [1, 1],
  [-1, 1],
  [1, -1],
  [-1, -1],
] as const;
/** How long an arrow can be if it must not turn round. */
const lengths = [
  [1, 1],
  [0.7, 1],
  [0.45, 1],
] as const;
/** How far an arrow moves to the other side. Its head is then the inner end, which needs room for the finger. */
const behind = -163;
// Kept for reuse, because every frame of an orbit needs one.
const shownAxis = new Vector3();
/** Brings the x axis to another one, y to the next and so on. */
const diagonal = new Vector3(1, 1, 1).normalize();

type Side = (typeof sides | typeof lengths)[number];

export class AxisGrip extends Grip {
  readonly way: Way;
  readonly axis: Axis;
  side: Side = sides[0];

  constructor(way: Way, axis: Axis) {
    super(...shapes[way](), colors[axis]);
    this.way = way;
    this.axis = axis;
    // An arrow lies along x, all else across z.
    const steps = way === 'move' ? axis : axis + 1;
    this.shape.quaternion.setFromAxisAngle(diagonal, (steps * 2 * Math.PI) / 3);
  }

  /** An arrow points along its axis from either side, because that is where a positive number leads. */
  standOn(side: Side): void {
    const { shape } = this;
    const isBehind = this.way === 'move' && side[0] < 0;
    this.side = side;
    shape.scale.set(isBehind ? 1 : side[0], side[1], 1);
    shape.position.set(isBehind ? behind : 0, 0, 0).applyQuaternion(shape.quaternion);
    this.locate();
  }
}

export class TransformHandle extends HandleBase<AxisGrip> {
  protected readonly onDrag: (frame: Matrix4, way: Way) => void;
  private readonly doArrowsTell: boolean;
  protected readonly frame = new Matrix4();
  /** Where the frame and the finger were when the finger came down. */
  private readonly first = { frame: new Matrix4(), finger: { locationX: 0, locationY: 0 } };
  private turning?: Turning;
  /** How far the finger has asked to go along the axis or about it, and how far it may. */
  private asked = 0;
  private limits = new Limits();

  /**
   * `onDrag` gets the frame that the finger asks for. Whoever accepts it places the handle there. Arrows that tell
   * something by where they point never turn round.
   */
  constructor(
    ways: Partial<Record<Way, readonly Axis[]>>,
    onDrag: (frame: Matrix4, way: Way) => void,
    doArrowsTell = false,
  ) {
    super(Object.entries(ways).flatMap(([way, axes]) => axes.map(axis => new AxisGrip(way as Way, axis))));
    this.onDrag = onDrag;
    this.doArrowsTell = doArrowsTell;
  }

  place(frame: Matrix4): void {
    this.frame.copy(frame);
    this.obj3d.position.setFromMatrixPosition(frame);
    this.obj3d.quaternion.setFromRotationMatrix(frame);
    this.update();
    scene?.render();
  }

  /** A grip that can't be followed from where the camera looks isn't shown. None changes places under a finger. */
  override update(): void {
    super.update();
    for (const grip of this.grips) {
      const { way, axis, shape } = grip;
      shownAxis.setFromMatrixColumn(this.frame, axis);
      shape.visible = way === 'move' ? canGoAlong(shownAxis) : canTurnAbout(shownAxis);
      if (shape.visible && !this.isHeld) this.makeRoom(grip);
    }
  }

  /** Seen from some sides two grips would lie on each other. One of them then stands on the other side of an axis. */
  private makeRoom(grip: AxisGrip): void {
    const present = grip.side;
    const choice: readonly Side[] = this.doArrowsTell && grip.way === 'move' ? lengths : sides;
    let [best, most] = [present, Number.NEGATIVE_INFINITY];
    for (const side of choice) {
      grip.standOn(side);
      // The present place counts for more. Otherwise a grip would jump to and fro when the view trembles.
      const favour = side === present ? 4 : 0;
      const room = Math.min(enough, this.roomOf(grip) + favour);
      if (room > most) [best, most] = [side, room];
    }
    grip.standOn(best);
  }

  /** The free space around a grip, up to the edges of the view and the grips that are placed already. */
  private roomOf(grip: AxisGrip): number {
    const { width = 0, height = 0 } = getLayout() ?? {};
    const { x, y } = grip.knob;
    let room = 2 * Math.min(x, y, width - x, height - y);
    for (const other of this.grips) {
      if (other === grip) break;
      if (!other.shape.visible) continue;
      room = Math.min(room, other.distanceTo(grip.knob), grip.distanceTo(other.knob));
    }
    return room;
  }

  /** Half a turn about its z axis: x points to the other side. */
  reverseDirection(): void {
    this.onDrag(reversed(this.frame), 'turn');
  }

  protected override grab({ axis }: AxisGrip, { locationX, locationY }: ViewTouch): void {
    const { first, frame } = this;
    first.frame.copy(frame);
    first.finger = { locationX, locationY };
    const center = new Vector3().setFromMatrixPosition(frame);
    this.turning = new Turning(first.finger, center, ...across(frame, axis));
    this.limits = new Limits();
  }

  /** The model can't have the frame that the finger has asked for. Its owner places the handle where it can. */
  refuse(): void {
    this.limits.refuse(this.asked, 0);
  }

  protected override follow({ way, axis }: AxisGrip, finger: ViewTouch): void {
    const { first } = this;
    const next = first.frame.clone();
    const place = new Vector3().setFromMatrixPosition(next);
    let asked: number;
    if (way === 'turn') {
      asked = Math.trunc(this.turning?.follow(finger) ?? 0);
      const turn = new Matrix4().makeRotationAxis(axisOf(next, axis), MathUtils.degToRad(asked));
      next.premultiply(turn).setPosition(place);
    } else {
      const [u, v] = way === 'move' ? [axisOf(next, axis)] : across(next, axis);
      const [a, b] = wayAlong(first.finger, finger, place, u, v);
      asked = inSteps(a);
      place.addScaledVector(u, asked);
      if (v) place.addScaledVector(v, inSteps(b));
      next.setPosition(place);
    }
    if (next.equals(this.frame) || !this.limits.allow(asked)) return;
    this.asked = asked;
    this.onDrag(next, way);
  }
}

/** Written out, because it is exact: two half turns change nothing. */
const halfTurn = new Matrix4().makeScale(-1, -1, 1);
/** The frame after half a turn about its z axis. */
export const reversed = (frame: Matrix4) => frame.clone().multiply(halfTurn);

/** Rounded towards zero. */
const inSteps = (way: number) => Math.trunc(way / stepSize()) * stepSize();
export const axisOf = (frame: Matrix4, axis: number) =>
  new Vector3().setFromMatrixColumn(frame, axis % 3).normalize();
const across = (frame: Matrix4, axis: Axis) => [axisOf(frame, axis + 1), axisOf(frame, axis + 2)] as const;
