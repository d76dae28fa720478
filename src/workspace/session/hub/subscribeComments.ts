import { commentManager } from '../comments/commentManager.ts';
import type { CommentChange } from '../comments/comments.ts';
import type { HeldTopics } from './HeldTopics.ts';

const modes: readonly string[] = [
  'add',
  'update',
  'delete',
  'addReply',
  'updateReply',
] satisfies CommentChange['mode'][];

/** Hears of every comment in the project, this user's own too. */
export function subscribeComments(topics: HeldTopics, projectId: string): void {
  topics.subscribe(`/syncComment/${projectId}`, (body, { mode = '' }) => {
    const told = JSON.parse(new TextDecoder().decode(body));
    if (told && modes.includes(mode)) commentManager.syncComment({ mode, told } as CommentChange);
  });
}
