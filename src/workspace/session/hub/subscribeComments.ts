import { commentManager } from '../comments/commentManager.ts';
import { readChange } from '../comments/comments.ts';
import type { HeldTopics } from './HeldTopics.ts';

/**
 * Hears of every comment in the project, this user's own too. Also in a version that can't be changed, where he sees none: what
 * is new is marked when he comes back.
 */
export function subscribeComments(topics: HeldTopics, projectId: string): void {
  topics.subscribe(`/syncComment/${projectId}`, (body, { mode }) => {
    const change = readChange(mode, JSON.parse(new TextDecoder().decode(body)));
    if (change) commentManager.syncComment(change);
  });
}
