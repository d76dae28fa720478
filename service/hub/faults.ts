// Tests plant faults in `server.faults`. Here they delay a request, cut its line, or replace or lose its answer.
import type { Fault } from '../server.ts';
import { isCommandRequest, topicOf } from './answers.ts';
import type { Frame } from './frames.ts';
import type { Session } from './Session.ts';

/** `receive` does what the request asks for. */
export async function suffer(
  session: Session,
  frame: Frame,
  fault: Fault,
  receive: () => void,
): Promise<void> {
  const wait = () => fault.delay && new Promise(resolve => setTimeout(resolve, fault.delay));
  if (isCommandRequest(frame)) {
    // What the kernel is asked later waits, too.
    session.turn = session.turn.then(wait);
    await session.turn;
  } else await wait();
  const topic = topicOf(session, frame);
  if (fault.cut) session.socket.terminate();
  else if ('reply' in fault) session.tell(topic, fault.reply);
  else {
    if (fault.lost) session.silentTopic = topic;
    try {
      receive();
    } finally {
      session.silentTopic = '';
    }
  }
}
