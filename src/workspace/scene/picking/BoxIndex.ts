import { Box3, type Ray, Vector3 } from 'three';

const groupSize = 64;

/**
 * Finds the boxes that a ray passes. They keep their order, with one box more around every 64: neighbours in a
 * model's lists mostly are neighbours in space, so most groups are passed over whole. For one tap after each change
 * of the model that beats a sorted tree, which takes five times as long to build.
 */
export class BoxIndex {
  private readonly count: number;
  private readonly boxes: Float32Array;
  private readonly groups: Float32Array;
  private readonly slack: number;

  constructor(count: number, boxOf: (i: number, target: Box3) => void) {
    this.count = count;
    this.boxes = new Float32Array(count * 6);
    this.groups = new Float32Array(Math.ceil(count / groupSize) * 6);
    const all = new Box3();
    const group = new Box3();
    const box = new Box3();
    for (let i = 0; i < count; i++) {
      boxOf(i, box);
      write(box, this.boxes, i);
      group.union(box);
      if (i % groupSize === groupSize - 1 || i === count - 1) {
        write(group, this.groups, Math.floor(i / groupSize));
        all.union(group);
        group.makeEmpty();
      }
    }
    // Flat faces have flat boxes, which a ray could miss by a rounding error.
    this.slack = all.getSize(new Vector3()).length() * 1e-5;
  }

  /** Calls back for each box that lies within the distance of the ray, in their order. */
  along(ray: Ray, distance: number, visit: (i: number) => void): void {
    const grow = distance + this.slack;
    for (let group = 0; group * groupSize < this.count; group++) {
      if (!isPassed(this.groups, group, ray, grow)) continue;
      const end = Math.min(this.count, (group + 1) * groupSize);
      for (let i = group * groupSize; i < end; i++) if (isPassed(this.boxes, i, ray, grow)) visit(i);
    }
  }
}

function write(box: Box3, boxes: Float32Array, i: number): void {
  const { min, max } = box;
  // An empty box is filled with NaN, which no ray hits.
  if (box.isEmpty()) boxes.fill(Number.NaN, i * 6, i * 6 + 6);
  else boxes.set([min.x, min.y, min.z, max.x, max.y, max.z], i * 6);
}

function isPassed(boxes: Float32Array, i: number, { origin, direction }: Ray, grow: number): boolean {
  let enter = 0;
  let leave = Number.POSITIVE_INFINITY;
  for (let axis = 0; axis < 3; axis++) {
    const [from, along] =
      axis === 0 ? [origin.x, direction.x] : axis === 1 ? [origin.y, direction.y] : [origin.z, direction.z];
    const low = (boxes[i * 6 + axis] as number) - grow - from;
    const high = (boxes[i * 6 + axis + 3] as number) + grow - from;
    if (along === 0) {
      if (low > 0 || high < 0) return false;
      continue;
    }
    enter = Math.max(enter, Math.min(low / along, high / along));
    leave = Math.min(leave, Math.max(low / along, high / along));
  }
  return enter <= leave;
}
