import { BufferAttribute, BufferGeometry } from 'three';
import { boxAround } from './boxAround.ts';
import { type DisplayRecord, positionsOf } from './displayRecords.ts';
import { indexArray } from './indexBuffers.ts';
import { moveTo } from './Triangles.ts';

/** One drawn piece of an edge. Like `Triangles` it hands its points over to the body. */
export class Polyline {
  position: Float32Array;
  private own: BufferGeometry | null = null;

  constructor(record: DisplayRecord) {
    this.position = positionsOf(record);
  }

  get geometry(): BufferGeometry {
    this.own ??= segments([this], this.position);
    return this.own;
  }
}

/** Puts polylines together into one geometry of segments, which keeps their points from then on. */
export function mergePolylines(lines: readonly Polyline[]): BufferGeometry {
  const position = new Float32Array(lines.reduce((sum, line) => sum + line.position.length, 0));
  let at = 0;
  for (const line of lines) {
    line.position = moveTo(position, at, line.position);
    at += line.position.length;
  }
  return segments(lines, position);
}

/** The lines' points stand one behind the other in `position`. */
function segments(lines: readonly Polyline[], position: Float32Array): BufferGeometry {
  const points = position.length / 3;
  const drawn = lines.filter(line => line.position.length > 0);
  const index = indexArray(2 * (points - drawn.length), points);
  let [at, first] = [0, 0];
  for (const line of drawn) {
    const last = first + line.position.length / 3 - 1;
    for (let point = first; point < last; point++) {
      index[at++] = point;
      index[at++] = point + 1;
    }
    first = last + 1;
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(position, 3));
  geometry.boundingBox = boxAround([position]);
  return geometry.setIndex(new BufferAttribute(index, 1));
}
