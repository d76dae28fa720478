// The workspace connected to the local service.

import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { WebSocketServer } from 'ws';
import { documentsOf } from '../../../../service/documents.ts';
import type { Service } from '../../../../service/main.ts';
import { seal } from '../../../../service/model/messages/writer.ts';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { AesCipher } from '../../../common/aesCipher.ts';
import { DataModeType, setDataMode } from '../../../common/dataMode.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { coeditorManager } from '../coeditors/coeditorManager.ts';
import { canEdit } from '../documents/canEdit.ts';
import { documentController } from '../documents/documentController.ts';
import { loadProject } from '../documents/openDocument.ts';
import { openPlace } from '../documents/openPlace.ts';
import { KernelCommands } from '../hub/KernelCommand.ts';
import { kernel } from '../hub/kernel.ts';
import { StompClient } from '../hub/StompClient.ts';
import { opening } from '../opening.ts';
import { projectAccessController } from '../projectAccessController.ts';
import { thumbnailService } from '../thumbnails/thumbnailService.ts';
import { createNewDocFromVersion } from '../versionList/createNewDocFromVersion.ts';
import { createTag } from '../versionList/createTag.ts';
import {
  createBranch,
  switchMicroversionNode,
  switchVersionNode,
  switchWorkspace,
} from '../versionList/switchDocument.ts';
import { MicroVersionNode, type VersionNode } from '../versions/VersionNode.ts';
import { versionController } from '../versions/versionController.ts';
import { hubConnection } from './hubConnection.ts';
import { openWorkspace } from './openWorkspace.ts';
import { joinColleague, openSample } from './testWorkspace.ts';

let service: Service;
let heard: string[];

beforeEach(async () => {
  service = await signedInService();
  heard = [];
  onTestFinished(opening.subscribe(follow));
  vi.spyOn(console, 'error').mockImplementation(() => {});
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});

/** Notes each time the user gets to see a document, or hears that it is out of date. */
function follow(): void {
  const { phase, lost, failure } = opening.state;
  const now = lost ? 'lost' : failure || phase;
  if (now !== heard.at(-1)) heard.push(now);
}

const told = (name: string) => until(() => expect(heard).toContain(name));
/** The frames of the last opening, without the ids in their destinations. */
const wire = () => {
  const { log } = service.server;
  const frames = log.slice(log.lastIndexOf('SUBSCRIBE /user/session'));
  return frames.flatMap(line => /^(?:SEND|SUBSCRIBE) \/(?:user\/)?\w+/.exec(line)?.[0] ?? []);
};
const allFrames = [
  'SUBSCRIBE /user/session',
  'SEND /getSession',
  'SUBSCRIBE /user/startFollowingAck',
  'SUBSCRIBE /user/startFollowing',
  'SUBSCRIBE /user/getCoeditors',
  'SUBSCRIBE /addCoeditor',
  'SUBSCRIBE /removeCoeditor',
  'SUBSCRIBE /syncDocumentLocation',
  'SUBSCRIBE /syncCreateDocument',
  'SUBSCRIBE /syncDeleteDocument',
  'SUBSCRIBE /syncRenameDocument',
  'SUBSCRIBE /syncComment',
  'SUBSCRIBE /user/createComment',
  'SEND /connectProject',
  'SUBSCRIBE /loadDocument',
  'SUBSCRIBE /syncCommands',
  'SUBSCRIBE /syncCommand',
  'SUBSCRIBE /syncFeature',
  'SUBSCRIBE /syncMessage',
  'SUBSCRIBE /syncVersion',
  'SEND /loadDocument',
  'SEND /syncDocumentLocation',
  'SUBSCRIBE /user/commandResult',
  'SUBSCRIBE /user/commandResultBroadcast',
  'SUBSCRIBE /onSaveMicroversion',
  'SUBSCRIBE /user/queryCommandResult',
];
const sent = () => service.server.log.filter(line => line.startsWith('SEND ')).map(line => line.slice(5));
const names = () => featureManager.featureList.map(({ name }) => name);

