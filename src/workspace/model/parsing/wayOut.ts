// An undo may lead out of a sketch while the redo that leads back in is on its way. What both bring shows together, so that
// no touch of a hasty user falls between.
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import { type End, whileOpen } from '../../scene/workspaceLife.ts';
import { sessionServices } from '../sessionServices.ts';

let held: Message | undefined;
let forget: End = () => {};

/** Keeps the message back if it is such a way out. */
export function holdWayOut(reply: Message, mode: string | undefined): boolean {
  const leadsOut = mode === 'undo' && sketchMode.active && !ModelDataReader.getSketchWorkState(reply);
  if (!leadsOut || !sessionServices.sketchService.isReturning) return false;
  held = reply;
  forget = whileOpen(() => {
    held = undefined;
  });
  return true;
}

/** What was kept back, before the next message shows. */
export function takeWayOut(): Message | undefined {
  const reply = held;
  forget();
  return reply;
}
