// The workspace hub: opens documents for any number of sessions and tells each what the others do.
import { randomUUID } from 'node:crypto';
import { type WebSocket, WebSocketServer } from 'ws';
import type { Data } from '../data.ts';
import { findDocument } from '../documents.ts';
import { Kernel, type KernelCommand } from '../model/kernel.ts';
import type { LocalServer } from '../server.ts';
import { build, type Frame, parse } from './frames.ts';
import { relayNotice } from './notices.ts';
import { Session } from './Session.ts';

export function workspaceHub(server: LocalServer, data: Data): void {
  const kernel = new Kernel();
  const sessions = new Set<Session>();
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 64 * 1024 * 1024 });

  server.http.on('upgrade', (request, socket, head) => {
    if (request.url !== '/prodsoc/workspaceHub') return;
    const username = data.sessions.get(/session=([^;]*)/.exec(request.headers.cookie ?? '')?.[1] ?? '');
    if (!username) return void socket.end('HTTP/1.1 401 Unauthorized\r\n\r\n');
    const name = data.users.find(user => user.username === username)?.nickname ?? username;
    sockets.handleUpgrade(request, socket, head, client => open(client, name));
  });

  function open(client: WebSocket, name: string): void {
    const session = new Session(randomUUID().slice(0, 8), name, client);
    client.on('message', (content: Buffer) =>
      // One broken message must not end the service for everybody.
      take(session, content).catch(error => console.error('workspace message', error)),
    );
    client.on('error', error => console.error('workspace socket', error));
    client.on('close', () => leave(session));
  }

  async function take(session: Session, content: Buffer): Promise<void> {
    const frame = parse(content);
    if (!frame) return;
    const fault = frame.command === 'SEND' ? server.strike(frame.headers.destination ?? '') : undefined;
    if (fault?.delay) await new Promise(resolve => setTimeout(resolve, fault.delay));
    if (fault?.cut) session.socket.terminate();
    else if (fault && 'reply' in fault) session.tell(topicOf(session, frame), fault.reply);
    else receive(session, frame);
  }

  function receive(session: Session, frame: Frame): void {
    const { id = '', destination = '' } = frame.headers;
    if (frame.command === 'CONNECT') {
      const beat = frame.headers['heart-beat'] ?? '0,0';
      session.socket.send(build('CONNECTED', { version: '1.2', 'heart-beat': `0,${beat.split(',')[0]}` }));
    } else if (frame.command === 'SUBSCRIBE') {
      server.log.push(`SUBSCRIBE ${destination}`);
      session.topics.set(destination, id);
    } else if (frame.command === 'UNSUBSCRIBE') forget(session, id);
    else if (frame.command === 'SEND') {
      server.log.push(`SEND ${destination}`);
      requests[destination]?.(session, frame);
      relayNotice(session, others(session), frame);
    }
  }

  const requests: Record<string, (session: Session, frame: Frame) => void> = {
    '/getSession': session => session.tell('/user/session', session.id),

    '/connectProject'(session, { headers }) {
      session.projectId = headers.projectId ?? '';
      session.documentId = headers.documentId ?? '';
      session.tell('/user/getCoeditors', others(session).map(coeditor));
      sessions.add(session);
      // The new session hears of itself too: that makes its own row in the list.
      for (const other of inProject(session))
        other.tell(`/addCoeditor/${session.projectId}`, coeditor(session));
    },

    '/loadDocument'(session, frame) {
      const { documentId = '', dataMode } = frame.headers;
      session.documentId = documentId;
      session.dataMode = dataMode === '0' ? 0 : 1;
      const sample = findDocument(data, documentId)?.sample;
      session.tell(topicOf(session, frame), kernel.loadMessage(documentId, session.dataMode, sample));
    },

    '/executeCommands': answer,
    '/queryCommands': answer,
    '/executeCommandsAndBroadcast'(session, frame) {
      const { documentId = '', mvId } = frame.headers;
      const reply = answer(session, frame);
      for (const other of others(session))
        if (other.documentId === documentId)
          other.tell(`/syncCommands/${mvId}/${documentId}/${other.id}`, reply);
    },

    '/saveMicroversion'(session, frame) {
      save(session, frame);
      session.tell(topicOf(session, frame), '');
    },
  };

  function answer(session: Session, frame: Frame): Uint8Array {
    const commands: KernelCommand[] = JSON.parse(frame.body);
    const reply = kernel.runCommands(frame.headers.documentId ?? '', commands, session.dataMode);
    session.tell(topicOf(session, frame), reply);
    for (const other of others(session))
      other.tell(`/syncFollowedCommands/${session.id}`, reply, { cmd: commands.at(-1)?.Type ?? '' });
    return reply;
  }

  function save({ name }: Session, { headers, body }: Frame): void {
    const { projectId = '', documentId = '', activeNodeId: nodeId = '' } = headers;
    const { OperationType: operationType, OperationTarget: operationTarget } = JSON.parse(body);
    const last = data.savedChanges.findLast(change => change.nodeId === nodeId);
    const id = randomUUID();
    if (last) last.nextId = id;
    const places = { id, nextId: '', nodeId, projectId, documentId };
    const texts = { createUser: name, operationType, operationTarget };
    data.savedChanges.push({ ...places, ...texts, createTime: Date.now() });
  }

  function leave(session: Session): void {
    if (!sessions.delete(session)) return;
    for (const other of inProject(session)) other.tell(`/removeCoeditor/${session.projectId}`, session.id);
  }

  const inProject = ({ projectId }: Session) => [...sessions].filter(other => other.projectId === projectId);
  const others = (session: Session) => inProject(session).filter(other => other !== session);
}

const coeditor = ({ id, name, documentId }: Session) => ({ connectionId: id, name, documentId });

/** Where the answer to a request goes. */
function topicOf(session: Session, { headers }: Frame): string {
  const { destination = '', documentId, nodeId } = headers;
  const topics: Record<string, string> = {
    '/getSession': '/user/session',
    '/loadDocument': `/loadDocument/${documentId}/${nodeId}/${session.id}`,
    '/executeCommands': '/user/commandResult',
    '/executeCommandsAndBroadcast': '/user/commandResultBroadcast',
    '/queryCommands': '/user/queryCommandResult',
    '/saveMicroversion': `/onSaveMicroversion/${session.id}`,
  };
  return topics[destination] ?? '';
}

function forget({ topics }: Session, subscription: string): void {
  for (const [destination, id] of topics) if (id === subscription) topics.delete(destination);
}
