import type { Message } from '../../../modeldata/reader/ModelDataReader.ts';
import type { KernelCommand } from '../hub/KernelCommand.ts';
import type { StompClient } from '../hub/StompClient.ts';

/** What follow mode needs of the workspace's connection, which hands itself in. */
export interface FollowHub {
  readonly client?: StompClient;
  executeCommands(commands: readonly KernelCommand[], callback?: (reply: Message) => void): void;
}
