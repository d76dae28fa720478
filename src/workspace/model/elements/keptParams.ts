// What edges and vertices keep of their geometry. A large model has hundreds of thousands of them, and an object for
// each of their points would give the garbage collector a third more to carry while the model loads.
import { Vector3 } from 'three';
import type { GeomType } from '../../scene/enums.ts';
import type { ElementParams, Triple } from '../../scene/types.ts';

/** Thousands of pieces share an array. */
const room = 1 << 16;
let shared = new Float64Array();
let end = 0;

/** A stretch of a shared array. What isn't known reads NaN there. */
class KeptNumbers {
  [name: string]: unknown;
  private readonly numbers: Float64Array;
  private readonly start: number;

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

  protected keep(at: number, number: number | undefined): void {
    if (number !== undefined) this.numbers[this.start + at] = number;
  }

  protected keepTriple(at: number, triple: Triple | undefined): void {
    if (!triple) return;
    this.keep(at, triple[0]);
    this.keep(at + 1, triple[1]);
    this.keep(at + 2, triple[2]);
  }
}

export class VertexParams extends KeptNumbers {
  constructor(point: Triple | undefined) {
    super(3);
    this.keepTriple(0, point);
  }

  get point(): Triple | undefined {
    return this.triple(0);
  }
  get position(): Vector3 {
    return new Vector3(...(this.point ?? []));
  }
}

export class EdgeParams extends KeptNumbers implements ElementParams {
  constructor(params: ElementParams & { startAngle?: number; endAngle?: number }) {
    super(23);
    this.keep(0, params.type);
    this.keep(1, params.length);
    this.keep(2, params.radius);
    this.keep(3, params.startAngle);
    this.keep(4, params.endAngle);
    this.keepTriple(5, params.startPoint);
    this.keepTriple(8, params.endPoint);
    this.keepTriple(11, params.middlePoint);
    this.keepTriple(14, params.centerPoint);
    this.keepTriple(17, params.startVector);
    this.keepTriple(20, params.endVector);
  }

  get type() {
    return this.number(0) as GeomType | undefined;
  }
  get length() {
    return this.number(1);
  }
  get radius() {
    return this.number(2);
  }
  get startAngle() {
    return this.number(3);
  }
  get endAngle() {
    return this.number(4);
  }
  get startPoint() {
    return this.triple(5);
  }
  get endPoint() {
    return this.triple(8);
  }
  get middlePoint() {
    return this.triple(11);
  }
  get centerPoint() {
    return this.triple(14);
  }
  get startVector() {
    return this.triple(17);
  }
  get endVector() {
    return this.triple(20);
  }
}