/** The colleague changes a feature of the open document. */
function change({ client, headers }: Awaited<ReturnType<typeof joinColleague>>, Type: string, Hid: number) {
  client.publish({
    destination: '/executeCommandsAndBroadcast',
    headers: { ...headers, mvId: versionController.activeNode?.id ?? '' },
    body: JSON.stringify([{ Type, Hid, Config: null, FeatureUUID: '' }]),
  });
}

const open = (...choice: [sample?: string, options?: { owned: boolean }]) => openSample(service, ...choice);

it('sends each frame once and in order, again after a reload', async () => {
  const first = await open();
  await told('shown');
  await until(() => expect(wire()).toEqual(allFrames));
  const shown = names();
  expect(shown).toContain('法兰盘');
  first.close();
  heard.length = 0;
  await open();
  await told('shown');
  await until(() => expect(wire()).toEqual(allFrames));
  expect(names()).toEqual(shown);
  await until(() => expect(coeditorManager.coeditorList).toHaveLength(1));
});

it.each([
  ['slow rights', true, { path: '/checkPermission', delay: 2500 }],
  ['a reader', false, undefined],
])('makes the subscriptions of a writer, each once: %s', async (_, owned, fault) => {
  if (fault) service.server.faults.push(fault);
  const { project, documentId } = await open('flange', { owned });
  const other = await joinColleague(service, project, documentId);
  await told('shown');
  await projectAccessController.answered;
  const undone = vi.fn();
  kernel.ask('sketch', KernelCommands.undo()).then(({ reply }) => reply && undone());
  if (owned) {
    await until(() => expect(undone).toHaveBeenCalledOnce());
    const sessions = coeditorManager.coeditorList.map(({ connectionId }) => connectionId);
    expect(sessions.sort()).toEqual([other.session, hubConnection.sessionId].sort());
  } else {
    await new Promise(resolve => setTimeout(resolve, 100));
    expect(sent()).not.toContain('/executeCommands');
    expect(coeditorManager.coeditorList).toEqual([]);
  }
});

const damaged = new Uint8Array(64);
it.each<[string, () => unknown, said?: string]>([
  ['the socket is refused', () => service.server.http.removeAllListeners('upgrade')],
  ['the session never comes about', () => service.server.faults.push({ path: '/getSession', cut: true })],
  [
    'the active version is refused',
    () =>
      service.server.faults.push({ path: '/activeVersionOfDoc', reply: { code: 403, message: '没有权限' } }),
    '没有权限',
  ],
  ['the active version is cut', () => service.server.faults.push({ path: '/activeVersionOfDoc', cut: true })],
  ['the load is cut', () => service.server.faults.push({ path: '/loadDocument', cut: true })],
  [
    'the model is damaged',
    () => service.server.faults.push({ path: '/loadDocument', reply: damaged }),
    '加载失败，请稍后再试！',
  ],
  [
    'the service has lost the model',
    () => {
      // The reply below is in JSON, and that has to be set before the model is asked for.
      onTestFinished(versionController.subscribe(() => setDataMode(DataModeType.JSON)));
      const reply = seal(Buffer.from('{"connectionLost": true}'));
      service.server.faults.push({ path: '/loadDocument', reply });
    },
  ],
])('offers to reload when %s', async (_, strike, said = 'lost') => {
  const { projects } = service.data;
  await loadProject(projects.find(({ ownerId }) => ownerId === '1')?.id ?? '');
  strike();
  await open();
  await told(said);
  expect(heard).not.toContain('shown');
});

it('tells co-editors where this user is, also when he reads a PDF', async () => {
  const { project } = await open();
  await told('shown');
  const pdf = documentsOf(service.data, project).find(({ documentType }) => documentType === 'PdfDocument');
  service.server.log.length = 0;
  onTestFinished(openWorkspace(pdf?.id ?? ''));
  await until(() => expect(wire()).toContain('SEND /syncDocumentLocation'));
  expect(wire()).not.toContain('SUBSCRIBE /syncCommands');
});

