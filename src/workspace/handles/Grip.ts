// What a finger can take hold of. All sizes are pixels of the screen.
import {
  type BufferGeometry,
  type ColorRepresentation,
  ConeGeometry,
  CylinderGeometry,
  DoubleSide,
  Mesh,
  MeshBasicMaterial,
  PlaneGeometry,
  SphereGeometry,
  TorusGeometry,
  Vector3,
} from 'three';
import { mergeGeometries } from 'three/addons/utils/BufferGeometryUtils.js';
import { Colors } from '../scene/colors.ts';

export class Grip {
  readonly shape: Mesh;
  /** Runs through its middle: a finger beside this line takes the grip. */
  readonly spine: readonly Vector3[];
  readonly material: MeshBasicMaterial;
  private readonly color: ColorRepresentation;

  constructor(geometry: BufferGeometry, spine: readonly Vector3[], color: ColorRepresentation) {
    // Seen through the model: a handle inside a part must be found.
    this.material = new MeshBasicMaterial({
      color,
      side: DoubleSide,
      depthTest: false,
      transparent: true,
      opacity: 0.85,
    });
    this.shape = new Mesh(geometry, this.material);
    this.spine = spine;
    this.color = color;
  }

  light(on: boolean): void {
    this.material.color.set(on ? Colors.GENERAL.HIGHLIGHT : this.color);
  }
}

/** Points along x. */
export function arrow(from: number, to: number): [BufferGeometry, Vector3[]] {
  const [width, head] = [8, 20];
  const geometry = mergeGeometries([
    new CylinderGeometry(1.5, 1.5, to - head - from).translate(0, (from + to - head) / 2, 0),
    new ConeGeometry(width, head, 24).translate(0, to - head / 2, 0),
  ]).rotateZ(-Math.PI / 2);
  return [geometry, [new Vector3((from + to) / 2), new Vector3(to)]];
}

/** A quarter of a ring about x, from y to z. Its knob shows where to take it. */
export function quarterRing(radius: number): [BufferGeometry, Vector3[]] {
  const at = (angle: number) => new Vector3(0, Math.cos(angle), Math.sin(angle)).multiplyScalar(radius);
  const { x, y, z } = at(Math.PI / 4);
  const geometry = mergeGeometries([
    new TorusGeometry(radius, 2, 8, 24, Math.PI / 2).rotateY(Math.PI / 2).rotateX(Math.PI / 2),
    new SphereGeometry(7, 16, 12).translate(x, y, z),
  ]);
  return [geometry, [0.2, 0.5, 0.8].map(share => at((share * Math.PI) / 2))];
}

/** Stands in the plane of y and z. */
export function square(middle: number, side: number): [BufferGeometry, Vector3[]] {
  const geometry = new PlaneGeometry(side, side).rotateY(Math.PI / 2).translate(0, middle, middle);
  return [geometry, [new Vector3(0, middle, middle)]];
}
