import { eventBus } from '../../../common/eventBus.ts';
import { readNotice } from '../coeditors/notices.ts';
import { readChange } from '../comments/comments.ts';
import type { HeldTopics } from '../hub/HeldTopics.ts';

/**
 * Hears of every comment in the project, this user's own too. It also listens while an old version is shown, where he
 * sees no comments, so that new ones are marked when he comes back.
 */
export function subscribeComments(topics: HeldTopics, projectId: string): void {
  topics.subscribe(`/syncComment/${projectId}`, (body, { mode }) => {
    const change = readChange(mode, JSON.parse(new TextDecoder().decode(body)));
    if (change) eventBus.emit('commentChanged', change);
  });
  topics.subscribe('/user/createComment', body => {
    const { code, message } = readNotice(body);
    if (code) eventBus.emit('commentRefused', message ?? '');
  });
}