it('says that a document is gone, and shows it once it is back', async () => {
  const { documentId, close } = await open();
  await told('shown');
  close();
  const documents = [...service.data.documents.values()].flat();
  const document = documents.find(({ id }) => id === documentId);
  Object.assign(document ?? {}, { inTrash: true });
  service.server.faults.push({ path: '/activeVersionOfDoc', reply: { code: 500 }, times: 1 });
  const endFirst = openWorkspace(documentId);
  await told('该文档不存在');
  endFirst();
  Object.assign(document ?? {}, { inTrash: false });
  heard.length = 0;
  onTestFinished(openWorkspace(documentId));
  await told('shown');
});

it('shows an import as the part that it has become since the list was loaded', async () => {
  const { documentId, close } = await open();
  await told('shown');
  close();
  Object.assign(documentController.getDocumentById(documentId) ?? {}, { type: 'AssemblyDocument' });
  heard.length = 0;
  onTestFinished(openWorkspace(documentId));
  await told('shown');
  expect([opening.state.type, documentController.activeDocument?.type]).toEqual([
    'PartDocument',
    'PartDocument',
  ]);
});

it('shows even a reader what the document is called since it was opened', async () => {
  const { project, documentId } = await open('flange', { owned: false });
  await told('shown');
  await joinColleague(service, project, documentId);
  await fetch(`${location.origin}/prod/document/rename`, {
    method: 'POST',
    headers: { Cookie: 'session=colleague' },
    body: new URLSearchParams({ documentId, documentName: '端盖' }),
  });
  await until(() => expect(opening.state.documentName).toBe('端盖'));
});

it('tells whoever waits that a reply was damaged, and offers to reload when the model may have changed', async () => {
  await open();
  await told('shown');
  await until(() => expect(wire()).toEqual(allFrames));
  const strike = (path: string) => service.server.faults.push({ path, reply: damaged, times: 1 });
  strike('/queryCommands');
  expect((await kernel.ask('weigh', [KernelCommands.queryMassAttribute()])).outcome).toBe('lost');
  expect(heard).not.toContain('lost');
  strike('/executeCommandsAndBroadcast');
  expect((await kernel.ask('change', KernelCommands.undo())).outcome).toBe('lost');
  expect(heard).toContain('lost');
});

it('tells of a hub that takes the socket and says nothing', async () => {
  const silent = new WebSocketServer({ noServer: true });
  service.server.http.removeAllListeners('upgrade');
  service.server.http.on('upgrade', (request, socket, head) =>
    silent.handleUpgrade(request, socket, head, () => {}),
  );
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  await open();
  // The socket opens once the session cookie has been shared.
  await vi.waitFor(() => expect(vi.getTimerCount()).toBeGreaterThan(0));
  vi.advanceTimersByTime(20_000);
  expect(opening.state.silent).toBe(true);
});

it.each([
  ['alone', 40_000],
  ['while a co-editor may be changing the document', 70_000],
])('tells of a silent connection %s, until something arrives after all', async (company, patience) => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  onTestFinished(() => void vi.useRealTimers());
  const { project, documentId } = await open();
  if (company !== 'alone') await joinColleague(service, project, documentId);
  await told('shown');
  await projectAccessController.answered;
  await until(() => expect(coeditorManager.hasCompany(documentId)).toBe(company !== 'alone'));
  // The service's beats are sent meanwhile, but nothing of them arrives before this test pauses.
  vi.advanceTimersByTime(patience - 1000);
  expect(opening.state.silent).toBe(false);
  vi.advanceTimersByTime(1000);
  expect(opening.state.silent).toBe(true);
  await until(() => expect(opening.state.silent).toBe(false));
});

