// Some shapes take the kernel two steps: one for their curves, and one for what holds those. To the user they are one step.
import { halfSteps } from '../../commands/changeHistory.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ElementId } from '../../scene/types.ts';

type Ids = readonly ElementId[];

let shapes: readonly { curves: Ids; bonds: Ids }[] = [];

const isThere = (ids: Ids) => ids.some(id => sketchManager.getElementById(id));

/** From now on undo and redo take both steps at once. */
export function keepWhole(curves: Ids, bonds: Ids): void {
  shapes = [...shapes, { curves, bonds }];
  halfSteps.add(beforeStep);
}

export function forgetShapes(): void {
  shapes = [];
}

function beforeStep(way: 'undo' | 'redo'): () => boolean {
  // Only shapes that this step can take apart or bring back count. One whose bonds the user has deleted stays as he
  // left it.
  const isWhole = ({ curves, bonds }: { curves: Ids; bonds: Ids }) =>
    way === 'undo' ? isThere(bonds) : !isThere(curves);
  const whole = shapes.filter(isWhole);
  return () => whole.some(({ curves, bonds }) => isThere(curves) && !isThere(bonds));
}
