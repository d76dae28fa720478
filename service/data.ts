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
  shareTime: number;
};

export function createData() {
  return {
    ...sampleItems(),
    users: [] as User[],
    /** Session cookie to user name. */
    sessions: new Map<string, string>(),
  };
}

export type Data = ReturnType<typeof createData>;
