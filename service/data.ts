// What the local service knows when it starts. Each subject keeps its own records here, in memory.
import { sampleItems } from './sampleProjects.ts';

export type User = {
  id: string;
  username: string;
  /** As the app enciphers it. */
  password: string;
  nickname: string;
  avatar: string;
  phoneNumber: string;
  /** The WeChat (1) and Apple (2) accounts that sign this user in. */
  thirdParties: Partial<Record<string, string>>;
};

type Item = {
  id: string;
  /** The folder that holds it, "0" at the top. */
  folderCode: string;
  ownerId: string;
  ownerName: string;
  createUserId: string;
  createUserName: string;
  createTime: number;
  lastEditTime: number;
  inTrash: boolean;
};

export type Folder = Item & { folderName: string };

export type Project = Item & {
  projectName: string;
  privateOwned: boolean;
  labels: { labelName: string }[];
  likeCount: number;
  copyCount: number;
  /** A file under service/thumbnails, "" for a project without a picture. */
  thumbnail: string;
};

export type ProjectDocument = {
  id: string;
  projectId: string;
  documentType: string;
  documentName: string;
  aliasName?: string;
  folderCode: string;
  createTime: number;
  lastEditTime: number;
  createUserName: string;
  editorName: string;
  inTrash: boolean;
  /** A file under service/thumbnails, "" for a document without a picture. */
  thumbnail: string;
  activeVersionId: string;
  /** Says so when an assembly came without some of its parts. */
  losePartMessage?: string;
  /** The kernel's sample that it opens. */
  sample?: string;
};

/** An upload, a download or a conversion. */
export type Task = {
  id: string;
  name: string;
  type: string;
  status: string;
  projectId: string;
  createUserId: string;
  createUserName: string;
  createTime: number;
  lastEditTime: number;
  /** What a conversion makes. */
  documentId?: string;
  failureReason?: string;
};

/** One saved change of a document. */
type SavedChange = {
  id: string;
  /** The change after it, "" for the last one. */
  nextId: string;
  /** The branch's working state that it was made in. */
  nodeId: string;
  projectId: string;
  documentId: string;
  createUser: string;
  createTime: number;
  operationType: string;
  operationTarget: string;
};

/** One item opened to one more user. */
export type Share = {
  targetId: string;
  /** "f" for a folder, "p" for a project. */
  kind: 'f' | 'p';
  itemId: string;
  targetName: string;
  sharerId: string;
  permission: string;
  accessRights: string[];
  /** It came with a folder that holds the item. */
  concatenated: boolean;
  shareTime: number;
};

export function createData() {
  return {
    ...sampleItems(),
    /** By project id; filled when a project is first opened. */
    documents: new Map<string, ProjectDocument[]>(),
    savedChanges: [] as SavedChange[],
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
