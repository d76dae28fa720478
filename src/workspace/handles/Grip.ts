// A part of a handle that a finger can take. All sizes are pixels of the screen.
import {
  type BufferGeometry,
  type ColorRepresentation,
  ConeGeometry,
  CylinderGeometry,
  DoubleSide,
  Line3,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  SphereGeometry,
  TorusGeometry,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { Colors } from '../scene/colors.ts';
import { toScreen } from './screenWays.ts';

const piece = new Line3();
const nearest = new Vector3();

export class Grip {
  readonly shape: Mesh;
  /**
   * Runs through all that is seen of it: a finger beside this line takes the grip. The middle one of its points is where
   * the grip is thickest.
   */
  readonly spine: readonly Vector3[];
  /** The spine in the 3D view, as `locate` has found it. */
  private readonly seen: readonly Vector3[];
  readonly material: MeshBasicMaterial;
  private readonly color: ColorRepresentation;

  constructor(geometry: BufferGeometry, spine: readonly Vector3[], color: ColorRepresentation) {
    // It shows through the model: a handle inside a part must be found.
    this.material = new MeshBasicMaterial({
      color,
      side: DoubleSide,
      depthTest: false,
      transparent: true,
      opacity: 0.85,
    });
    this.shape = new Mesh(geometry, this.material);
    this.spine = spine;
    this.seen = spine.map(point => point.clone());
    this.color = color;
  }

  /** Where a finger takes it, in the world. */
  get middle(): Vector3 {
    const [first = new Vector3()] = this.spine;
    return this.shape.localToWorld(first.clone().lerp(this.spine.at(-1) ?? first, 0.5));
  }

  /** Works out where it is seen. To be called when it or the camera has moved. */
  locate(): void {
    this.seen.forEach((place, i) => {
      toScreen(this.shape.localToWorld(place.copy(this.spine[i] ?? place)));
    });
  }

  /** Where it is thickest, in the 3D view. */
  get knob(): Vector3 {
    return this.seen[this.seen.length >> 1] ?? nearest;
  }

  /** From a place in the 3D view, in pixels. */
  distanceTo(place: Vector3): number {
    let least = Number.POSITIVE_INFINITY;
    this.seen.forEach((end, i) => {
      piece.set(this.seen[i - 1] ?? end, end).closestPointToPoint(place, true, nearest);
      least = Math.min(least, nearest.distanceTo(place));
    });
    return least;
  }

  light(on: boolean): void {
    this.material.color.set(on ? Colors.GENERAL.HIGHLIGHT : this.color);
  }
}

/** An arrow along x. */
export function arrow(from: number, to: number): [BufferGeometry, Vector3[]] {
  const [width, head] = [8, 20];
  const geometry = mergeGeometries([
    new CylinderGeometry(1.5, 1.5, to - head - from).translate(0, (from + to - head) / 2, 0),
    new ConeGeometry(width, head, 24).translate(0, to - head / 2, 0),
  ]).rotateZ(-Math.PI / 2);
  return [geometry, [new Vector3(from), new Vector3(to)]];
}

/** A piece of a ring between x and y, away from both. Its knob shows where to take it. */
export function arc(radius: number): [BufferGeometry, Vector3[]] {
  const [start, length] = [0.535, 0.5];
  const spine = [0, 0.25, 0.5, 0.75, 1].map(share => {
    const angle = start + share * length;
    return new Vector3(Math.cos(angle), Math.sin(angle)).multiplyScalar(radius);
  });
  const middle = radius * Math.SQRT1_2;
  const geometry = mergeGeometries([
    new TorusGeometry(radius, 2, 8, 24, length).rotateZ(start),
    new SphereGeometry(7, 16, 12).translate(middle, middle, 0),
  ]);
  return [geometry, spine];
}

/** Lies in the plane of x and y. */
export function square(middle: number, side: number): [BufferGeometry, Vector3[]] {
  const geometry = new PlaneGeometry(side, side).translate(middle, middle, 0);
  const [low, high] = [middle - side / 4, middle + side / 4];
  return [geometry, [low, middle, high].map(place => new Vector3(place, place))];
}
