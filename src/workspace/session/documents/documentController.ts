import { expectList, formOf, httpClient } from '../../../common/httpClient.ts';
import { newestOnly } from '../../../common/newestOnly.ts';
import { userSession } from '../../../common/userSession.ts';
import { appManager } from '../appManager.ts';
import { type Document, DocumentFactory, type DocumentRecord, DocumentType } from './Document.ts';

/** The documents of the current project, and the one that the workspace shows. */
export class DocumentController {
  activeDocument?: Document;
  /** A switch to another document has begun and its model isn't there yet: commands wait. */
  loadingInProgress = false;
  private readonly askForList = newestOnly();
  private readonly documents = new Map<string, Document>();

  get documentList(): Document[] {
    return [...this.documents.values()];
  }

  addDocument(document: Document): void {
    if (!appManager.projectId || document.projectId !== appManager.projectId) return;
    const listed = this.getDocumentById(document.id);
    if (!listed) this.documents.set(document.id, document);
    else if (listed.type === DocumentType.ToConvertDocument) convert(listed, document);
  }

  /** An answer that is no longer the latest one asked for changes nothing. */
  async getAllDocumentsOfProject(projectId: string, suffix = ''): Promise<void> {
    const isNewest = this.askForList();
    const reply = await httpClient.get<unknown>(`/documents/${projectId}${suffix}`);
    if (!isNewest() || projectId !== appManager.projectId) return;
    const records = expectList<DocumentRecord>(reply);
    this.documents.clear();
    this.addRecords(records.filter(({ inTrash }) => !inTrash));
  }

  async getDocsByConvertingTaskId(taskId: string): Promise<void> {
    this.addRecords(await httpClient.get<unknown>(`/getDocsByConvertingTaskId/${taskId}`));
  }

  async getDocsByUploadTaskId(taskId: string): Promise<void> {
    this.addRecords(await httpClient.post<unknown>('/getDocsByUploadTaskId', formOf({ taskId }), true));
  }

  /** From the top down to the folder of that code. */
  getFolderPathByFolderCode(folderCode: string): Document[] {
    const path = new Set<Document>();
    let folder = this.getDocumentById(folderCode);
    while (folder && !path.has(folder)) {
      path.add(folder);
      folder = this.getDocumentById(folder.folderCode);
    }
    return [...path].reverse();
  }

  getDocumentById(id: string | undefined): Document | undefined {
    return this.documents.get(id ?? '');
  }

  getDocumentNameById(id: string): string {
    return this.getDocumentById(id)?.getName() ?? '';
  }

  async createDocument(
    projectId: string,
    name: string,
    type: DocumentType,
    folderCode: string,
  ): Promise<Document | undefined> {
    const fields = { projectId, docName: name, docType: type, folderCode };
    const record = await httpClient.post<DocumentRecord | null>('/createDocument', formOf(fields), true);
    if (!record?.documentName) return undefined;
    const document = DocumentFactory.parse(record);
    this.addDocument(document);
    return document;
  }

  /** A folder takes everything below it along. */
  deleteDocumentById(id: string): void {
    const document = this.getDocumentById(id);
    if (!document) return;
    this.documents.delete(id);
    if (document.type !== DocumentType.FolderDocument) return;
    for (const inside of this.documentList.filter(({ folderCode }) => folderCode === id))
      this.deleteDocumentById(inside.id);
  }

  renameDocumentById(id: string, name: string): void {
    const document = this.getDocumentById(id);
    if (document) document.aliasName = name;
    if (this.activeDocument?.id === id) this.activeDocument.aliasName = name;
  }

  dispose(): void {
    this.activeDocument = undefined;
    this.documents.clear();
  }

  private addRecords(records: unknown): void {
    if (!Array.isArray(records)) return;
    for (const record of records) this.addDocument(DocumentFactory.parse(record));
  }
}

/** A finished conversion takes the place of the file that it was made from. */
function convert(listed: Document, converted: Document): void {
  const { folderCode, type, activeVersionId, createUserName } = converted;
  Object.assign(listed, { folderCode, type, activeVersionId, createUserName });
}

export const documentController = new DocumentController();

userSession.onEnd(() => documentController.dispose());
