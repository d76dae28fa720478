// An open document of the local service, and somebody else in the same project: a session of a general STOMP client.
import { Client, type IMessage } from '@stomp/stompjs';
import { onTestFinished } from 'vitest';
import { WebSocket } from 'ws';
import { documentsOf } from '../../../../service/documents.ts';
import { colleagueAccount, type Service } from '../../../../service/main.ts';
import { share } from '../../../../service/sharing.ts';
import { ws_baseURL } from '../../../settings.ts';
import { loadProject } from '../documents/openDocument.ts';
import { openWorkspace } from './openWorkspace.ts';
import '../../screen/joinRooms.ts';

/** Opens a sample in a project of the demo account, or in one that it may only read. */
export async function openSample({ data }: Service, sample = 'flange', { owned = true } = {}) {
  const readable = data.shares.find(({ kind, permission }) => kind === 'p' && permission === 'Read')?.itemId;
  const project = (owned ? data.projects.find(({ ownerId }) => ownerId === '1')?.id : readable) ?? '';
  await loadProject(project);
  const document = documentsOf(data, project).find(({ model }) => model === sample);
  const documentId = document?.id ?? '';
  const close = openWorkspace(documentId);
  onTestFinished(close);
  return { project, documentId, close };
}

/** Notes what comes in on the topics that he listens to. */
export async function joinColleague(
  { data }: Service,
  projectId: string,
  documentId: string,
  account = colleagueAccount,
) {
  data.sessions.set('colleague', account.id);
  const project = data.projects.find(({ id }) => id === projectId);
  if (project) share(data, project, account, { permission: 'Write', accessRights: ['Comment'] });
  const address = `${ws_baseURL}/workspaceHub`;
  const client = new Client({
    webSocketFactory: () => new WebSocket(address, 'v12.stomp', { headers: { Cookie: 'session=colleague' } }),
    forceBinaryWSFrames: true,
  });
  const connected = new Promise<void>(resolve => {
    client.onConnect = () => resolve();
  });
  client.activate();
  onTestFinished(() => client.deactivate({ force: true }));
  await connected;
  const session = await new Promise<string>(resolve => {
    client.subscribe('/user/session', ({ body }) => resolve(body));
    client.publish({ destination: '/getSession' });
  });
  const headers = { projectId, documentId };
  client.publish({ destination: '/connectProject', headers });
  const messages: IMessage[] = [];
  const listen = (topic: string) => client.subscribe(topic, message => messages.push(message));
  return { client, session, messages, listen, headers };
}
