import { type BufferAttribute, type BufferGeometry, LineSegments, type Material, Mesh } from 'three';
import { joinGeometries } from './joinGeometries.ts';

/** The faces or the edges of one body. */
export type Drawn = (Mesh | LineSegments) & { material: Material };

/** One of the bodies that are drawn together. */
export interface Member {
  readonly drawn: readonly Drawn[];
  readonly materials: readonly Material[];
  /** Otherwise it is drawn by itself. */
  isIn: boolean;
}

/** What many bodies have of one material, drawn as one object. */
export class Batch {
  readonly object: Mesh | LineSegments;
  private readonly members: readonly Member[];
  /** How much of the index each of them takes. */
  private readonly lengths: readonly number[];

  constructor(material: Material, parts: ReadonlyMap<Drawn, Member>) {
    const objects = [...parts.keys()];
    const isFaces = objects[0] instanceof Mesh;
    const own = objects.map(({ geometry }) => geometry as BufferGeometry);
    const geometry = joinGeometries(
      own,
      isFaces ? ['position', 'normal'] : Object.keys(own[0]?.attributes ?? {}),
    );
    for (const numbers of [geometry.index, ...Object.values(geometry.attributes)])
      (numbers as BufferAttribute).onUpload(forget);
    this.object = isFaces ? new Mesh(geometry, [material]) : new LineSegments(geometry, [material]);
    this.object.renderOrder = objects[0]?.renderOrder ?? 0;
    this.members = [...parts.values()];
    this.lengths = own.map(({ index }) => index?.count ?? 0);
    this.follow();
  }

  /** Leaves out who isn't in. */
  follow(): void {
    const { geometry } = this.object;
    geometry.clearGroups();
    let [start, end] = [0, 0];
    const close = () => end > start && geometry.addGroup(start, end - start, 0);
    for (const [i, { isIn }] of this.members.entries()) {
      const next = end + (this.lengths[i] ?? 0);
      if (!isIn) {
        close();
        start = next;
      }
      end = next;
    }
    close();
  }

  dispose(): void {
    this.object.geometry.dispose();
  }
}

/** The graphics processor has the numbers now, and nobody else reads them. */
function forget(this: BufferAttribute): void {
  this.array = new Float32Array();
}
