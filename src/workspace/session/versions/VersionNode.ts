import { getStampTime, type ServiceTime } from '../../../common/time.ts';

export type VersionRecord = {
  id: string;
  versionName?: string;
  branchName?: string;
  parentId?: string | null;
  description?: string;
  createUser?: string;
  createTime?: ServiceTime;
  virtual?: boolean;
  microversionId?: string | null;
  projectId?: string;
  documentId?: string;
  /** Only in a refusal, instead of a version. */
  message?: string;
};

/** A place in a document's history. A branch's working state is a virtual node, the only one that can be edited. */
export class VersionNode {
  id = '';
  name = '';
  branchName = '';
  parentId: string | null = null;
  description = '';
  createUser = '';
  createTime: Date | null = null;
  isVirtual = false;
  /** The saved change at which a virtual node stands. */
  microversionId: string | null = null;
  documentId = '';

  static build(record: VersionRecord): VersionNode {
    return Object.assign(new VersionNode(), {
      id: record.id,
      name: record.versionName ?? '',
      branchName: record.branchName ?? '',
      parentId: record.parentId ?? null,
      description: record.description || '',
      createUser: record.createUser ?? '',
      createTime: record.createTime ? getStampTime(record.createTime) : new Date(),
      isVirtual: record.virtual ?? false,
      microversionId: record.microversionId ?? null,
      documentId: record.documentId ?? '',
    });
  }

  static named(name: string, description: string): VersionNode {
    return Object.assign(new VersionNode(), { name, description });
  }

  toJson() {
    return { VersionName: this.name, Description: this.description };
  }
}

export type MicroVersionRecord = Partial<
  Record<
    'id' | 'nextId' | 'projectId' | 'documentId' | 'createUser' | 'operationType' | 'operationTarget',
    string
  >
> & { createTime?: ServiceTime };

/** One saved change inside a branch. */
export class MicroVersionNode {
  id = '';
  nextId = '';
  projectId = '';
  documentId = '';
  documentName = '';
  createUser = '';
  createTime: Date | null = null;
  operationType = '';
  operationTarget = '';

  static parse({ createTime, ...texts }: MicroVersionRecord): MicroVersionNode {
    const time = createTime ? getStampTime(createTime) : null;
    return Object.assign(new MicroVersionNode(), texts, { createTime: time });
  }
}
