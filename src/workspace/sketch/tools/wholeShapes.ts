// Some of what the user does takes the kernel two steps, and undo and redo don't stop between them.
import { type DoubleStep, doubleSteps } from '../../commands/changeHistory.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ElementId } from '../../scene/types.ts';

type Ids = readonly ElementId[];

const isThere = (ids: Ids) => ids.some(id => sketchManager.getElementById(id));

/** One step was for the curves of a shape, and one for what holds those. */
export function keepWhole(curves: Ids, bonds: Ids): void {
  doubleSteps.add({
    get isHalf() {
      return isThere(curves) && !isThere(bonds);
    },
  });
}

/** One step has made an element, and one has deleted it again. */
export async function passOver(id: ElementId, deleting: Promise<unknown>): Promise<void> {
  // Until the kernel has answered, the element still shows.
  let isDeleted = false;
  const step: DoubleStep = {
    isIdle: true,
    get isHalf() {
      return isDeleted && isThere([id]);
    },
  };
  doubleSteps.add(step);
  isDeleted = Boolean(await deleting);
  if (!isDeleted) doubleSteps.delete(step);
}

/** The sketch is left. */
export const forgetShapes = () => doubleSteps.clear();
