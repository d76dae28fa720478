// The bytes of one message and where things stand in them. All that the reader hands out are views on them.
import type { Kind } from './layout.ts';

type NumberView = Float64Array | Float32Array | Int32Array | Uint8Array;

const views = { double: Float64Array, float: Float32Array, int: Int32Array, ubyte: Uint8Array };
const utf8 = new TextDecoder();

export class MessageBytes {
  readonly bytes: Uint8Array;
  readonly data: DataView;

  constructor(bytes: Uint8Array) {
    this.bytes = bytes;
    this.data = new DataView(bytes.buffer, bytes.byteOffset, bytes.byteLength);
  }

  /** Where a table keeps the value of a vtable entry; 0 when it has none. */
  field(table: number, entry: number): number {
    const vtable = table - this.data.getInt32(table, true);
    if (entry >= this.data.getUint16(vtable, true)) return 0;
    const offset = this.data.getUint16(vtable + entry, true);
    return offset === 0 ? 0 : table + offset;
  }

  /** Follows the offset at this place. */
  follow(place: number): number {
    return place + this.data.getUint32(place, true);
  }

  /** The number of entries of the vector that the field at this place holds. */
  length(place: number): number {
    return place === 0 ? 0 : this.data.getUint32(this.follow(place), true);
  }

  /** Where the entry of a vector stands; 0 when the field at this place is absent. */
  entry(place: number, index: number, size: number): number {
    return place === 0 ? 0 : this.follow(place) + 4 + index * size;
  }

  rawText(place: number): Uint8Array {
    const start = this.follow(place);
    return this.bytes.subarray(start + 4, start + 4 + this.data.getUint32(start, true));
  }

  text(place: number): string {
    const first = this.follow(place) + 4;
    const letter = this.data.getUint32(first - 4, true) === 1 ? this.data.getUint8(first) : 0x80;
    // For the kinds of mesh data, which a model names hundreds of thousands of times, this is quicker.
    return letter < 0x80 ? String.fromCharCode(letter) : utf8.decode(this.rawText(place));
  }

  /** The first three numbers of a vector; null for a shorter one. */
  triple(place: number, kind: Kind): [number, number, number] | null {
    const vector = this.follow(place);
    if (this.data.getUint32(vector, true) < 3) return null;
    const { data } = this;
    return kind === 'double'
      ? [
          data.getFloat64(vector + 4, true),
          data.getFloat64(vector + 12, true),
          data.getFloat64(vector + 20, true),
        ]
      : [
          data.getFloat32(vector + 4, true),
          data.getFloat32(vector + 8, true),
          data.getFloat32(vector + 12, true),
        ];
  }

  /** Copies what `triple` gives, if there is one, and makes no object for it. */
  copyTriple(place: number, kind: Kind, into: Float64Array, at: number): void {
    if (place === 0) return;
    const { data } = this;
    const vector = this.follow(place);
    if (data.getUint32(vector, true) < 3) return;
    for (let i = 0; i < 3; i += 1)
      into[at + i] =
        kind === 'double'
          ? data.getFloat64(vector + 4 + 8 * i, true)
          : data.getFloat32(vector + 4 + 4 * i, true);
  }

  numbers(place: number, kind: Kind): NumberView {
    const View = views[kind as keyof typeof views];
    const vector = this.follow(place);
    const length = this.data.getUint32(vector, true);
    const first = vector + 4;
    const start = this.bytes.byteOffset + first;
    if (start % View.BYTES_PER_ELEMENT === 0)
      return new View(this.bytes.buffer as ArrayBuffer, start, length);
    // A typed view needs its own alignment. Where the bytes don't have it, behind a size prefix for instance, they
    // are copied.
    return new View(this.bytes.slice(first, first + length * View.BYTES_PER_ELEMENT).buffer);
  }
}
