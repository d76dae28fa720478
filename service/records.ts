// What the local service remembers of each thing.

export type User = {
  id: string;
  username: string;
  /** A salted hash, "" for a user without a password. */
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
  /** A sample's picture under /prod/thumbnails, "" for a project that shows that of its documents. */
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
  /** "" where nobody knows. */
  createUserId: string;
  createUserName: string;
  inTrash: boolean;
  /** A picture under /prod/thumbnails or its data address, "" for a document without one. */
  thumbnail: string;
  activeVersionId: string;
  /** Set for an assembly that came without some of its parts. */
  losePartMessage?: string;
  /** What the kernel opens: one of its samples, or a file that holds what was read from an import. */
  model?: string;
  /** Names the files of an imported document (`filesOf`). Its copies share them. */
  imported?: string;
  /** The document whose model a drawing shows. */
  drawnFrom?: string | undefined;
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
  /** The upload that a conversion reads. */
  imported?: string | undefined;
  failureReason?: string;
  /** How often the reader of its file has ended without an answer. */
  interruptions?: number;
};

/** A place in a document's history. */
export type Version = {
  id: string;
  versionName: string;
  branchName: string;
  parentId: string | null;
  description: string;
  createUser: string;
  createTime: number;
  /** The working state at a branch's head. */
  virtual: boolean;
  /** The last change that was saved before it. */
  microversionId: string | null;
  documentId: string;
  projectId: string;
};

/** One saved change of a document. It stays as it is. */
export type SavedChange = Readonly<{
  id: string;
  /** The branch's working state that it was made in. */
  nodeId: string;
  projectId: string;
  documentId: string;
  createUser: string;
  createTime: number;
  operationType: string;
  operationTarget: string;
}>;

/** "f" for a folder, "p" for a project. */
export type ItemKind = 'f' | 'p';

/** What somebody may do in a project or a folder. The owner has all other rights, too. */
export type Right = 'Owner' | 'Read' | 'Write' | 'Copy' | 'Export' | 'Comment' | 'Share';

/** The rights of one more user on an item, and on all that lies in it. */
export type Share = {
  targetId: string;
  kind: ItemKind;
  itemId: string;
  userId: string;
  targetName: string;
  sharerId: string;
  permission: Right;
  accessRights: Right[];
  shareTime: number;
};

/** A comment or a reply. */
export type Text = {
  readonly id: string;
  readonly userId: string;
  userName: string;
  text: string;
  readonly createTime: number;
  readonly projectId: string;
  readonly documentId: string;
};

export type Reply = Text & { readonly commentId: string };

export type Comment = Text & {
  lastEditTime: number;
  replies: Reply[];
  /** The model's element that it points at, "" for none. */
  elementTopoId: string;
  resolved: boolean;
  resolvedUserId: string;
  resolvedUserName: string;
  readonly img: string;
};

/** The order in which the service sends its lists. */
export const latestFirst = <Item extends { lastEditTime: number }>(items: readonly Item[]): Item[] =>
  [...items].sort((a, b) => b.lastEditTime - a.lastEditTime);

export function pageOf<Item>(items: Item[], page: unknown, size: unknown): Item[] {
  return items.slice(Number(page) * Number(size), (Number(page) + 1) * Number(size));
}
