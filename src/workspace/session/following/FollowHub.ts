import type { StompClient } from '../hub/StompClient.ts';

/** What follow mode needs of the workspace's connection, which hands itself in. */
export interface FollowHub {
  readonly client?: StompClient;
}
