// What the local service knows when it starts. Each subject keeps its own records here, in memory.
import { filesInMemory } from './files.ts';
import type { Comment, ProjectDocument, SavedChange, Task, User } from './records.ts';
import { sampleItems } from './sampleProjects.ts';

export function createData() {
  return {
    ...sampleItems(),
    /** By project id; filled when a project is first opened. */
    documents: new Map<string, ProjectDocument[]>(),
    savedChanges: [] as SavedChange[],
    /** By project id; filled when they are first asked for. */
    comments: new Map<string, Comment[]>(),
    files: filesInMemory(),
    /** Imports of today by user id. */
    imports: new Map<string, number>(),
    /** The newest first. */
    tasks: [] as Task[],
    /** How long a conversion takes, in milliseconds. */
    conversionTime: 8000,
    users: [] as User[],
    /** Session cookie to user name. */
    sessions: new Map<string, string>(),
    /** What new users said about their work. */
    answers: [] as unknown[],
    /** What each SMS code is good for: purpose and phone number. */
    smsCodes: new Set<string>(),
    /** WeChat and Apple accounts that tried to sign in and belong to nobody yet, by token. */
    strangers: new Map<string, { symbol: string; id: string }>(),
    /** Tokens that allow one change of a password or a phone number, with the number that was proved. */
    permits: new Map<string, string>(),
    /** Tokens with which a page of the web client signs in as the app's user, once. */
    webTokens: new Map<string, string>(),
    /** Sign-in pages of the web client by token: the user who scanned and, in the end, confirmed. */
    webSignIns: new Map<string, { scannedBy?: string; confirmed?: boolean }>(),
  };
}

export type Data = ReturnType<typeof createData>;
