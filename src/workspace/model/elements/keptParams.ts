// What edges and vertices keep of their geometry. A large model has hundreds of thousands of them, and an object for
// each of their points would give the garbage collector a third more to carry while the model loads.
import { Vector3 } from 'three';
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import type { GeomType } from '../../scene/enums.ts';
import type { ElementParams, Triple } from '../../scene/types.ts';

/** Thousands of pieces share an array. */
const room = 1 << 16;
let shared = new Float64Array();
let end = 0;

/** A range of a shared array. Unknown numbers are NaN. */
class KeptNumbers {
  [name: string]: unknown;
  protected readonly numbers: Float64Array;
  protected readonly start: number;

  constructor(length: number) {
    if (end + length > shared.length) {
      shared = new Float64Array(room).fill(Number.NaN);
      end = 0;
    }
    this.numbers = shared;
    this.start = end;
    end += length;
  }

  protected number(at: number): number | undefined {
    const number = this.numbers[this.start + at] as number;
    return Number.isNaN(number) ? undefined : number;
  }

  protected triple(at: number): Triple | undefined {
    const [x, y, z] = [this.number(at), this.number(at + 1), this.number(at + 2)];
    return x === undefined ? undefined : [x, y ?? 0, z ?? 0];
  }
}

export class VertexParams extends KeptNumbers {
  constructor(attribute: Node<'AttributeData'> | undefined) {
    super(3);
    ModelDataReader.copyPoint(attribute, this.numbers, this.start);
  }

  get known(): boolean {
    return this.number(0) !== undefined;
  }
  get point(): Triple | undefined {
    return this.triple(0);
  }
  set point(point: Triple | undefined) {
    if (point) this.numbers.set(point, this.start);
  }
  get position(): Vector3 {
    return new Vector3(...(this.point ?? []));
  }
}

/** Where each begins in an edge's range. `copyGeom` and `copyArc` each bring theirs one behind another in this order. */
const at = {
  type: 0,
  length: 1,
  startPoint: 2,
  endPoint: 5,
  middlePoint: 8,
  startVector: 11,
  endVector: 14,
  startAngle: 17,
  endAngle: 18,
  radius: 19,
  centerPoint: 20,
  end: 23,
};

export class EdgeParams extends KeptNumbers implements ElementParams {
  constructor(
    type: number | undefined,
    geom: Node<'GeomData'> | undefined,
    arc: Node<'AttributeArcData'> | undefined,
  ) {
    super(at.end);
    if (type !== undefined) this.numbers[this.start + at.type] = type;
    ModelDataReader.copyGeom(geom, this.numbers, this.start + at.length);
    ModelDataReader.copyArc(arc, this.numbers, this.start + at.startAngle);
  }

  get type() {
    return this.number(at.type) as GeomType | undefined;
  }
  get length() {
    return this.number(at.length);
  }
  get radius() {
    return this.number(at.radius);
  }
  get startAngle() {
    return this.number(at.startAngle);
  }
  get endAngle() {
    return this.number(at.endAngle);
  }
  get startPoint() {
    return this.triple(at.startPoint);
  }
  get endPoint() {
    return this.triple(at.endPoint);
  }
  get middlePoint() {
    return this.triple(at.middlePoint);
  }
  get centerPoint() {
    return this.triple(at.centerPoint);
  }
  get startVector() {
    return this.triple(at.startVector);
  }
  get endVector() {
    return this.triple(at.endVector);
  }
}
