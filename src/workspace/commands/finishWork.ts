import { unanswered } from '../session/unanswered.ts';
import { runningCommand } from './runningCommand.ts';

/**
 * Every way out of a sketch or a document begins with this, so that they all keep the same things: what a tool shows of
 * the user's drawing is made, and the kernel has answered all that he has changed.
 */
export async function finishWork(): Promise<void> {
  runningCommand.conclude();
  await unanswered.settled();
}
