// Each document's history.
import { randomUUID } from 'node:crypto';
import { whyNotOpen } from './conversions.ts';
import type { Data } from './data.ts';
import { addDocument, findDocument, shown } from './documents.ts';
import { checkName } from './names.ts';
import type { ProjectDocument, Version } from './records.ts';
import { fieldsIn, objectIn } from './requestBody.ts';
import { fieldsOf, type LocalServer, ok, refuse } from './server.ts';
import { userPaths } from './users.ts';

const newVersion = (document: ProjectDocument, fields: Partial<Version>): Version => ({
  id: randomUUID(),
  versionName: '',
  branchName: 'main',
  parentId: null,
  description: '',
  createUser: document.createUserName,
  createTime: Date.now(),
  virtual: false,
  microversionId: null,
  documentId: document.id,
  projectId: document.projectId,
  ...fields,
});

export function versionPaths(server: LocalServer, data: Data): void {
  const { on } = userPaths(server, data);

  /** A document begins with one saved version and the working state behind it. */
  function versionsOf(documentId = ''): Version[] {
    const document = findDocument(data, documentId);
    if (!document) return [];
    const known = data.versions.get(documentId);
    if (known) return known.map(atLastChange);
    const createTime = document.createTime;
    const first = newVersion(document, { versionName: 'V1', description: '初始版本', createTime });
    const head = { id: document.activeVersionId, versionName: 'main', virtual: true, parentId: first.id };
    data.versions.set(documentId, [first, newVersion(document, head)]);
    return versionsOf(documentId);
  }
  /** A branch's working state stands at the last change that was saved in it. */
  const atLastChange = (version: Version): Version => {
    const last = data.savedChanges.findLast(({ nodeId }) => nodeId === version.id);
    return last ? { ...version, microversionId: last.id } : version;
  };
  const find = (id?: string) => [...data.versions.values()].flat().find(version => version.id === id);

  server.on('GET /prod/activeVersionOfDoc/:document', 'Read', ({ params }) => {
    const obstacle = whyNotOpen(data, params.document);
    if (obstacle) return refuse(409, obstacle);
    return versionsOf(params.document).find(({ virtual }) => virtual);
  });
  server.on('GET /prod/versionNode/:version', 'Read', ({ params }) => ok(find(params.version)));
  server.on('GET /prod/branchHeads/:document', 'Read', ({ params }) =>
    versionsOf(params.document).filter(({ virtual }) => virtual),
  );
  server.on('GET /prod/versionNodes/:document', 'Read', ({ params }) => versionsOf(params.document));
  server.on('GET /prod/mvNode/:version', 'Read', ({ params }) => {
    const at = data.savedChanges.findIndex(({ id }) => id === params.version);
    const change = data.savedChanges[at];
    const next = data.savedChanges.slice(at + 1).find(({ nodeId }) => nodeId === change?.nodeId);
    return change && { ...change, nextId: next?.id ?? '' };
  });
  server.on('GET /prod/branchVirtualNode/:document/:version', 'Read', ({ params }) => {
    const branch = find(params.version)?.branchName;
    return versionsOf(params.document).find(({ virtual, branchName }) => virtual && branchName === branch);
  });
  server.on('GET /prod/latestVersionFileIntervals/:document/:node', 'Read', () => ok(0));
  server.on('GET /prod/getVersionFile/:document', 'Read', () => ok());

  server.on('POST /prod/createTagNode', 'Write', async call => {
    const { curDocumentId = '', curBranchHead = '', nodeInfo = '' } = await fieldsOf(call);
    return add(curDocumentId, curBranchHead, nodeInfo, false);
  });
  server.on('POST /prod/createTagNodeOnMvn', 'Write', async call => {
    const { documentId = '', fromNodeId = '', nodeInfo = '', mvId = '' } = await fieldsOf(call);
    const tag = add(documentId, fromNodeId, nodeInfo, false);
    return tag && Object.assign(tag, { microversionId: mvId });
  });
  on('POST /prod/createDocFromVersion', 'Write', async (user, call) => {
    const { projectId = '', versionId = '' } = await fieldsOf(call);
    const version = find(versionId);
    const source = version && findDocument(data, version.documentId);
    if (!source) return undefined;
    const { documentType, model, imported, drawnFrom, thumbnail, folderCode } = source;
    const documentName = `${source.documentName} ${version.versionName}`;
    const fields = { documentName, documentType, folderCode, thumbnail, model, imported, drawnFrom };
    return shown(addDocument(data, user, projectId, fields), call);
  });
  server.on('POST /prod/createBranch', 'Write', async call => {
    const { documentId = '', fromNodeId = '', nodeInfo = '' } = await fieldsOf(call);
    return add(documentId, fromNodeId, nodeInfo, true);
  });

  function add(documentId: string, fromId: string, nodeInfo: string, virtual: boolean): Version | undefined {
    const document = findDocument(data, documentId);
    const from = find(fromId);
    if (!document || !from) return undefined;
    const texts = { VersionName: 'text', Description: 'text' } as const;
    const { VersionName = '', Description = '' } = fieldsIn(objectIn(nodeInfo), texts);
    checkName(VersionName);
    const parentId = from.virtual ? from.parentId : from.id;
    const branchName = virtual ? VersionName : from.branchName;
    const named = { versionName: VersionName, description: Description, branchName };
    const version = newVersion(document, { ...named, parentId, virtual });
    if (!virtual) from.parentId = version.id;
    data.versions.get(documentId)?.push(version);
    return version;
  }
}
