import { Box3, type Frustum, LineSegments, type Material, Mesh, Sphere } from 'three';
import { joinForUpload } from './joinGeometries.ts';
import { type Drawn, facesFirst, type Member } from './Member.ts';
import { isWholeIn } from './neighbours.ts';

/** Draws everything that many bodies have of one material as one object. They may get other materials afterwards. */
export class Batch {
  readonly object: (Mesh | LineSegments) & { material: Material[] };
  private readonly parts: readonly (readonly [Drawn, Member])[];
  /** How much of the index each part takes. */
  private readonly lengths: readonly number[];
  private readonly spheres: readonly Sphere[];
  /** Set when one of its bodies may look different. */
  isChanged = true;

  constructor(parts: readonly (readonly [Drawn, Member])[]) {
    const [first] = parts[0] ?? [];
    const isFaces = first instanceof Mesh;
    const own = parts.map(([{ geometry }]) => geometry);
    const geometry = joinForUpload(
      own,
      isFaces ? ['position', 'normal'] : Object.keys(own[0]?.attributes ?? {}),
    );
    this.object = isFaces
      ? new Mesh(geometry, [] as Material[])
      : new LineSegments(geometry, [] as Material[]);
    this.object.renderOrder = isFaces ? facesFirst : (first?.renderOrder ?? 0);
    this.parts = parts;
    this.lengths = own.map(({ index }) => index?.count ?? 0);
    this.spheres = own.map(({ boundingBox }) => (boundingBox ?? new Box3()).getBoundingSphere(new Sphere()));
  }

  /** Draws from the first part that the camera sees to the last one. Neighbours stand side by side. */
  show(frustum: Frustum): void {
    const { geometry } = this.object;
    let [start, end] = [0, Number.POSITIVE_INFINITY];
    const { boundingSphere } = geometry;
    if (boundingSphere && !frustum.intersectsSphere(boundingSphere)) end = 0;
    else if (boundingSphere && !isWholeIn(frustum, boundingSphere)) {
      [start, end] = [end, start];
      for (let i = 0, at = 0; i < this.lengths.length; i++) {
        const next = at + (this.lengths[i] as number);
        if (frustum.intersectsSphere(this.spheres[i] as Sphere)) {
          start = Math.min(start, at);
          end = next;
        }
        at = next;
      }
    }
    geometry.setDrawRange(start, Math.max(0, end - start));
  }

  /** True when most of its parts are gone, which only a change can bring about. */
  get isSpent(): boolean {
    return (
      this.isChanged && 2 * this.parts.filter(([, { state }]) => state === 'gone').length > this.parts.length
    );
  }

  /** Draws each part with its present material and leaves out bodies that are drawn by themselves now. */
  follow(lookOf: (part: Drawn, member: Member) => Material): void {
    if (!this.isChanged) return;
    this.isChanged = false;
    const { geometry, material } = this.object;
    geometry.clearGroups();
    material.length = 0;
    let end = 0;
    for (const [i, [part, member]] of this.parts.entries()) {
      const start = end;
      end += this.lengths[i] ?? 0;
      if (member.state !== 'joined') continue;
      const look = lookOf(part, member);
      const place = material.indexOf(look);
      const last = geometry.groups.at(-1);
      if (last && last.materialIndex === place && last.start + last.count === start)
        last.count = end - last.start;
      else geometry.addGroup(start, end - start, place < 0 ? material.push(look) - 1 : place);
    }
  }

  dispose(): void {
    this.object.geometry.dispose();
  }
}
