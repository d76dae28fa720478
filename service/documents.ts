// The documents of each project. A document with a model opens in the kernel.
import { randomUUID } from 'node:crypto';
import { isBinned, isDeleted } from './bin.ts';
import type { Data } from './data.ts';
import { scanMaterial, scanModel } from './model/samples/scan.ts';
import { checkName } from './names.ts';
import { latestFirst, type Project, type ProjectDocument, type User } from './records.ts';
import { isSample } from './sampleProjects.ts';
import { type Call, fieldsOf, type LocalServer, ok, refuse } from './server.ts';
import { userPaths } from './users.ts';

type Sample = Pick<ProjectDocument, 'documentName' | 'documentType' | 'model' | 'thumbnail' | 'imported'>;

const samples: Sample[] = [
  { documentName: '法兰盘 DN80', documentType: 'PartDocument', model: 'flange', thumbnail: 'doc_flange' },
  { documentName: '减速器箱体', documentType: 'PartDocument', model: 'housing', thumbnail: 'doc_housing' },
  { documentName: '定位夹具', documentType: 'PartDocument', model: 'fixture', thumbnail: 'doc_fixture' },
  { documentName: '标注图例', documentType: 'PartDocument', model: 'legend', thumbnail: 'doc_legend' },
  { documentName: '法兰连接组件', documentType: 'AssemblyDocument', model: 'joint', thumbnail: 'doc_joint' },
  {
    documentName: '管道视镜',
    documentType: 'AssemblyDocument',
    model: 'sightGlass',
    thumbnail: 'doc_sightGlass',
  },
  {
    documentName: '法兰盘 工程图',
    documentType: 'DrawingDocument',
    thumbnail: 'doc_drawing',
    imported: 'drawing',
  },
  { documentName: '花瓶 扫描件', documentType: 'MeshDocument', thumbnail: 'doc_scan' },
  {
    documentName: '装配工艺说明',
    documentType: 'PdfDocument',
    thumbnail: 'doc_instructions',
    imported: 'instructions',
  },
];
const standardParts: Sample[] = [
  { documentName: '六角螺栓 M12', documentType: 'PartDocument', model: 'bolt', thumbnail: 'doc_bolt' },
];

const day = 86_400_000;

/** A sample project gets its documents when somebody first asks for them. */
export function documentsOf(data: Data, projectId: string): ProjectDocument[] {
  const known = data.documents.get(projectId);
  if (known) return known;
  const project = data.projects.find(({ id }) => id === projectId);
  if (!project || !isSample(project)) return [];
  let { lastEditTime } = project;
  const make = (sample: Sample, folderCode = '0') => {
    const people = madeBy({ id: project.ownerId, nickname: project.ownerName });
    const times = { createTime: lastEditTime - 2 * day, lastEditTime };
    lastEditTime -= 0.7 * day;
    return newDocument(projectId, { ...sample, ...people, ...times, folderCode });
  };
  const folder = make({ documentName: '标准件', documentType: 'FolderDocument', thumbnail: '' });
  const documents = [
    folder,
    ...samples.map(sample => make(sample)),
    ...standardParts.map(sample => make(sample, folder.id)),
  ];
  nameModel(documents);
  data.documents.set(projectId, documents);
  return documents;
}

/** The sample drawing shows the flange. */
export function nameModel(documents: readonly ProjectDocument[]): void {
  const flange = documents.find(({ model }) => model === 'flange');
  for (const document of documents) if (document.imported === 'drawing') document.drawnFrom = flange?.id;
}

/** Copies the documents of a project for a copy of that project, and gives each original with its copy. */
export function copyDocuments(
  documents: readonly ProjectDocument[],
  projectId: string,
): Map<ProjectDocument, ProjectDocument> {
  const ids = new Map(documents.map(({ id }) => [id, randomUUID() as string]));
  const copyOf = (document: ProjectDocument) => {
    const id = ids.get(document.id) ?? '';
    const folderCode = ids.get(document.folderCode) ?? '0';
    const drawnFrom = ids.get(document.drawnFrom ?? '');
    return { ...document, id, projectId, folderCode, drawnFrom, activeVersionId: `${id}-main` };
  };
  return new Map(documents.map(document => [document, copyOf(document)]));
}

