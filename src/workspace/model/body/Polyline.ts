import { Box3, BufferAttribute, BufferGeometry, type Ray, Vector3 } from 'three';
import { roomIn } from '../../scene/materials/EdgeMaterial.ts';
import { boxAround, setBounds } from './boxAround.ts';
import { type DisplayRecord, positionsOf } from './displayRecords.ts';
import { indexArray } from './indexBuffers.ts';

const [from, to] = [new Vector3(), new Vector3()];
const line = new Box3();

/** One drawn piece of an edge. Like `Triangles` it hands its points over to the body. */
export class Polyline {
  private points: Float32Array;
  private start = 0;
  readonly length: number;
  private own: BufferGeometry | null = null;

  constructor(record: DisplayRecord) {
    this.points = positionsOf(record);
    this.length = this.points.length;
  }

  get position(): Float32Array {
    const { points, start, length } = this;
    return points.length === length ? points : points.subarray(start, start + length);
  }

  get geometry(): BufferGeometry {
    this.own ??= segments([this], this.position);
    return this.own;
  }

  isNear(ray: Ray, distance: number): boolean {
    const { points, start, length } = this;
    for (let at = start; at < start + length - 3; at += 3) {
      from.fromArray(points, at);
      to.fromArray(points, at + 3);
      if (ray.distanceSqToSegment(from, to) <= distance * distance) return true;
    }
    return false;
  }

  moveTo(points: Float32Array, start: number): void {
    this.points = points;
    this.start = start;
    this.own = null;
  }
}

/** Puts polylines together into one geometry of segments, which keeps their points from then on. */
export function mergePolylines(lines: readonly Polyline[]): BufferGeometry {
  let at = 0;
  for (const line of lines) at += line.length;
  const position = new Float32Array(at);
  at = 0;
  for (const line of lines) {
    position.set(line.position, at);
    line.moveTo(position, at);
    at += line.length;
  }
  return segments(lines, position);
}

/** The lines' points stand one behind the other in `position`. */
function segments(lines: readonly Polyline[], position: Float32Array): BufferGeometry {
  const points = position.length / 3;
  const drawn = lines.filter(line => line.length > 0);
  const index = indexArray(2 * (points - drawn.length), points);
  let [at, first] = [0, 0];
  for (const line of drawn) {
    const last = first + line.length / 3 - 1;
    for (let point = first; point < last; point++) {
      index[at++] = point;
      index[at++] = point + 1;
    }
    first = last + 1;
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(position, 3));
  setBounds(geometry, position);
  geometry.setAttribute('room', new BufferAttribute(roomsOf(drawn, geometry.boundingBox ?? new Box3()), 1));
  return geometry.setIndex(new BufferAttribute(index, 1));
}

/** A line has as much room as the body, or less if the line itself is small. */
function roomsOf(lines: readonly Polyline[], body: Box3): Float32Array {
  const rooms = new Float32Array(lines.reduce((sum, { length }) => sum + length / 3, 0));
  const most = roomIn(body);
  let at = 0;
  for (const { position, length } of lines) {
    const { min, max } = boxAround([position], line);
    rooms.fill(Math.min(most, min.distanceTo(max)), at, at + length / 3);
    at += length / 3;
  }
  return rooms;
}
