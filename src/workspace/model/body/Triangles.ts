import { BufferAttribute, BufferGeometry, type Ray, Vector3 } from 'three';
import { assignUV } from '../../scene/assignUV.ts';
import { FlatShadingMode } from '../../scene/displayToggles.ts';
import { textureWrap } from '../../scene/materials/textures.ts';
import { setBounds } from './boxAround.ts';
import {
  type DisplayRecord,
  normalsOf,
  positionsOf,
  texturePositionsOf,
  triangleIndexOf,
} from './displayRecords.ts';
import { indexArray } from './indexBuffers.ts';

const [a, b, c, met] = [new Vector3(), new Vector3(), new Vector3(), new Vector3()];

/** The data of one patch, or of all patches of a body one behind the other. */
interface Arrays {
  position: Float32Array;
  normal?: Float32Array;
  uv?: Float32Array;
  index: ArrayLike<number>;
}

/**
 * One patch of triangles. At first its arrays are views on the message. Once its body is put together, it is a range
 * of the body's arrays, and the message can be released.
 */
export class Triangles {
  private arrays: Arrays;
  private firstVertex = 0;
  private firstCorner = 0;
  readonly vertices: number;
  readonly corners: number;
  private own: BufferGeometry | null = null;
  private fitted = false;

  constructor(record: DisplayRecord) {
    const position = positionsOf(record);
    this.vertices = position.length / 3;
    this.arrays = {
      position,
      index: triangleIndexOf(record, this.vertices),
      uv: texturePositionsOf(record),
    };
    this.corners = this.arrays.index.length;
    if (!FlatShadingMode) this.arrays.normal = normalsOf(record, position) ?? this.computeNormals();
  }

  get position(): Float32Array {
    return this.stretch(this.arrays.position, 3);
  }
  get normal(): Float32Array | undefined {
    return this.arrays.normal && this.stretch(this.arrays.normal, 3);
  }
  get uv(): Float32Array | undefined {
    return this.arrays.uv && this.stretch(this.arrays.uv, 2);
  }

  /** The patch by itself, which taps test and highlights show. */
  get geometry(): BufferGeometry {
    this.own ??= this.makeGeometry();
    return this.own;
  }

  /** Large patches aren't looked through: the test of their geometry has an index. */
  isNear(ray: Ray): boolean {
    const { position, index } = this.arrays;
    const end = this.firstCorner + this.corners;
    if (this.corners > 3000) return true;
    for (let at = this.firstCorner; at < end; at += 3) {
      a.fromArray(position, 3 * (index[at] as number));
      b.fromArray(position, 3 * (index[at + 1] as number));
      c.fromArray(position, 3 * (index[at + 2] as number));
      if (ray.intersectTriangle(a, b, c, false, met)) return true;
    }
    return false;
  }

  /** Adds texture coordinates to a patch that came without. */
  assignUV(): void {
    if (this.arrays.uv) return;
    assignUV(this.geometry);
    this.setUV(this.geometry.getAttribute('uv')?.array as Float32Array | undefined);
  }

  /** A thread shows as many turns on a small screw as on a large one. */
  fitThread(): void {
    const { uv } = this;
    if (!uv || this.fitted) return;
    const times = textureWrap(this.geometry);
    this.setUV(uv.map(place => place * times));
    this.fitted = true;
  }

  deleteUV(): void {
    this.setUV(undefined);
  }

  /** Copies its corners to their place in an index in which it begins with another vertex. */
  copyIndex(target: Uint16Array | Uint32Array, at: number, firstVertex: number): void {
    const { firstCorner, corners } = this;
    const { index } = this.arrays;
    const shift = firstVertex - this.firstVertex;
    for (let i = 0; i < corners; i++) target[at + i] = (index[firstCorner + i] as number) + shift;
  }

  /** From now on its data lies in the body's arrays. */
  moveTo(arrays: Arrays, firstVertex: number, firstCorner: number): void {
    this.arrays = arrays;
    this.firstVertex = firstVertex;
    this.firstCorner = firstCorner;
    this.own = null;
  }

  private stretch(all: Float32Array, size: number): Float32Array {
    const length = this.vertices * size;
    return all.length === length
      ? all
      : all.subarray(this.firstVertex * size, this.firstVertex * size + length);
  }

  /** The arrays may be shared with other patches, so this one gets its own. */
  private setUV(uv: Float32Array | undefined): void {
    const index = indexArray(this.corners, this.vertices);
    this.copyIndex(index, 0, 0);
    this.moveTo({ position: this.position, normal: this.normal, uv, index }, 0, 0);
  }

  private makeGeometry(): BufferGeometry {
    const index = indexArray(this.corners, this.vertices);
    this.copyIndex(index, 0, 0);
    return geometryOf(this, index);
  }

  private computeNormals(): Float32Array | undefined {
    const geometry = this.makeGeometry();
    geometry.computeVertexNormals();
    return geometry.getAttribute('normal')?.array as Float32Array | undefined;
  }
}

/** Copies patches into one geometry of bare triangles. */
export function mergePlainTriangles(patches: readonly Triangles[]): BufferGeometry {
  let [vertices, corners] = [0, 0];
  for (const patch of patches) {
    vertices += patch.vertices;
    corners += patch.corners;
  }
  const position = new Float32Array(vertices * 3);
  const index = indexArray(corners, vertices);
  let [vertex, corner] = [0, 0];
  for (const patch of patches) {
    position.set(patch.position, vertex * 3);
    patch.copyIndex(index, corner, vertex);
    vertex += patch.vertices;
    corner += patch.corners;
  }
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(position, 3));
  return geometry.setIndex(new BufferAttribute(index, 1));
}

/** Puts patches together into one geometry, which keeps their data from then on. */
export function mergeTriangles(patches: readonly Triangles[]): BufferGeometry {
  let [vertices, corners] = [0, 0];
  for (const patch of patches) {
    vertices += patch.vertices;
    corners += patch.corners;
  }
  const position = new Float32Array(vertices * 3);
  const normal = patches.every(patch => patch.normal) ? new Float32Array(vertices * 3) : undefined;
  const uv = patches.every(patch => patch.uv) ? new Float32Array(vertices * 2) : undefined;
  const index = indexArray(corners, vertices);
  const arrays = { position, normal, uv, index };

  let [vertex, corner] = [0, 0];
  for (const patch of patches) {
    position.set(patch.position, vertex * 3);
    if (patch.normal) normal?.set(patch.normal, vertex * 3);
    if (patch.uv) uv?.set(patch.uv, vertex * 2);
    patch.copyIndex(index, corner, vertex);
    patch.moveTo(arrays, vertex, corner);
    vertex += patch.vertices;
    corner += patch.corners;
  }

  return geometryOf(arrays, index);
}

function geometryOf(
  { position, normal, uv }: Omit<Arrays, 'index'>,
  index: Uint16Array | Uint32Array,
): BufferGeometry {
  const geometry = new BufferGeometry();
  geometry.setAttribute('position', new BufferAttribute(position, 3));
  if (normal) geometry.setAttribute('normal', new BufferAttribute(normal, 3));
  if (uv) geometry.setAttribute('uv', new BufferAttribute(uv, 2));
  setBounds(geometry, position);
  return geometry.setIndex(new BufferAttribute(index, 1));
}
