import type { StompClient } from './StompClient.ts';

/** What following and notices need of the workspace's connection, which hands itself in. */
export interface Hub {
  /** Undefined while no workspace is open. */
  readonly client?: StompClient;
}
