// The workspace hub: opens documents for any number of sessions and tells each what the others do.
import { randomUUID } from 'node:crypto';
import type { Duplex } from 'node:stream';
import { type WebSocket, WebSocketServer } from 'ws';
import { refusalOf, rightsIn, visitorOf } from '../access.ts';
import { isBinned } from '../bin.ts';
import type { Data } from '../data.ts';
import { findDocument, nameOf } from '../documents.ts';
import { Refusal } from '../model/commands/command.ts';
import type { OpenModels } from '../openModels.ts';
import type { Right } from '../records.ts';
import { cookiesOf, isOwnHost, type LocalServer } from '../server.ts';
import { endedSession } from '../users.ts';
import { fail, isCommandRequest, topicOf } from './answers.ts';
import { commenting } from './commenting.ts';
import { suffer } from './faults.ts';
import { following } from './following.ts';
import { build, type Frame, parse } from './frames.ts';
import { endIfDead, heartBeat, keepBeating } from './lifeSigns.ts';
import { modelling } from './modelling.ts';
import { noticing } from './notices.ts';
import { Session } from './Session.ts';
import { type Requests, Sessions } from './Sessions.ts';

export function workspaceHub(server: LocalServer, data: Data, opened: OpenModels): void {
  const sessions = new Sessions();
  const requests = {
    ...joining(data, sessions),
    ...modelling(data, sessions, opened),
    ...noticing(sessions),
    ...following(sessions),
    ...commenting(data, sessions),
  };
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 64 * 1024 * 1024 });

  server.http.on('upgrade', (request, socket, head) => {
    // Clients break off at any moment, and an error that nobody hears of would end the service.
    socket.on('error', () => {});
    if (request.url !== '/prodsoc/workspaceHub') return void setImmediate(closeUnclaimed, socket);
    const { user, ...proofs } = visitorOf(data, { cookies: cookiesOf(request) });
    if (!user || !isOwnHost(request)) return void socket.end('HTTP/1.1 401 Unauthorized\r\n\r\n');
    sockets.handleUpgrade(request, socket, head, client => open(client, { user, ...proofs }));
  });

  server.changed = () => {
    for (const session of sessions) {
      const reason = whyNotStay(data, session);
      if (reason) session.sendAway(reason);
      else tellName(data, session);
    }
  };

  function open(client: WebSocket, visitor: Session['visitor']): void {
    const session = new Session(randomUUID().slice(0, 8), visitor, client, data.shares);
    const older = [...sessions].filter(({ user }) => user.id === visitor.user.id);
    session.turn = Promise.all(older.map(endIfDead));
    sessions.add(session);
    client.on('message', (content: Buffer) => read(session, content));
    client.on('error', error => {
      // Whoever closes his page breaks off too. Only what he has sent can be wrong.
      if (!('syscall' in error)) console.error('workspace socket', error);
    });
    session.closed.then(() => {
      sessions.delete(session);
      const { projectId, id } = session;
      for (const other of sessions.inProject(projectId)) other.tell(`/removeCoeditor/${projectId}`, id);
    });
  }

  /** A single broken message must not end the service for everybody. */
  async function read(session: Session, content: Buffer): Promise<void> {
    const frame = parse(content);
    if (!frame) return;
    try {
      await handOn(session, frame);
    } catch (error) {
      const isExpected = error instanceof Refusal;
      if (!isExpected) console.error('workspace message', error);
      fail(session, frame, isExpected ? error.message : '服务异常');
    }
  }

  async function handOn(session: Session, frame: Frame): Promise<void> {
    const fault = frame.command === 'SEND' ? server.strike(frame.headers.destination ?? '') : undefined;
    if (fault) return suffer(session, frame, fault, () => receive(session, frame));
    // Somebody who comes back on a new line may still have a sketch open on his dead one. That ends first, or else he would
    // find the sketch taken by himself.
    const isWaiting = frame.command === 'CONNECT' || isCommandRequest(frame);
    // Everything else waits for a moment, too: it mustn't overtake a request that came before it in the same packet.
    await (isWaiting ? session.turn : undefined);
    receive(session, frame);
  }

  function receive(session: Session, frame: Frame): void {
    const { id = '', destination = '' } = frame.headers;
    if (frame.command === 'CONNECT') {
      const [theirs] = (frame.headers['heart-beat'] ?? '0,0').split(',');
      session.socket.send(build('CONNECTED', { version: '1.2', 'heart-beat': `${heartBeat},${theirs}` }));
      keepBeating(session);
    } else if (frame.command === 'SUBSCRIBE') {
      server.log.push(`SUBSCRIBE ${destination}`);
      session.topics.set(destination, id);
    } else if (frame.command === 'UNSUBSCRIBE') forget(session, id);
    else if (frame.command === 'SEND') {
      server.log.push(`SEND ${destination}`);
      answer(session, frame);
    }
  }

  function answer(session: Session, frame: Frame): void {
    const { destination = '', dataMode, projectId, activeNodeId } = frame.headers;
    if (dataMode) session.dataMode = dataMode === '0' ? 0 : 1;
    const [need, handle] = requests[destination] ?? [];
    if (!need || !handle) return;
    // What co-editors are told of may be gone already.
    const documentId = findDocument(data, frame.headers.documentId ?? '')?.id;
    const named = { project: session.projectId, projectId, documentId, activeNodeId };
    const refusal = refusalOf(data, session.visitor, need, Object.entries(named));
    if (refusal) throw new Refusal(refusal.message);
    handle(session, frame);
  }
}

