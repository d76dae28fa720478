import { Box3, type Frustum, LineSegments, type Material, Mesh, Sphere } from 'three';
import { joinForUpload } from './joinGeometries.ts';
import { type Drawn, facesFirst, type Member } from './Member.ts';
import { isWholeIn } from './neighbours.ts';

/** Draws everything that many bodies have of one material as one object. They may get other materials afterwards. */
export class Batch {
  readonly object: (Mesh | LineSegments) & { material: Material[] };
  private readonly parts: readonly (readonly [Drawn, Member])[];
  /** Where each part begins in the index, and where the last one ends. */
  private readonly bounds: readonly number[];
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
    let end = 0;
    this.bounds = [0, ...own.map(({ index }) => (end += index?.count ?? 0))];
    this.spheres = own.map(({ boundingBox }) => (boundingBox ?? new Box3()).getBoundingSphere(new Sphere()));
  }

  /** Draws from the first part that the camera sees to the last one. Neighbours stand side by side. */
  show(frustum: Frustum): void {
    const { bounds, object, spheres } = this;
    const { boundingSphere } = object.geometry;
    let [first, last] = [0, spheres.length - 1];
    if (boundingSphere && !isWholeIn(frustum, boundingSphere)) {
      const isSeen = (sphere: Sphere) => frustum.intersectsSphere(sphere);
      first = isSeen(boundingSphere) ? spheres.findIndex(isSeen) : -1;
      last = first < 0 ? -1 : spheres.findLastIndex(isSeen);
    }
    // What begins at infinity costs no draw call.
    const start = bounds[first] ?? Number.POSITIVE_INFINITY;
    object.geometry.setDrawRange(start, Math.max(0, (bounds[last + 1] ?? 0) - start));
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
    for (const [i, [part, member]] of this.parts.entries()) {
      const start = this.bounds[i] ?? 0;
      const end = this.bounds[i + 1] ?? 0;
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
