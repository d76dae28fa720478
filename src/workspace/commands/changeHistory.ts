import { type Message, ModelDataReader } from '../../modeldata/reader/ModelDataReader.ts';
import { sketchMode } from '../scene/sketchMode.ts';
import { KernelCommands } from '../session/hub/KernelCommand.ts';
import { kernel } from '../session/hub/kernel.ts';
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
  else commandServices.sketchQueue.go(way);
}

/** Goes a step through the changes that the kernel has made. Gives its answer if there was one. */
export async function goStep(way: Way): Promise<Message | undefined> {
  const Commands = KernelCommands[way]();
  const { outcome, reply, isShared } = await kernel.ask('history', Commands);
  if (outcome !== 'accepted') return undefined;
  if (isShared && !isInSketch(reply))
    kernel.record({ OperationType: way === 'undo' ? 'Undo' : 'Redo', OperationTarget: '', Commands });
  return reply;
}

/** The step led into a sketch, or changed one: leaving that sketch will be the recorded change. */
function isInSketch(reply: Message): boolean {
  const [first] =
    ModelDataReader.getFeatureDatasObjArray(ModelDataReader.getData<'IncrementalData'>(reply)) ?? [];
  if (!first || ModelDataReader.getType(first) !== 'Sketch') return false;
  const change = ModelDataReader.getOpt(first);
  return Boolean(change) && change !== 'Add' && change !== 'Delete';
}
