// What the local service knows when it starts: samples. Each subject keeps its own records here. With a folder
// (service/keeping/) every list, map and set outlives the service as it is, so they hold plain data.
import { filesInMemory } from './keptFiles.ts';
import { shortMemories } from './model/history/shortMemories.ts';
import type { Comment, ProjectDocument, SavedChange, Task, Version } from './records.ts';
import { sampleItems } from './sampleProjects.ts';
import { sampleUsers } from './sampleUsers.ts';

/** Writes down what was changed. */
export type Keeper = {
  /** How often changes have been taken back, because they couldn't be kept. */
  readonly losses: number;
  /**
   * Call it before anybody is told of a change. It throws if the change couldn't be kept and has been taken back. That
   * takes back the changes of all requests that are under way, so one that has waited in between hands in the `losses`
   * that it read at its beginning.
   */
  keep(losses?: number): void;
};

export function createData() {
  return {
    ...sampleItems(),
    /** By project id; filled when a project is first opened. */
    documents: new Map<string, ProjectDocument[]>(),
    /** The versions of each document, by its id; filled when they are first asked for. */
    versions: new Map<string, Version[]>(),
    /** Frozen, so that nobody looks through the long list for what may have changed. */
    savedChanges: [] as SavedChange[],
    /** By project id; filled when they are first asked for. */
    comments: new Map<string, Comment[]>(),
    /** The views that users have saved of a document, with those that came with it, by document id. */
    views: new Map<string, readonly object[]>(),
    /** How documents are weighed, by their ids. */
    massOptions: new Map<string, object>(),
    /** By user id. */
    units: new Map<string, object>(),
    files: filesInMemory(),
    keeper: { losses: 0, keep() {} } as Keeper,
    memories: shortMemories(),
    /** The documents that have a file of steps. If it is missing, they have lost them. */
    begun: new Set<string>(),
    /** The uploads whose models come from an older version of the service. They are read anew (`rereadImports.ts`). */
    outdated: new Set<string>(),
    /** When each user has imported something of late, by his id. */
    imports: new Map<string, number[]>(),
    /** The newest first. */
    tasks: [] as Task[],
    users: sampleUsers(),
    /** Session cookie to user id, or to `endedSession`. */
    sessions: new Map<string, string>(),
    /** What new users said about their work. */
    answers: [] as unknown[],
    /** What users have written on the feedback page. */
    feedback: [] as { userId: string; text: string }[],
    /** What each SMS code is good for: purpose and phone number. */
    smsCodes: new Set<string>(),
    /** WeChat and Apple accounts that tried to sign in and belong to nobody yet, by token. */
    strangers: new Map<string, { symbol: string; id: string }>(),
    /** Tokens that allow one change of a password or a phone number, with the number that was proved. */
    permits: new Map<string, string>(),
    /** Tokens with which a page of the web client signs in as the app's user, once: his id. */
    webTokens: new Map<string, string>(),
    /** The codes of links that open a project for reading, while who made them may share it. */
    accessCodes: new Map<string, { projectId: string; userId: string }>(),
    /** Sign-in pages of the web client by token: the id of the user who scanned and, in the end, confirmed. */
    webSignIns: new Map<string, { scannedBy?: string; confirmed?: boolean }>(),
  };
}

export type Data = ReturnType<typeof createData>;
