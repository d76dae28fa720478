import { getStampTime, type ServiceTime } from '../../../common/time.ts';

export const DocumentType = {
  PartDocument: 'PartDocument',
  AssemblyDocument: 'AssemblyDocument',
  DrawingDocument: 'DrawingDocument',
  ImportDocument: 'ImportDocument',
  FolderDocument: 'FolderDocument',
  PdfDocument: 'PdfDocument',
  MeshDocument: 'MeshDocument',
  /** A file whose conversion has not finished. */
  ToConvertDocument: 'ToConvertDocument',
} as const;
export type DocumentType = keyof typeof DocumentType;

export const hasPages = (type?: DocumentType): type is 'PdfDocument' | 'DrawingDocument' =>
  type === DocumentType.PdfDocument || type === DocumentType.DrawingDocument;

/** The folder code of a project's top level. */
export const rootCode = '0';

/** A document as the service describes it; most fields may be missing. */
export type DocumentRecord = {
  documentType?: string;
  documentName?: string;
  _id?: string;
  id?: string;
  folderCode?: string | number | null;
  createTime?: ServiceTime;
  aliasName?: string;
  baseDocumentName?: string;
  activeVersionId?: string;
  inTrash?: boolean;
  thumbnail?: string;
  createUserName?: string;
  lastEditTime?: ServiceTime;
  editorName?: string;
  filePath?: string;
  status?: string;
  fileSource?: string;
  projectId?: string | number;
  losePartMessage?: string;
};

/** One document of a project. What kind it is stands in `type`, which changes when a conversion ends. */
export class Document {
  id = '';
  name: string;
  type: DocumentType;
  folderCode = '';
  previewImg = '/images/placeholder.jpg';
  createTime?: Date;
  active = false;
  thumbnail = 'unset';
  aliasName = '';
  activeVersionId = '';
  inTrash = false;
  parent?: Document;
  baseDocumentName = '';
  createUserName = '';
  lastEditTime?: Date;
  editorName = '';
  isSelected = false;
  duringOp = false;
  filePath = '';
  status = '';
  fileSource = '';
  projectId = '';
  losePartMessage = '';

  constructor(name: string, type: DocumentType = DocumentType.PartDocument) {
    this.name = name;
    this.type = type;
  }

  getName(): string {
    return this.aliasName || this.name;
  }
}

/** Tells each document in which of the folders it lies. */
export function linkFolders(documents: readonly Document[]): void {
  const folders = documents.filter(({ type }) => type === DocumentType.FolderDocument);
  const byId = new Map(folders.map(folder => [folder.id, folder]));
  for (const document of documents) document.parent = byId.get(document.folderCode);
}

/** The folders from the top down to the given one. */
export function pathTo(folder?: Document): Document[] {
  const path = new Set<Document>();
  for (let each = folder; each && !path.has(each); each = each.parent) path.add(each);
  return [...path].reverse();
}

export const DocumentFactory = {
  parse(record: DocumentRecord): Document {
    const { documentType = '', documentName = '', createTime, lastEditTime, folderCode, projectId } = record;
    const known = Object.hasOwn(DocumentType, documentType);
    const document = new Document(documentName, known ? (documentType as DocumentType) : undefined);
    document.id = record._id || record.id || '';
    document.folderCode = String(folderCode ?? rootCode);
    if (createTime) document.createTime = getStampTime(createTime);
    document.lastEditTime = lastEditTime ? getStampTime(lastEditTime) : document.createTime;
    document.projectId = String(projectId ?? '');
    document.inTrash = record.inTrash ?? false;
    for (const field of texts) document[field] = record[field] ?? document[field];
    return document;
  },
};

const texts = [
  'aliasName',
  'baseDocumentName',
  'activeVersionId',
  'thumbnail',
  'createUserName',
  'editorName',
  'filePath',
  'status',
  'fileSource',
  'losePartMessage',
] as const satisfies (keyof Document & keyof DocumentRecord)[];
