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
import { isFaceMesh } from './faceMesh.ts';
import { isClosed } from './isClosed.ts';

/** The faces or the edges of one body. */
export type Drawn = (Mesh | LineSegments) & { material: Material };

/** Where a body that looked plain at first sight is drawn now. */
export type MemberState =
  /** By itself, though it looks plain. Others that do may still join it. */
  | 'alone'
  /** Together with others, from a copy. */
  | 'joined'
  /** By itself, because it doesn't look plain at the moment. */
  | 'apart'
  /** Nowhere, until it is shown again. */
  | 'hidden'
  /** Nowhere any more: it was deleted or has got another shape. */
  | 'gone';

/** A body that looks plain, with the faces and edges that it had at first sight. */
export class Member {
  readonly body: Object3D;
  readonly drawn: readonly Drawn[];
  private readonly geometries: readonly BufferGeometry[];
  /** How many corners its triangles have. */
  readonly size: number;
  /** False for a part at several places, which is one object already. */
  readonly canJoin: boolean;
  /** What draws it together with others. */
  readonly batches: { isChanged: boolean }[] = [];
  state: MemberState = 'alone';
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
    const faces = this.drawn.filter(isFaceMesh);
    this.size = faces.reduce((sum, { geometry }) => sum + (geometry.index?.count ?? 0), 0);
  }

  follow(model: Object3D): void {
    const before = this.state;
    this.state = this.stateIn(model);
    for (const batch of this.batches) batch.isChanged = true;
    if (this.state === 'joined' && before !== 'joined') this.release();
  }

  private stateIn(model: Object3D): MemberState {
    const { body, drawn, geometries, batches } = this;
    const { parent, children } = body;
    const isSame = (part: Drawn, i: number) => part === children[i] && part.geometry === geometries[i];
    if (parent !== model || children.length !== drawn.length || !drawn.every(isSame)) return 'gone';
    if (!body.visible) return 'hidden';
    if (!isPlain(body)) return 'apart';
    return batches.length > 0 ? 'joined' : 'alone';
  }

  /** The batches have their copies of it. */
  join(): void {
    this.state = 'joined';
    this.release();
  }

  /** The graphics processor needn't hold a body twice. It gets it again if the body is ever drawn by itself. */
  private release(): void {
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
