import { unanswered } from '../session/unanswered.ts';
import { valueEntry } from './panel/valueEntry.ts';
import { runningCommand } from './runningCommand.ts';

/** What a tool shows of the user's drawing is made. */
export async function concludeWork(): Promise<void> {
  // An expression that the user has typed for the tool belongs to what it makes. If it fails, he reads of that where he typed.
  if (valueEntry.working) await valueEntry.working.catch(() => {});
  runningCommand.conclude();
}

/**
 * Every way out of a sketch or a document begins with this, so that they all keep the same things: what a tool shows of
 * the user's drawing is made, and the kernel has answered all that he has changed.
 */
export async function finishWork(): Promise<void> {
  await concludeWork();
  await unanswered.settled();
}
