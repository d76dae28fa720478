import {
  type Box3,
  type BufferGeometry,
  InstancedBufferAttribute,
  LineSegments,
  type Material,
  type Matrix4,
  Sphere,
} from 'three';

/** Lines that are drawn once for each instance. The renderer treats them like an instanced mesh. */
export class InstancedLineSegments extends LineSegments {
  readonly isInstancedMesh = true;
  readonly instanceColor = null;
  readonly morphTexture = null;
  override count: number;
  instanceMatrix: InstancedBufferAttribute;
  boundingBox: Box3 | null = null;
  /** Callers that use frustum culling have to set this. */
  boundingSphere = new Sphere();

  constructor(geometry: BufferGeometry, material: Material, count: number) {
    super(geometry, material);
    this.count = count;
    this.instanceMatrix = new InstancedBufferAttribute(new Float32Array(16 * count), 16);
  }

  getMatrixAt(slot: number, matrix: Matrix4): void {
    matrix.fromArray(this.instanceMatrix.array, 16 * slot);
  }

  setMatrixAt(slot: number, matrix: Matrix4): void {
    matrix.toArray(this.instanceMatrix.array, 16 * slot);
  }

  /** Frees the matrices on the GPU. */
  override dispose(): void {
    this.dispatchEvent({ type: 'dispose' } as never);
  }
}
