import { type BufferGeometry, LineSegments, type Material, Mesh, type Object3D } from 'three';
import { isFaceMesh } from '../effects/faceMesh.ts';
import { isClosed } from './isClosed.ts';

/** The faces or the edges of one body. */
export type Drawn = (Mesh | LineSegments) & { material: Material };

/** A body that looks plain, with the faces and edges that it had when that was seen first. */
export class Member {
  readonly body: Object3D;
  readonly drawn: readonly Drawn[];
  private readonly geometries: readonly BufferGeometry[];
  /** It is drawn together with others. */
  isJoined = false;
  /** It looks plain now. Otherwise it is drawn as the model has it. */
  isIn = true;
  /** It was deleted or has another shape now. */
  isGone = false;
  /** Nobody can see the backs of its faces while it is whole. It takes a moment to find out. */
  isClosed?: boolean;
  private standIns?: readonly Drawn[];

  constructor(body: Object3D) {
    this.body = body;
    this.drawn = [...body.children] as Drawn[];
    this.geometries = this.drawn.map(({ geometry }) => geometry);
  }

  follow(model: Object3D): void {
    const { body, drawn, geometries } = this;
    const { children } = body;
    this.isGone =
      body.parent !== model ||
      children.length !== drawn.length ||
      drawn.some((part, i) => part !== children[i] || part.geometry !== geometries[i]);
    const wasIn = this.isIn;
    this.isIn = !this.isGone && isPlain(body);
    if (this.isJoined && this.isIn && !wasIn) this.release();
  }

  join(): void {
    this.isJoined = true;
    this.release();
  }

  /** The graphics processor needn't hold a body twice. It gets it again if the body is ever drawn by itself. */
  private release(): void {
    for (const geometry of this.geometries) geometry.dispose();
  }

  /** The corners of all its triangles. */
  get size(): number {
    return this.drawn.reduce(
      (sum, part) => sum + (isFaceMesh(part) ? (part.geometry.index?.count ?? 0) : 0),
      0,
    );
  }

  findOut(): void {
    this.isClosed = isClosed(this.drawn.filter(isFaceMesh).map(({ geometry }) => geometry));
  }

  /** Its faces and edges for drawing it alone, with looks of its own for the faces. */
  alone(lookOf: (part: Drawn) => Material): readonly Drawn[] {
    this.standIns ??= this.drawn.map(part => (isFaceMesh(part) ? standIn(part) : part));
    for (const [i, part] of this.drawn.entries()) {
      const shown = this.standIns[i];
      if (shown && shown !== part) shown.material = lookOf(part);
    }
    return this.standIns;
  }
}

function standIn({ geometry, material, matrixWorld }: Mesh): Drawn {
  return Object.assign(new Mesh(geometry, material), { renderOrder: facesFirst, matrixWorld }) as Drawn;
}

/** Faces that only hide what lies behind them come before the lines that they hide. */
export const facesFirst = -0.1;

/** A body without anything that is drawn in an order of its own, or needs more than places and normals. */
export const isPlain = ({ entityId, visible, children }: Object3D) =>
  entityId !== undefined && visible && children.some(isFaceMesh) && children.every(isPlainPart);

function isPlainPart(object: Object3D): boolean {
  const isFaces = isFaceMesh(object);
  if (!object.visible || !(isFaces || object instanceof LineSegments)) return false;
  const { geometry, material } = object;
  if (Array.isArray(material) || material.transparent || !geometry.index) return false;
  return isFaces
    ? geometry.hasAttribute('normal') && !('map' in material && material.map)
    : material.type === 'LineBasicMaterial';
}
