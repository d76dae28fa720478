import { eventBus } from '../../../common/eventBus.ts';
import { type CoeditorRecord, coeditorManager } from '../coeditors/coeditorManager.ts';
import { following } from '../following/following.ts';
import type { StompClient } from './StompClient.ts';

/** Keeps the list of those who work in the project, from the answer to this session's own arrival on. */
export function subscribeCoeditors(client: StompClient, projectId: string, sessionId: string): void {
  coeditorManager.connectionId = sessionId;
  client.subscribe('/user/getCoeditors', body => {
    const coeditors: CoeditorRecord[] = JSON.parse(text(body));
    coeditorManager.initCoeditors(coeditors, sessionId);
  });
  client.subscribe(`/addCoeditor/${projectId}`, body => {
    const coeditor: CoeditorRecord | null = JSON.parse(text(body));
    if (coeditor) coeditorManager.addCoeditor(coeditor);
  });
  client.subscribe(`/removeCoeditor/${projectId}`, body => remove(text(body)));
}

const text = (body: Uint8Array) => new TextDecoder().decode(body);

function remove(connectionId: string): void {
  if (!connectionId) return;
  const followee = coeditorManager.following;
  if (followee?.connectionId === connectionId) {
    following.end();
    eventBus.emit('leaveWorkspace', followee);
  }
  coeditorManager.removeCoeditor(connectionId);
}
