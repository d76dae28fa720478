import type { Object3D } from 'three';
import { scene } from '../sceneAccess.ts';

/**
 * Looks that many selected elements have in common. Thousands of single ones would take seconds to make, and as long
 * in each frame.
 */
export class SharedLooks<Id> {
  private readonly members = new Map<Object3D, ReadonlySet<Id>>();

  add(look: Object3D, ids: Iterable<Id>): void {
    scene?.addSelect(look);
    this.members.set(look, new Set(ids));
  }

  /**
   * Removes each look that some of these share. Gives the other elements that had it, which now need looks of their
   * own.
   */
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
