// What the user does in the sketch as one step though the kernel takes two.
import { type DoubleStep, doubleSteps } from '../../commands/changeHistory.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ElementId } from '../../scene/types.ts';

type Ids = readonly ElementId[];

const isThere = (ids: Ids) => ids.some(id => sketchManager.getElementById(id));

/** The first step was for the curves of a shape, the second for the constraints that hold them together. */
export function keepWhole(curves: Ids, bonds: Ids): void {
  doubleSteps.add({
    get isHalf() {
      return isThere(curves) && !isThere(bonds);
    },
  });
}

/** The first step has made an element, the second deletes it again. */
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
export const forgetDoubleSteps = () => doubleSteps.clear();