it('loads the model anew for a reader who may change it once his connection has come back', async () => {
  const { project } = await open('flange', { owned: false });
  await told('shown');
  await projectAccessController.answered;
  const changed = vi.fn();
  onTestFinished(eventBus.on('rightsChanged', changed));
  service.server.faults.push({ path: '/getSession', cut: true, times: 1 });
  hubConnection.knock();
  await until(() => expect(hubConnection.clientAvailable()).toBe(false));
  const shares = service.data.shares.filter(({ itemId, userId }) => itemId === project && userId === '1');
  for (const share of shares) share.permission = 'Write';
  await until(() => expect(changed).toHaveBeenCalled());
  expect(heard.at(-1)).toBe('shown');
});

it('lets somebody read on whose connection has broken before his rights were known', async () => {
  service.server.faults.push({ path: '/checkPermission', delay: 1000, times: 1 });
  await open('flange', { owned: false });
  await told('shown');
  service.server.faults.push({ path: '/getSession', cut: true, times: 1 });
  hubConnection.knock();
  await until(() => expect(opening.state.lost).not.toBe(''));
  await until(() => expect(opening.state.lost).toBe(''));
  await until(() => expect(hubConnection.clientAvailable()).toBe(true));
});

it.each<[string, (project: string) => unknown, string]>([
  [
    'has been taken from him',
    id => {
      const project = service.data.projects.find(known => known.id === id);
      Object.assign(project ?? {}, { privateOwned: true });
      service.data.shares = [];
    },
    '没有权限',
  ],
  [
    'stays though the service is in trouble',
    () => service.server.faults.push({ path: '/activeVersionOfDoc', reply: { code: 500 }, times: 1 }),
    'shown',
  ],
])('shows a reader whose connection has come back that the document %s', async (_, strike, last) => {
  const { project } = await open('flange', { owned: false });
  await told('shown');
  await projectAccessController.answered;
  service.server.faults.push({ path: '/getSession', cut: true, times: 1 });
  hubConnection.knock();
  await until(() => expect(hubConnection.clientAvailable()).toBe(false));
  strike(project);
  const asked = () => service.server.log.filter(line => line.includes('/activeVersionOfDoc')).length;
  const before = asked();
  // In trouble it is asked once more.
  await until(() => expect(asked() - before).toBe(last === 'shown' ? 2 : 1));
  await until(() => expect(heard.at(-1)).toBe(last));
});

it('knows its own session after a reload, even when the rights come before it', async () => {
  const first = await open();
  await told('shown');
  first.close();
  heard.length = 0;
  service.server.faults.push({ path: '/checkPermission', delay: 150 }, { path: '/getSession', delay: 500 });
  await open();
  await told('shown');
  expect(coeditorManager.connectionId).toBe(hubConnection.sessionId);
  await until(() => expect(wire()).toEqual(allFrames));
});

it.each(['/versionNode', '/activeVersionOfDoc'])(
  'can edit the document that follows a saved change, and hears its co-editors, however late %s answers',
  async path => {
    const { project } = await open();
    await told('shown');
    versionController.setActiveNode(MicroVersionNode.parse({ id: 'change' }));
    const housing = documentsOf(service.data, project).find(({ model }) => model === 'housing');
    const version = await versionController.getActiveVersionOfDocument(housing?.id ?? '');
    service.server.faults.push({ path, delay: 2000 });
    heard.length = 0;
    const nodeId = path === '/versionNode' ? version?.id : '';
    const switched = switchWorkspace(documentController.getDocumentById(housing?.id), nodeId);
    await told('shown');
    await switched;
    expect(versionController.nodeEditable()).toBe(true);
    const topic = `SUBSCRIBE /syncCommands/${version?.id}/${housing?.id}/${hubConnection.sessionId}`;
    await until(() => expect(service.server.log.filter(line => line === topic)).toHaveLength(1));
  },
);

