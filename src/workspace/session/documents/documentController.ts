// The documents of the current project: the list, the trash, the tree of folders and the folder that is shown. The home
// screen has lists of its own, which ask the service page by page. The shown folder, the order and what import tasks bring
// wait for a list of documents in the workspace.
import { expectList, formOf, httpClient, Refusal } from '../../../common/httpClient.ts';
import { userSession } from '../../../common/userSession.ts';
import { newestOnly } from '../../../common/watch.ts';
import { appManager } from '../appManager.ts';
import {
  type Document,
  DocumentFactory,
  type DocumentRecord,
  DocumentType,
  linkFolders,
  pathTo,
  rootCode,
} from './Document.ts';

export class DocumentController {
  activeDocument?: Document;
  documentInTrashList: Document[] = [];
  activeFolder?: Document;
  /** Always the same list, refilled in place. */
  readonly shownList: Document[] = [];
  /** A switch to another document has begun and its model isn't there yet: commands wait. */
  loadingInProgress = false;
  private readonly askForList = newestOnly();
  private documents = new Map<string, Document>();

  get documentList(): Document[] {
    return [...this.documents.values()];
  }

  addDocument(document: Document): void {
    if (!appManager.projectId || document.projectId !== appManager.projectId) return;
    const listed = this.getDocumentById(document.id);
    if (!listed) this.documents.set(document.id, document);
    else if (listed.type === DocumentType.ToConvertDocument) convert(listed, document);
  }

  /** Not called yet. */
  addDocumentInTrash(document: Document): void {
    this.documentInTrashList.push(document);
  }

  setActiveDocument(document: Document | undefined): void {
    if (!document) return;
    if (this.activeDocument) this.activeDocument.active = false;
    document.active = true;
    this.activeDocument = document;
  }

  /**
   * Gives the documents of any project to whoever asks. Only those of the current one are kept here, unless they have been
   * asked for again since.
   */
  async getAllDocumentsOfProject(projectId: string, suffix = ''): Promise<Document[]> {
    const isCurrent = () => projectId === appManager.projectId;
    const isNewest = isCurrent() ? this.askForList() : () => false;
    const reply = await httpClient.insist<unknown>(`/documents/${projectId}${suffix}`);
    const documents = expectList<DocumentRecord>(reply).map(DocumentFactory.parse);
    const listed = documents.filter(({ inTrash }) => !inTrash);
    linkFolders(listed);
    if (isNewest() && isCurrent()) {
      this.documents.clear();
      this.documentInTrashList = documents.filter(({ inTrash }) => inTrash);
      for (const document of listed) this.addDocument(document);
      this.buildShownList();
    }
    return listed;
  }

  /** Not called yet. */
  buildFolderTree(): void {
    linkFolders(this.documentList);
  }

  async getDocsByConvertingTaskId(taskId: string): Promise<void> {
    this.addRecords(await httpClient.get<unknown>(`/getDocsByConvertingTaskId/${taskId}`));
  }

  async getDocsByUploadTaskId(taskId: string): Promise<void> {
    this.addRecords(await httpClient.post<unknown>('/getDocsByUploadTaskId', formOf({ taskId }), true));
  }

  /** Not called yet. */
  setActiveFolder(folder?: Document): void {
    this.activeFolder = folder;
  }

  setActiveFolderByActiveDocument(): void {
    this.activeFolder = this.getDocumentById(this.activeDocument?.folderCode);
  }

  buildShownList(folderCode = rootCode): void {
    this.activeFolder = this.getDocumentById(folderCode);
    const inside = this.documentList.filter(document => document.folderCode === folderCode);
    this.shownList.splice(0, this.shownList.length, ...inside);
  }

  /** The folders from the top down to the one with that code. Not called yet. */
  getFolderPathByFolderCode(folderCode: string): Document[] {
    return pathTo(this.getDocumentById(folderCode));
  }

  getDocumentById(id: string | undefined): Document | undefined {
    return this.documents.get(id ?? '');
  }

