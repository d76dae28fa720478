import type { StompClient } from './StompClient.ts';

/** What following and notices need of the workspace's connection, which hands itself in. */
export interface Hub {
  /** Nothing while no workspace is open. */
  readonly client?: StompClient;
}
