import {
  BufferAttribute,
  BufferGeometry,
  type Color,
  DynamicDrawUsage,
  type Matrix4,
  type Vector2Like,
} from 'three';
import { filled } from './glyphSheet.ts';
import { type Point, transform } from './StrokeGeometry.ts';
import type { TextBlock } from './typeset.ts';

/** Where a text stands in its plane, and the steps of one unit along its lines and up. */
export interface TextPlace {
  x: number;
  y: number;
  along: Vector2Like;
  up: Vector2Like;
}

/**
 * Letters and filled shapes in a plane. It is written anew from `begin` to `end`, into the same buffers as long as
 * they are large enough.
 */
export class PaintGeometry extends BufferGeometry {
  private vertices = 0;
  private room = 0;
  private color = [0, 0, 0];

  begin(): this {
    this.vertices = 0;
    return this;
  }

  /** The colour of everything that is written after it. */
  setColor({ r, g, b }: Color): this {
    this.color = [r, g, b];
    return this;
  }

  /** Adds triangles, three corners each. */
  triangles(corners: readonly Point[]): void {
    for (const { x, y, z } of corners) this.vertex(x, y, filled, filled, z);
  }

  text({ letters }: TextBlock, place: TextPlace): void {
    for (const letter of letters) {
      const { glyph, size } = letter;
      const [left, right] = [letter.x + glyph.left * size, letter.x + glyph.right * size];
      const [bottom, top] = [letter.y + glyph.bottom * size, letter.y + glyph.top * size];
      const [u0, v0, u1, v1] = glyph.spot;
      this.placed(place, left, bottom, u0, v1);
      this.placed(place, right, bottom, u1, v1);
      this.placed(place, right, top, u1, v0);
      this.placed(place, left, bottom, u0, v1);
      this.placed(place, right, top, u1, v0);
      this.placed(place, left, top, u0, v0);
    }
  }

  /** Adds a copy of another geometry, which stands at `place`. */
  add(other: PaintGeometry, place: Matrix4): void {
    while (this.vertices + other.vertices > this.room) this.grow();
    for (const name of names) {
      const [own, from] = [this.attributes[name], other.attributes[name]] as (BufferAttribute | undefined)[];
      if (own && from)
        own.array.set(from.array.subarray(0, other.vertices * own.itemSize), this.vertices * own.itemSize);
    }
    const positions = this.attributes.position?.array as Float32Array;
    for (let i = 0; i < other.vertices; i += 1) transform(positions, 3 * (this.vertices + i), place);
    this.vertices += other.vertices;
  }

  end(): void {
    this.setDrawRange(0, this.vertices);
    for (const name of names) {
      const attribute = this.attributes[name] as BufferAttribute | undefined;
      if (attribute) attribute.needsUpdate = true;
    }
    this.boundingSphere = null;
  }

  private placed({ x, y, along, up }: TextPlace, dx: number, dy: number, u: number, v: number): void {
    this.vertex(x + dx * along.x + dy * up.x, y + dx * along.y + dy * up.y, u, v);
  }

  private vertex(x: number, y: number, u: number, v: number, z = 0): void {
    if (this.vertices === this.room) this.grow();
    const { position, uv, color } = this.attributes;
    const [r = 0, g = 0, b = 0] = this.color;
    position?.setXYZ(this.vertices, x, y, z);
    uv?.setXY(this.vertices, u, v);
    color?.setXYZ(this.vertices, r, g, b);
    this.vertices += 1;
  }

  private grow(): void {
    this.room = Math.max(48, 2 * this.room);
    // Releases the old buffers. New ones are uploaded with the next frame.
    this.dispose();
    for (const name of names) {
      const size = name === 'uv' ? 2 : 3;
      const before = this.attributes[name]?.array;
      const attribute = new BufferAttribute(new Float32Array(this.room * size), size);
      if (before) attribute.array.set(before);
      this.setAttribute(name, attribute.setUsage(DynamicDrawUsage));
    }
  }
}

const names = ['position', 'uv', 'color'] as const;
