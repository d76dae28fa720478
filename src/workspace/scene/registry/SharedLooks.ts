import type { Object3D } from 'three';
import { scene } from '../sceneAccess.ts';

/** Looks that many selected elements have together. Thousands of their own would take seconds, and as long per frame. */
export class SharedLooks<Id> {
  private readonly members = new Map<Object3D, ReadonlySet<Id>>();

  add(look: Object3D, ids: Iterable<Id>): void {
    scene?.addSelect(look);
    this.members.set(look, new Set(ids));
  }

  /** Takes away each look that some of these have. The others that had it now need looks of their own. */
  breakUp(gone: ReadonlySet<Id>): Id[] {
    const left: Id[] = [];
    for (const [look, ids] of this.members) {
      const others = [...ids].filter(id => !gone.has(id));
      if (others.length === ids.size) continue;
      scene?.removeSelect(look);
      this.members.delete(look);
      left.push(...others);
    }
    return left;
  }

  clear(): void {
    this.members.clear();
  }
}