it('shows a saved version to look at, and a new branch to work in', async () => {
  const { documentId } = await open();
  await told('shown');
  const shown = names();
  await versionController.getVersionNodes(documentId);
  const saved = versionController.versionNodes.find(({ isVirtual }) => !isVirtual) as VersionNode;
  const reloaded = async (change: () => unknown) => {
    heard.length = 0;
    await change();
    await told('shown');
    expect(names()).toEqual(shown);
  };
  await reloaded(() => switchVersionNode(saved));
  expect(versionController.nodeEditable()).toBe(false);
  // Nobody can change an old version, but people comment on it.
  const heardThere = wire().slice(wire().lastIndexOf('SUBSCRIBE /loadDocument'));
  expect(heardThere).not.toContain('SUBSCRIBE /syncCommands');
  expect(heardThere).toContain('SUBSCRIBE /syncMessage');
  await reloaded(() => createBranch(documentId, '加厚', '', saved));
  expect(versionController.activeNode?.name).toBe('加厚');
  expect(versionController.nodeEditable()).toBe(true);
  await reloaded(() => switchMicroversionNode(MicroVersionNode.parse({ id: 'change', documentId })));
  expect(versionController.nodeEditable()).toBe(false);
});

it('has the service draw a version before it asks for the model, and leaves the thumbnail to it', async () => {
  const { documentId } = await open();
  await told('shown');
  const load = () => hubConnection.loadDocument(openPlace().nodeId, documentId, '', '', false, true);
  service.server.faults.push({
    path: '/backendRenderer',
    reply: { code: 500, message: '没有空闲' },
    times: 1,
  });
  await expect(load()).rejects.toThrow('没有空闲');
  service.server.log.length = 0;
  heard.length = 0;
  opening.begin(documentId, documentController.activeDocument);
  const send = vi.spyOn(StompClient.prototype, 'send');
  const renewThumbnail = vi.spyOn(thumbnailService, 'documentShown');
  await load();
  await told('shown');
  const { log } = service.server;
  const asked = log.findIndex(line => line.includes('/backendRenderer/create'));
  expect(asked).toBeGreaterThanOrEqual(0);
  expect(asked).toBeLessThan(log.indexOf('SEND /loadDocument'));
  const flags = { backendRender: true, needSerialization: true };
  expect(send).toHaveBeenCalledWith('/loadDocument', expect.objectContaining(flags));
  expect(renewThumbnail).not.toHaveBeenCalled();
});

it('tells of a lost socket, but not of one that was closed on purpose', async () => {
  const first = await open();
  await told('shown');
  first.close();
  first.close();
  await new Promise(resolve => setTimeout(resolve, 50));
  expect(heard).not.toContain('lost');
  heard.length = 0;
  await open();
  await told('shown');
  service.server.faults.push({ path: '/queryCommands', cut: true });
  kernel.ask('weigh', [KernelCommands.queryMassAttribute()]);
  await told('lost');
});

it.each(['/activeVersionOfDoc', '/checkPermission', '/getSession', '/loadDocument'])(
  'shows only the second document when the first one leaves while %s is slow',
  async path => {
    service.server.faults.push({ path, delay: 300, times: 1 });
    const first = await open('housing');
    await until(() => expect(service.server.log.join()).toContain(path));
    first.close();
    heard.length = 0;
    await open('flange');
    await told('shown');
    const shown = names();
    await new Promise(resolve => setTimeout(resolve, 400));
    expect(names()).toEqual(shown);
    expect(heard.filter(name => name === 'shown')).toHaveLength(1);
    expect(heard).not.toContain('lost');
  },
);

it('shows the model before the rights are known, asks for them again, and then answers what was asked meanwhile', async () => {
  service.server.faults.push({ path: '/checkPermission', reply: { code: 500 }, delay: 500, times: 1 });
  await open();
  await told('shown');
  const early = kernel.ask('weigh', [KernelCommands.queryMassAttribute()]);
  expect(canEdit()).toBe(false);
  expect((await early).outcome).toBe('accepted');
  expect(canEdit()).toBe(true);
  expect(heard).not.toContain('lost');
});

