/** What a notice tells of a command or of the edit of a feature. */
export const SyncOperationType = { START: 'START', STOP: 'STOP' } as const;
export type SyncOperationType = (typeof SyncOperationType)[keyof typeof SyncOperationType];