/** Vite listens for sockets at the same address, and answers its own at once. Those that are left belong to nobody. */
function closeUnclaimed(socket: Duplex & { bytesWritten?: number }): void {
  if (!socket.bytesWritten) socket.end('HTTP/1.1 404 Not Found\r\nConnection: close\r\n\r\n');
}

/** What has been taken from somebody while he has a document open, or given back: a reader's client can't edit. */
function whyNotStay(data: Data, session: Session): string | undefined {
  if (data.sessions.get(session.visitor.token) === endedSession) return '登录已过期';
  const project = data.projects.find(({ id }) => id === session.projectId);
  const document = findDocument(data, session.documentId);
  if ((session.projectId && !project) || [project, document].some(item => item && isBinned(data, item)))
    return '该文档已被删除';
  const left = rightsOf(data, session);
  const isSame =
    session.rights.every(right => left.includes(right)) &&
    left.includes('Write') === session.rights.includes('Write');
  return isSame ? undefined : '您的权限已更改';
}

/** Tells somebody what the document that he has open is called now, unless he knows. */
function tellName(data: Data, session: Session): void {
  const { projectId, documentId, documentName, id } = session;
  session.documentName = nameOf(findDocument(data, documentId));
  if (documentName === session.documentName) return;
  const told = { projectId, documentId, newDocumentName: session.documentName };
  session.tell(`/syncRenameDocument/${projectId}/${id}`, told);
}

function rightsOf(data: Data, { visitor, projectId }: Session): readonly Right[] {
  const project = data.projects.find(({ id }) => id === projectId);
  return project ? rightsIn(data, visitor, project) : [];
}

function joining(data: Data, sessions: Sessions): Requests {
  const coeditor = ({ id, user, documentId }: Session) => ({
    connectionId: id,
    name: user.nickname,
    documentId,
  });
  return {
    '/getSession': ['session', (session, frame) => session.tell(topicOf(session, frame), session.id)],
    '/connectProject': ['Read', enter],
  };

  function enter(session: Session, frame: Frame): void {
    const isNew = !session.projectId;
    session.projectId = frame.headers.projectId ?? '';
    session.documentId = frame.headers.documentId ?? '';
    // His client shows what he could do when he came. If that has changed since, he is sent away and comes anew.
    const whenHeCame = { ...data, shares: session.shares };
    session.rights = rightsOf(whenHeCame, session);
    const reason = whyNotStay(data, session);
    if (reason) return void session.sendAway(reason);
    session.tell(topicOf(session, frame), sessions.others(session).map(coeditor));
    tellName(data, session);
    if (!isNew) return;
    // The new session hears of itself too, which gives it its own row in the list.
    for (const other of sessions.inProject(session.projectId))
      other.tell(`/addCoeditor/${session.projectId}`, coeditor(session));
  }
}

function forget({ topics }: Session, subscription: string): void {
  for (const [destination, id] of topics) if (id === subscription) topics.delete(destination);
}
