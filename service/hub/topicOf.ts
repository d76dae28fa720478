import type { Frame } from './frames.ts';
import type { Session } from './Session.ts';

/** Where the answer to a request goes. */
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
  };
  return topics[destination] ?? '';
}
