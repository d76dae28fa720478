import { commentManager } from '../comments/commentManager.ts';
import type { CommentChange } from '../comments/comments.ts';
import type { StompClient } from './StompClient.ts';

const modes: readonly string[] = [
  'add',
  'update',
  'delete',
  'addReply',
  'updateReply',
] satisfies CommentChange['mode'][];

/** Hears of every comment in the project, this user's own too. */
export function subscribeComments(client: StompClient, projectId: string): void {
  client.subscribe(`/syncComment/${projectId}`, (body, { mode = '' }) => {
    const told = JSON.parse(new TextDecoder().decode(body));
    if (told && modes.includes(mode)) commentManager.syncComment({ mode, told } as CommentChange);
  });
}
