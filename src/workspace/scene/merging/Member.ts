import {
  Box3,
  type BufferGeometry,
  InstancedMesh,
  LineSegments,
  type Material,
  Matrix4,
  type Mesh,
  type Object3D,
} from 'three';
import { isFaceMesh } from '../effects/faceMesh.ts';
import { isClosed } from './isClosed.ts';

/** The faces or the edges of one body. */
export type Drawn = (Mesh | LineSegments) & { material: Material };

/** A body that looks plain, with the faces and edges that it had at first sight. */
export class Member {
  readonly body: Object3D;
  readonly drawn: readonly Drawn[];
  private readonly geometries: readonly BufferGeometry[];
  /** False for a part at several places, which is one object already. */
  readonly canJoin: boolean;
  /** What draws it together with others. */
  readonly batches: { isChanged: boolean }[] = [];
  /** True as long as it looks plain. Otherwise it is drawn by itself. */
  isIn = true;
  /** True once it was deleted or has got another shape. */
  isGone = false;
  /**
   * True if its surface is closed, so that nobody can see the backs of its faces. Undefined until that has been found
   * out.
   */
  isClosed?: boolean;

  constructor(body: Object3D) {
    this.body = body;
    this.canJoin = body.entityId !== undefined;
    this.drawn = [...body.children] as Drawn[];
    this.geometries = this.drawn.map(({ geometry }) => geometry);
  }

  follow(model: Object3D): void {
    const { body, drawn, geometries } = this;
    const { children } = body;
    this.isGone = body.parent !== model || children.length !== drawn.length;
    for (let i = 0; i < drawn.length && !this.isGone; i++)
      this.isGone = drawn[i] !== children[i] || drawn[i]?.geometry !== geometries[i];
    const wasIn = this.isIn;
    this.isIn = !this.isGone && isPlain(body);
    for (const batch of this.batches) batch.isChanged = true;
    if (this.isJoined && this.isIn && !wasIn) this.release();
  }

  get isJoined(): boolean {
    return this.batches.length > 0;
  }

  /** The graphics processor needn't hold a body twice. It gets it again if the body is ever drawn by itself. */
  release(): void {
    for (const geometry of this.geometries) geometry.dispose();
  }

  get box(): Box3 {
    const box = new Box3();
    for (const geometry of this.geometries) {
      if (!geometry.boundingBox) geometry.computeBoundingBox();
      if (geometry.boundingBox) box.union(geometry.boundingBox);
    }
    return box;
  }

  /** How many corners its triangles have. */
  get size(): number {
    return this.drawn.reduce(
      (sum, part) => sum + (isFaceMesh(part) ? (part.geometry.index?.count ?? 0) : 0),
      0,
    );
  }

  findOut(): void {
    this.isClosed = isClosed(this.drawn.filter(isFaceMesh).map(({ geometry }) => geometry));
    for (const batch of this.batches) batch.isChanged = true;
  }
}

/** Faces that only hide what lies behind them are drawn before the lines that they hide. */
export const facesFirst = -0.1;

/** True for a body, or a part at all its places, unless something in it needs an order of its own. */
export const isPlain = ({ entityId, isolate, visible, children }: Object3D) =>
  visible &&
  !isolate &&
  children.some(isFaceMesh) &&
  children.every(entityId === undefined ? isPlainAtPlaces : isPlainPart);

/** It needs no more than places and normals. */
function isPlainPart(object: Object3D): boolean {
  const isFaces = isFaceMesh(object);
  if (!object.visible || !(isFaces || object instanceof LineSegments)) return false;
  const { geometry, material } = object;
  if (Array.isArray(material) || material.transparent || !geometry.index) return false;
  return isFaces
    ? geometry.hasAttribute('normal') && !('map' in material && material.map)
    : material.type === 'LineBasicMaterial';
}

function isPlainAtPlaces(object: Object3D): boolean {
  if (object instanceof LineSegments) return true;
  if (!(object instanceof InstancedMesh) || !object.visible || !isFaceMesh(object)) return false;
  return !Array.isArray(object.material) && !object.material.transparent && !isMirrored(object);
}

/** The answer for a list of places, and the version of the list that it was found for. */
const mirrored = new WeakMap<InstancedMesh['instanceMatrix'], { version: number; isMirrored: boolean }>();
const place = new Matrix4();

/** True if the part is mirrored at one of its places. The renderer would take front for back there. */
function isMirrored({ count, instanceMatrix }: InstancedMesh): boolean {
  const { version, array } = instanceMatrix;
  const known = mirrored.get(instanceMatrix);
  if (known?.version === version) return known.isMirrored;
  let isMirrored = false;
  for (let i = 0; i < count && !isMirrored; i++)
    isMirrored = place.fromArray(array, 16 * i).determinant() < 0;
  mirrored.set(instanceMatrix, { version, isMirrored });
  return isMirrored;
}
