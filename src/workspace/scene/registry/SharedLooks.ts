import type { Object3D } from 'three';
import { sceneAccess } from '../sceneAccess.ts';

/** A body or an instance that was selected as one. */
interface Whole<Id> {
  ids: ReadonlySet<Id>;
  /** Selects it as it is by then. */
  selectAgain(): void;
}

/**
 * Looks that many selected elements have in common. Thousands of single ones would take seconds to make, and as long
 * in each frame.
 */
export class SharedLooks<Id> {
  private readonly wholes = new Map<Object3D, Whole<Id>>();

  add(look: Object3D, ids: Iterable<Id>, selectAgain: () => void): void {
    sceneAccess?.addSelect(look);
    this.wholes.set(look, { ids: new Set(ids), selectAgain });
  }

  /** All that has such a look, if one of it is touched. */
  idsIf(isTouched: (id: Id) => boolean): ReadonlySet<Id> {
    const ids = [...this.wholes.values()].flatMap(whole => [...whole.ids]);
    return new Set(ids.some(isTouched) ? ids : []);
  }

  /** Removes each look that some of these share. Gives what had it. */
  takeOut(gone: ReadonlySet<Id>): Whole<Id>[] {
    const left: Whole<Id>[] = [];
    for (const [look, whole] of this.wholes) {
      if (![...whole.ids].some(id => gone.has(id))) continue;
      sceneAccess?.removeSelect(look);
      this.wholes.delete(look);
      left.push(whole);
    }
    return left;
  }

  /** The same, but gives the other elements that had the look, which now need looks of their own. */
  breakUp(gone: ReadonlySet<Id>): Id[] {
    return this.takeOut(gone).flatMap(({ ids }) => [...ids].filter(id => !gone.has(id)));
  }

  clear(): void {
    this.wholes.clear();
  }
}