export const allDocuments = (data: Data): ProjectDocument[] => [...data.documents.values()].flat();

export function findDocument(data: Data, id: string): ProjectDocument | undefined {
  return allDocuments(data).find(document => document.id === id);
}

export const nameOf = (document?: ProjectDocument): string =>
  document?.aliasName || document?.documentName || '';

/** Marks the document and its project as edited just now, which puts them first in their lists. */
export function touch(data: Data, document?: ProjectDocument): void {
  const project = data.projects.find(({ id }) => id === document?.projectId);
  for (const edited of [document, project]) if (edited) edited.lastEditTime = Date.now();
}

/** A project without a picture of its own shows that of its first document that has one, also in the recycle bin. */
export function pictureOf(data: Data, { id, thumbnail }: Project): string {
  const pictured = data.documents.get(id)?.find(document => document.thumbnail && !isDeleted(data, document));
  return thumbnail || pictured?.thumbnail || '';
}

const madeBy = ({ id, nickname }: Pick<User, 'id' | 'nickname'>) => ({
  createUserId: id,
  createUserName: nickname,
});

type Fields = Partial<ProjectDocument> & Pick<ProjectDocument, 'documentName' | 'documentType'>;

export function newDocument(projectId: string, fields: Fields): ProjectDocument {
  const id = randomUUID();
  const now = Date.now();
  const people = madeBy({ id: '', nickname: '' });
  const places = { folderCode: '0', inTrash: false, thumbnail: '', activeVersionId: `${id}-main` };
  return { id, projectId, createTime: now, lastEditTime: now, ...people, ...places, ...fields };
}

/** Puts what the user has made or brought into the project. */
export function addDocument(data: Data, user: User, projectId: string, fields: Fields): ProjectDocument {
  const document = newDocument(projectId, { ...fields, ...madeBy(user) });
  documentsOf(data, projectId).push(document);
  touch(data, document);
  return document;
}

/** The document as clients get it: with the address of its picture, and without the names of its files. */
export const shown = (
  { model: _, imported: _file, drawnFrom: _model, thumbnail, ...document }: ProjectDocument,
  { request }: Call,
) => ({
  ...document,
  editorName: document.createUserName,
  thumbnail: thumbnail && new URL(thumbnail, new URL('/prod/thumbnails/', request.url)).href,
});

export function documentPaths(server: LocalServer, data: Data): void {
  const { on } = userPaths(server, data);

  server.on('GET /prod/documents/:project', 'Read', call =>
    latestFirst(documentsOf(data, call.params.project ?? '')).map(document => ({
      ...shown(document, call),
      inTrash: isBinned(data, document),
    })),
  );

  on('POST /prod/createDocument', 'Write', async (user, call) => {
    const { projectId = '', docName = '', docType = '', folderCode = '0' } = await fieldsOf(call);
    checkName(docName);
    const fields = { documentName: docName, documentType: docType, folderCode };
    return shown(addDocument(data, user, projectId, fields), call);
  });

  server.on('POST /prod/document/rename', 'Write', async call => {
    const { documentId = '', documentName = '' } = await fieldsOf(call);
    const document = findDocument(data, documentId);
    if (!document) return refuse(404, '文档不存在');
    checkName(documentName);
    document.aliasName = documentName;
    touch(data, document);
    return ok();
  });

  server.on('POST /prod/deleteDocument', { inBin: 'Write' }, async ({ body }) => {
    for (const id of (await body.form()).getAll('documentIds'))
      Object.assign(findDocument(data, String(id)) ?? {}, { inTrash: true });
    return ok();
  });

  server.on('GET /prod/documentById/:document', 'Read', call => {
    const document = findDocument(data, call.params.document ?? '');
    return document && shown(document, call);
  });

  server.on('GET /prod/checkDocumentPermit/p/:project/d/:document', 'Read', () => ok());
  server.on('POST /prod/getAnimations', 'Read', () => ok([]));

  server.on('POST /prod/loadMeshModel', 'Read', () => ({
    modelFileName: 'scan.obj',
    mtlFileName: 'scan.mtl',
  }));
  server.on('GET /prod/:project/scan.obj', 'Read', () => new Response(scanModel()));
  server.on('GET /prod/:project/scan.mtl', 'Read', () => new Response(scanMaterial));
}
