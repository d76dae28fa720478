import { eventBus } from '../../../common/eventBus.ts';
import { coeditorManager } from '../coeditors/coeditorManager.ts';
import { type Notice, readNotice, readNotices } from '../coeditors/notices.ts';
import { following } from '../following/following.ts';
import type { HeldTopics } from '../hub/HeldTopics.ts';

/** Keeps the list of those who work in the project, from the answer to this session's own arrival on. */
export function subscribeCoeditors(topics: HeldTopics, projectId: string, sessionId: string): void {
  coeditorManager.connectionId = sessionId;
  topics.subscribe('/user/getCoeditors', body =>
    coeditorManager.initCoeditors(readNotices(body).flatMap(recordsOf), sessionId),
  );
  topics.subscribe(`/addCoeditor/${projectId}`, body => {
    for (const coeditor of recordsOf(readNotice(body))) coeditorManager.addCoeditor(coeditor);
  });
  topics.subscribe(`/removeCoeditor/${projectId}`, body => remove(new TextDecoder().decode(body)));
}

/** Without a connection's id two sessions couldn't be told apart, so such a record is left out. */
const recordsOf = ({ connectionId, name = '', documentId = '' }: Notice) =>
  connectionId ? [{ connectionId, name, documentId }] : [];

function remove(connectionId: string): void {
  if (!connectionId) return;
  const followee = coeditorManager.following;
  if (followee?.connectionId === connectionId) {
    following.end();
    eventBus.emit('leaveWorkspace', followee);
  }
  coeditorManager.removeCoeditor(connectionId);
}
