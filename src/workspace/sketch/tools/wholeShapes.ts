// Some of what the user does takes the kernel two steps, and undo and redo don't stop between them.
import { halfSteps } from '../../commands/changeHistory.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ElementId } from '../../scene/types.ts';

type Ids = readonly ElementId[];

/** One step is for the curves of a shape, and one for what holds those. */
let shapes: readonly { curves: Ids; bonds: Ids }[] = [];

/** Elements that were deleted as soon as they were there. */
let fleeting: readonly { id: ElementId; isDeleted: boolean }[] = [];

const isThere = (ids: Ids) => ids.some(id => sketchManager.getElementById(id));

/** From now on undo and redo take both steps at once. */
export function keepWhole(curves: Ids, bonds: Ids): void {
  shapes = [...shapes, { curves, bonds }];
  halfSteps.add(beforeStep);
}

/** From now on undo and redo pass over the two steps that have made an element and deleted it again. */
export async function passOver(id: ElementId, deleting: Promise<unknown>): Promise<void> {
  const element = { id, isDeleted: false };
  fleeting = [...fleeting, element];
  halfSteps.add(beforeStep);
  element.isDeleted = Boolean(await deleting);
  if (!element.isDeleted) fleeting = fleeting.filter(other => other !== element);
}

export function forgetShapes(): void {
  shapes = [];
  fleeting = [];
}

function beforeStep(way: 'undo' | 'redo'): () => boolean {
  // Only shapes that this step can take apart or bring back count. One whose bonds the user has deleted stays as he
  // left it.
  const isWhole = ({ curves, bonds }: { curves: Ids; bonds: Ids }) =>
    way === 'undo' ? isThere(bonds) : !isThere(curves);
  const whole = shapes.filter(isWhole);
  // Until the kernel has answered, one that is being deleted still shows.
  const shown = new Set(fleeting.filter(({ id, isDeleted }) => isDeleted && isThere([id])));
  return () =>
    whole.some(({ curves, bonds }) => isThere(curves) && !isThere(bonds)) ||
    fleeting.some(element => isThere([element.id]) !== shown.has(element));
}
