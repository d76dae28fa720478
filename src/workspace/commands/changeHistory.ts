import { sketchMode } from '../scene/sketchMode.ts';
import { commandServices } from './commandServices.ts';
import { runningCommand } from './runningCommand.ts';

export type Way = 'undo' | 'redo';

/**
 * Takes back the last step of the running command or, when it has none, the last change of the document; or makes it
 * again. In a sketch that concerns this user alone.
 */
export function changeHistory(way: Way): void {
  if (runningCommand[way]()) return;
  if (!runningCommand.outlivesHistory) runningCommand.end();
  if (sketchMode.active) commandServices.sketchQueue[way]();
  // The kernel gets these in the order in which the user has pressed, before whatever he hides or changes next.
  else commandServices.goStep(way);
}
