import { Matrix4, Vector3 } from 'three';
import { scene } from '../scene/currentScene.ts';
import type { ViewTouch } from '../scene/types.ts';
import { pixelSize } from '../scene/viewportLayout.ts';
import type { Grip } from './Grip.ts';
import { Limits } from './Limits.ts';
import { canGoAlong, isInView, stepSize, wayAlong } from './screenWays.ts';
import { arrowLength, ValueHandle, type ValueOptions } from './ValueHandle.ts';

/** Pixels to the side, and a share of the distance. */
type Point = readonly [side: number, share: number];
type Line = readonly [Point, Point];

const bar = (left: number, right: number, share: number): Line => [
  [left, share],
  [right, share],
];
const along: Line = [
  [0, 0],
  [0, 1],
];
interface Look {
  /** How far beside the distance it stands, in pixels. */
  aside: number;
  lines: readonly Line[];
}
const looks = {
  /** Stands beside what it measures. */
  dimension: { aside: 40, lines: [bar(-40, 6, 0), bar(-40, 6, 1), along] },
  /** Leads from a curve to its copy. */
  offset: { aside: 0, lines: [bar(-12, 12, 0), bar(-12, 12, 1), along] },
  radius: { aside: 0, lines: [along] },
} satisfies Record<string, Look>;

export interface DistancePlace {
  origin: Vector3;
  direction: Vector3;
  /** Of the plane that the handle lies in. */
  normal: Vector3;
  value: number;
  /**
   * How far the arrow moves while the value grows by one. Left out, it is found from where the handle is placed for
   * other values. The arc of a rounded corner, for one, comes nearer to the centre.
   */
  travel?: number;
}

/** Where a value grows much faster than its arrow moves, the arrow stays behind the finger. */
const leastTravel = 0.1;

/** A distance from a point along a direction. */
export class DistanceHandle extends ValueHandle {
  protected readonly unit = 'mm';
  private readonly look: Look;
  private travel = 1;
  private known?: DistancePlace;
  /** The distance from the arrow to the finger that drags it. */
  private gap = 0;
  private limits = new Limits();
  /** 1 if the arrow points along the direction, -1 if against it. It doesn't turn under a finger. */
  private pointing = 1;

  constructor(look: keyof typeof looks, options: ValueOptions) {
    super(options);
    this.look = looks[look];
  }

  /** Shows a value where the model has it. A drag goes on from there. */
  place({ origin, direction, normal, value, travel }: DistancePlace): void {
    const next = { origin: origin.clone(), direction: direction.clone().normalize(), normal, value };
    const { known } = this;
    if (known && known.value !== value)
      this.travel = endOf(next).sub(endOf(known)).dot(next.direction) / (value - known.value) || this.travel;
    else if (travel) this.travel = travel;
    this.known = next;
    // The kernel answers late: its value would pull the arrow back under the finger.
    if (!this.isHeld) this.value = value;
    this.update();
    scene?.render();
  }

  /** The model can't have the value that was asked for: the handle goes back to the last one that it could. */
  refuse(): void {
    const { known, value } = this;
    if (!known) return;
    this.limits.refuse(value, known.value);
    this.value = known.value;
    this.update();
    scene?.render();
  }

  protected override grab(_: Grip, finger: ViewTouch): void {
    const { known, value } = this;
    if (!known) return;
    this.gap = wayTo(finger, known) - this.travel * (value - known.value);
    this.limits = new Limits();
  }

  protected override follow(_: Grip, finger: ViewTouch): void {
    const { known, travel, gap, limits } = this;
    if (!known) return;
    const pace = Math.sign(travel) * Math.max(Math.abs(travel), leastTravel);
    const value = known.value + (wayTo(finger, known) - gap) / pace;
    const wanted = Math.floor(value / stepSize()) * stepSize();
    this.want(limits.allow(wanted) ? wanted : known.value);
  }

  protected draw(): void {
    const { known, value, look, obj3d } = this;
    if (!known || !scene) return;
    const { direction, normal } = known;
    const pixel = pixelSize(scene.camera);
    const side = direction.clone().cross(normal).normalize();
    obj3d.quaternion.setFromRotationMatrix(new Matrix4().makeBasis(side, direction, normal));
    obj3d.position
      .copy(endOf(known))
      .addScaledVector(direction, this.travel * (value - known.value) - value)
      .addScaledVector(side, look.aside * pixel);

    const length = value / pixel;
    this.lines.draw(look.lines.map(line => line.map(([x, share]) => new Vector3(x, share * length))));
    this.arrow.shape.visible = canGoAlong(direction);
    this.arrow.shape.position.set(0, length, 0);
    const way = value < 0 ? -1 : 1;
    if (!this.isHeld) {
      const tip = obj3d.position.clone().addScaledVector(direction, value + way * arrowLength * pixel);
      // No finger could take an arrow that lies beyond the edge of the view.
      this.pointing = isInView(tip) ? way : -way;
    }
    this.arrow.shape.rotation.z = this.pointing * (Math.PI / 2);
    // On a short distance there is no room for the number beside the arrow.
    const place = Math.abs(length) > 70 ? length / 2 : -24 * way;
    this.labelPlace.set(this.pointing === way ? 0 : 40, place, 0);
  }
}

const wayTo = (finger: ViewTouch, known: DistancePlace) =>
  wayAlong(undefined, finger, endOf(known), known.direction)[0];

const endOf = ({ origin, direction, value }: DistancePlace) =>
  origin.clone().addScaledVector(direction, value);