  getDocumentNameById(id: string): string {
    return this.getDocumentById(id)?.getName() ?? '';
  }

  /** Not called yet. */
  getDefaultDocument(): Document | undefined {
    return this.documentList.find(({ type }) => type !== DocumentType.FolderDocument);
  }

  /** Not called yet. */
  getFoldersByFolderCode(folderCode: string): Document[] {
    return this.documentList.filter(
      document => document.type === DocumentType.FolderDocument && document.folderCode === folderCode,
    );
  }

  /** The documents, each followed by the folders around it that are not in the result yet. Not called yet. */
  getDocumentsWithFolders(documents: readonly Document[]): Document[] {
    const result = new Set<Document>();
    for (const document of documents) {
      result.add(document);
      let folder = this.folderAround(document);
      while (folder && !result.has(folder)) {
        result.add(folder);
        folder = this.folderAround(folder);
      }
    }
    return [...result];
  }

  /** A refusal fails with the service's own words. */
  async createDocument(
    projectId: string,
    name: string,
    type: DocumentType,
    folderCode: string,
  ): Promise<Document> {
    const fields = { projectId, docName: name, docType: type, folderCode };
    type Made = DocumentRecord & { message?: string };
    const record = await httpClient.change<Made | null>('/createDocument', formOf(fields));
    if (!record?.documentName) throw new Refusal(record?.message);
    const document = DocumentFactory.parse(record);
    this.addDocument(document);
    if (projectId === appManager.projectId) this.buildShownList(folderCode);
    return document;
  }

  /** Deletes a folder with everything in it. */
  deleteDocumentById(id: string): void {
    const document = this.getDocumentById(id);
    if (!document) return;
    document.inTrash = true;
    this.documents.delete(id);
    this.documentInTrashList.push(document);
    if (document.type !== DocumentType.FolderDocument) return;
    for (const inside of this.documentList.filter(({ folderCode }) => folderCode === id))
      this.deleteDocumentById(inside.id);
  }

  restoreDocumentById(id: string): void {
    const document = this.documentInTrashList.find(trashed => trashed.id === id);
    if (!document) return;
    document.inTrash = false;
    this.documentInTrashList.splice(this.documentInTrashList.indexOf(document), 1);
    this.addDocument(document);
    if (document.type !== DocumentType.FolderDocument) return;
    for (const inside of this.documentInTrashList.filter(({ folderCode }) => folderCode === id))
      this.restoreDocumentById(inside.id);
  }

  renameDocumentById(id: string, name: string): void {
    const document = this.getDocumentById(id);
    if (document) document.aliasName = name;
    if (this.activeDocument?.id === id) this.activeDocument.aliasName = name;
  }

  /** Not called yet. */
  reorderDocument(document: Document, position: number): void {
    const rest = this.documentList.filter(({ id }) => id !== document.id);
    rest.splice(position, 0, document);
    this.documents = new Map(rest.map(each => [each.id, each]));
  }

  /** Keeps the trash and the shown folder. */
  dispose(): void {
    this.activeDocument = undefined;
    this.documents.clear();
    this.shownList.length = 0;
  }

  private folderAround({ folderCode }: Document): Document | undefined {
    const folder = this.documents.get(folderCode);
    return folder?.type === DocumentType.FolderDocument ? folder : undefined;
  }

  private addRecords(records: unknown): void {
    if (!Array.isArray(records)) return;
    for (const record of records) this.addDocument(DocumentFactory.parse(record));
  }
}

/** A finished conversion takes the place of the file that it was made from. */
function convert(listed: Document, converted: Document): void {
  const { folderCode, type, status, activeVersionId, baseDocumentName, createUserName, editorName } =
    converted;
  const fields = { folderCode, type, status, activeVersionId, baseDocumentName, createUserName, editorName };
  Object.assign(listed, fields);
}

export const documentController = new DocumentController();

userSession.onEnd(() => {
  documentController.dispose();
  documentController.documentInTrashList = [];
  documentController.activeFolder = undefined;
});
