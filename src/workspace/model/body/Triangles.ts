import { BufferAttribute, BufferGeometry } from 'three';
import { assignUV } from '../../scene/assignUV.ts';
import { FlatShadingMode } from '../../scene/displayToggles.ts';
import { textureWrap } from '../../scene/materials/textures.ts';
import { boxAround } from './boxAround.ts';
import {
  type DisplayRecord,
  normalsOf,
  positionsOf,
  texturePositionsOf,
  triangleIndexOf,
} from './displayRecords.ts';
import { type IndexArray, indexArray } from './indexBuffers.ts';

/**
 * One patch of triangles. At first its arrays are views on the message; once its body is put together they are
 * stretches of the body's own arrays, and the message can go.
 */
export class Triangles {
  position: Float32Array;
  index: ArrayLike<number>;
  normal?: Float32Array;
  uv?: Float32Array;
  /** The number that `index` gives to the first vertex. */
  first = 0;
  private own: BufferGeometry | null = null;
  private fitted = false;

  constructor(record: DisplayRecord) {
    this.position = positionsOf(record);
    this.index = triangleIndexOf(record);
    this.uv = texturePositionsOf(record);
    if (!FlatShadingMode) this.normal = normalsOf(record, this.position) ?? this.computeNormals();
  }

  /** For the patch alone: what a tap tests and a highlight shows. */
  get geometry(): BufferGeometry {
    this.own ??= this.makeGeometry();
    return this.own;
  }

  /** Lays a texture on a patch that came without places for one. */
  assignUV(): void {
    if (this.uv) return;
    assignUV(this.geometry);
    this.uv = this.geometry.getAttribute('uv')?.array as Float32Array | undefined;
  }

  /** Gives a thread the same pitch on screws of all sizes. */
  fitThread(): void {
    if (!this.uv || this.fitted) return;
    const times = textureWrap(this.geometry);
    this.uv = this.uv.map(place => place * times);
    this.fitted = true;
  }

  deleteUV(): void {
    this.uv = undefined;
    this.own?.deleteAttribute('uv');
  }

  /** It is made anew from where the data stands now. */
  forgetGeometry(): void {
    this.own = null;
  }

  private makeGeometry(): BufferGeometry {
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new BufferAttribute(this.position, 3));
    if (this.normal) geometry.setAttribute('normal', new BufferAttribute(this.normal, 3));
    if (this.uv) geometry.setAttribute('uv', new BufferAttribute(this.uv, 2));
    const index = indexArray(this.index.length, this.position.length / 3);
    for (let i = 0; i < index.length; i++) index[i] = (this.index[i] as number) - this.first;
    geometry.setIndex(new BufferAttribute(index, 1));
    return geometry;
  }

  private computeNormals(): Float32Array | undefined {
    const geometry = this.makeGeometry();
    geometry.computeVertexNormals();
    return geometry.getAttribute('normal')?.array as Float32Array | undefined;
  }
}

/** Puts patches together into one geometry, which keeps their data from then on. */
export function mergeTriangles(patches: readonly Triangles[]): BufferGeometry {
  let [numbers, corners] = [0, 0];
  let [normals, textured] = [true, true];
  for (const { position, index, normal, uv } of patches) {
    numbers += position.length;
    corners += index.length;
    normals &&= normal !== undefined;
    textured &&= uv !== undefined;
  }
  const position = new Float32Array(numbers);
  const normal = normals ? new Float32Array(numbers) : undefined;
  const uv = textured ? new Float32Array((numbers / 3) * 2) : undefined;
  const index = indexArray(corners, numbers / 3);

  let [at, corner] = [0, 0];
  for (const patch of patches) {
    const end = at + patch.position.length;
    patch.position = moveTo(position, at, patch.position);
    if (normal && patch.normal) patch.normal = moveTo(normal, at, patch.normal);
    if (uv && patch.uv) patch.uv = moveTo(uv, (at / 3) * 2, patch.uv);
    moveIndex(index, corner, patch, at / 3);
    corner += patch.index.length;
    at = end;
  }

  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(position, 3));
  if (normal) geometry.setAttribute('normal', new BufferAttribute(normal, 3));
  if (uv) geometry.setAttribute('uv', new BufferAttribute(uv, 2));
  geometry.boundingBox = boxAround([position]);
  return geometry.setIndex(new BufferAttribute(index, 1));
}

export function moveTo(target: Float32Array, at: number, from: Float32Array): Float32Array {
  target.set(from, at);
  return target.subarray(at, at + from.length);
}

function moveIndex(target: IndexArray, at: number, patch: Triangles, first: number): void {
  const { index, first: before } = patch;
  const shift = first - before;
  for (let i = 0; i < index.length; i++) target[at + i] = (index[i] as number) + shift;
  patch.index = target.subarray(at, at + index.length);
  patch.first = first;
  patch.forgetGeometry();
}
