import { type BufferGeometry, Vector3 } from 'three';
import { LineSegmentsGeometry } from 'three/addons/lines/LineSegmentsGeometry.js';

type Numbers = ArrayLike<number>;

interface LineObject {
  geometry: BufferGeometry | { vertices: readonly Vector3[] };
}

/** The geometry of a wide line, filled from a polyline or from separate segments. */
export class LineGeometry extends LineSegmentsGeometry {
  override readonly type: string = 'LineGeometry';
  readonly isLineGeometry = true;

  /**
   * The line's points, for callers that look for them. They are read only when asked for, because a sketch has
   * thousands. Not called yet.
   */
  get rayGeometry(): { vertices: Vector3[] } {
    const { instanceStart: starts, instanceEnd: ends } = this.attributes;
    if (!starts || !ends || starts.count === 0) return { vertices: [] };
    const vertices = Array.from({ length: starts.count }, (_, i) =>
      new Vector3().fromBufferAttribute(starts, i),
    );
    return { vertices: [...vertices, new Vector3().fromBufferAttribute(ends, ends.count - 1)] };
  }

  override setPositions(points: Numbers): this {
    super.setPositions(joinNeighbours(points));
    return this;
  }

  /** Start and end of each segment in turn. */
  setPositionsSegmented(segments: Numbers): this {
    super.setPositions(new Float32Array(segments));
    return this;
  }

  /** A colour for each point of a polyline. */
  override setColors(colors: Numbers): this {
    super.setColors(joinNeighbours(colors));
    return this;
  }

  fromLine({ geometry }: LineObject): this {
    return this.setPositions(
      'vertices' in geometry
        ? geometry.vertices.flatMap(({ x, y, z }) => [x, y, z])
        : (geometry.getAttribute('position')?.array ?? []),
    );
  }
}

/** Triples a, b, c become the pairs a b, b c. */
function joinNeighbours(triples: Numbers): Float32Array {
  const pairs = new Float32Array(Math.max(0, triples.length / 3 - 1) * 6);
  for (let at = 0; at < pairs.length; at += 1) {
    const segment = Math.floor(at / 6);
    pairs[at] = triples[segment * 3 + (at % 6)] ?? 0;
  }
  return pairs;
}
