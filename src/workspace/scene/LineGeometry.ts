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
  /** The points of everything that the geometry was filled with. */
  readonly rayGeometry = { vertices: [] as Vector3[] };

  override setPositions(points: Numbers): this {
    const segments = joinNeighbours(points);
    super.setPositions(segments);
    if (segments.length > 0) this.keep(points, 3);
    return this;
  }

  /** Start and end of each segment in turn. */
  setPositionsSegmented(segments: Numbers): this {
    super.setPositions(new Float32Array(segments));
    this.keep(segments, 6);
    if (segments.length > 0) this.rayGeometry.vertices.push(pointAt(segments, segments.length - 3));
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

  private keep(numbers: Numbers, step: number): void {
    for (let at = 0; at < numbers.length; at += step) this.rayGeometry.vertices.push(pointAt(numbers, at));
  }
}

const pointAt = (numbers: Numbers, at: number) => new Vector3().fromArray(numbers as number[], at);

/** Triples a, b, c become the pairs a b, b c. */
function joinNeighbours(triples: Numbers): Float32Array {
  const pairs = new Float32Array(Math.max(0, triples.length / 3 - 1) * 6);
  for (let at = 0; at < pairs.length; at += 1) {
    const segment = Math.floor(at / 6);
    pairs[at] = triples[segment * 3 + (at % 6)] ?? 0;
  }
  return pairs;
}
