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

export class EdgeParams extends KeptNumbers implements ElementParams {
  constructor(
    type: number | undefined,
    geom: Node<'GeomData'> | undefined,
    arc: Node<'AttributeArcData'> | undefined,
  ) {
    super(23);
    if (type !== undefined) this.numbers[this.start] = type;
    ModelDataReader.copyGeom(geom, this.numbers, this.start + 1);
    ModelDataReader.copyArc(arc, this.numbers, this.start + 17);
  }

  get type() {
    return this.number(0) as GeomType | undefined;
  }
  get length() {
    return this.number(1);
  }
  get radius() {
    return this.number(19);
  }
  get startAngle() {
    return this.number(17);
  }
  get endAngle() {
    return this.number(18);
  }
  get startPoint() {
    return this.triple(2);
  }
  get endPoint() {
    return this.triple(5);
  }
  get middlePoint() {
    return this.triple(8);
  }
  get centerPoint() {
    return this.triple(20);
  }
  get startVector() {
    return this.triple(11);
  }
  get endVector() {
    return this.triple(14);
  }
}