it('tells of a document that the service fails to open', async () => {
  vi.spyOn(service.data.memories, 'of').mockImplementationOnce(() => {
    throw new TypeError('a field is missing');
  });
  await open();
  await told('服务异常');
});

it('offers to reload when the rights can’t be had', async () => {
  service.server.faults.push({ path: '/checkPermission', cut: true });
  await open();
  await told('lost');
});

it.each<[string, () => unknown]>([
  [
    'the model is still read',
    () => {
      const { decrypt } = AesCipher;
      vi.spyOn(AesCipher, 'decrypt').mockImplementationOnce(async body => {
        await new Promise(resolve => setTimeout(resolve, 1500));
        return decrypt(body);
      });
    },
  ],
  ['the rights are late', () => service.server.faults.push({ path: '/checkPermission', delay: 1500 })],
])('shows what a co-editor changes while %s', async (_, strike) => {
  const first = await open();
  await told('shown');
  const whole = elementManager.elementList.length;
  const feature = Number(featureManager.featureList.at(-1)?.id);
  first.close();
  heard.length = 0;
  service.server.log.length = 0;
  strike();
  const { project, documentId } = await open();
  const other = await joinColleague(service, project, documentId);
  await until(() => expect(service.server.log).toContain('SEND /loadDocument'));
  change(other, 'suppressFeature', feature);
  await told('shown');
  await until(() => expect(elementManager.elementList.length).toBeLessThan(whole));
});

it('takes over what a co-editor changes, and keeps it out of the document that is opened next', async () => {
  const { project, documentId } = await open();
  await told('shown');
  const other = await joinColleague(service, project, documentId);
  const feature = Number(featureManager.featureList.at(-1)?.id);
  const before = elementManager.elementList.length;
  change(other, 'suppressFeature', feature);
  await until(() => expect(elementManager.elementList.length).toBeLessThan(before));

  service.server.faults.push({ path: '/loadDocument', delay: 300 });
  const housing = documentsOf(service.data, project).find(({ model }) => model === 'housing');
  await switchWorkspace(documentController.getDocumentById(housing?.id));
  await new Promise(resolve => setTimeout(resolve, 50));
  change(other, 'unsuppressFeature', feature);
  await new Promise(resolve => setTimeout(resolve, 150));
  expect(elementManager.elementList).toEqual([]);
});

it('keeps saved changes, from which tags and documents are made', async () => {
  const { documentId } = await open();
  await told('shown');
  for (const OperationTarget of ['法兰盘', '圆角']) {
    kernel.record({ OperationType: 'EditFeature', OperationTarget, Commands: KernelCommands.undo() });
  }
  await until(() => expect(service.data.savedChanges.at(-1)?.operationTarget).toBe('圆角'));
  await versionController.getVersionNodes(documentId);
  const [head] = versionController.branchHeadNodes;
  const change = await versionController.getMicroVersionNode(head?.microversionId ?? '');
  expect(change).toMatchObject({ operationTarget: '圆角', operationType: 'EditFeature' });

  await createTag(documentId, 'V2', '');
  expect(versionController.versionNodes.map(({ name }) => name)).toEqual(['main', 'V2', 'V1']);
  const tag = versionController.versionNodes[1];
  if (tag) await createNewDocFromVersion(tag);
  expect(documentController.documentList.at(-1)?.getName()).toContain('V2');

  versionController.setActiveNode(MicroVersionNode.parse(change ?? {}));
  expect(versionController.nodeEditable()).toBe(false);
  kernel.record({ OperationType: '', OperationTarget: '', Commands: [] });
  expect(sent().filter(destination => destination === '/saveMicroversion')).toHaveLength(2);
});
