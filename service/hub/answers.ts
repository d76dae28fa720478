// Where the hub's answers go, and what they say when it refuses.
import type { Frame } from './frames.ts';
import type { Session } from './Session.ts';

const commandRequests = ['/executeCommands', '/executeCommandsAndBroadcast', '/queryCommands'];

/** The kernel takes these requests one after the other. */
export const isCommandRequest = ({ headers }: Frame): boolean =>
  commandRequests.includes(headers.destination ?? '');

/** Where the answer to a request goes, "" for one that nobody answers. */
export function topicOf({ id }: Session, { headers }: Frame): string {
  const { destination = '', documentId, nodeId } = headers;
  const topics: Record<string, string> = {
    '/getSession': '/user/session',
    '/connectProject': '/user/getCoeditors',
    '/loadDocument': `/loadDocument/${documentId}/${nodeId}/${id}`,
    '/executeCommands': '/user/commandResult',
    '/executeCommandsAndBroadcast': '/user/commandResultBroadcast',
    '/queryCommands': '/user/queryCommandResult',
    '/saveMicroversion': `/onSaveMicroversion/${id}`,
    '/startFollowing': '/user/startFollowingAck',
  };
  // All that concerns comments is answered in one place.
  return topics[destination] ?? (/Comment$|Reply$/.test(destination) ? '/user/createComment' : '');
}

/** Answers a request that isn't done. */
export function fail(session: Session, frame: Frame, message: string): void {
  const topic = topicOf(session, frame);
  // A model is answered with a message of the kernel, too.
  if (isCommandRequest(frame) || frame.headers.destination === '/loadDocument')
    session.show(topic, { Status: 1, Error: { Code: '1', Description: message } });
  else session.tell(topic, { code: 500, message });
}
