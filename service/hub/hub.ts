// The workspace hub: opens documents for any number of sessions and tells each what the others do.
import { randomUUID } from 'node:crypto';
import { type WebSocket, WebSocketServer } from 'ws';
import type { Data } from '../data.ts';
import type { User } from '../records.ts';
import type { LocalServer } from '../server.ts';
import { commenting } from './commenting.ts';
import { following } from './following.ts';
import { build, type Frame, parse } from './frames.ts';
import { modelling } from './modelling.ts';
import { noticing } from './notices.ts';
import { Session } from './Session.ts';
import { type Requests, Sessions } from './Sessions.ts';
import { topicOf } from './topicOf.ts';

/** How often the hub shows that it is alive, in milliseconds. */
const heartBeat = 10_000;

export function workspaceHub(server: LocalServer, data: Data): void {
  const sessions = new Sessions();
  const requests = {
    ...joining(sessions),
    ...modelling(data, sessions),
    ...noticing(sessions),
    ...following(sessions),
    ...commenting(data, sessions),
  };
  const sockets = new WebSocketServer({ noServer: true, maxPayload: 64 * 1024 * 1024 });

  server.http.on('upgrade', (request, socket, head) => {
    if (request.url !== '/prodsoc/workspaceHub') return;
    const username = data.sessions.get(/session=([^;]*)/.exec(request.headers.cookie ?? '')?.[1] ?? '');
    const user = data.users.find(known => known.username === username);
    if (!user) return void socket.end('HTTP/1.1 401 Unauthorized\r\n\r\n');
    sockets.handleUpgrade(request, socket, head, client => open(client, user));
  });

  function open(client: WebSocket, user: User): void {
    const session = new Session(randomUUID().slice(0, 8), user, client);
    client.on('message', (content: Buffer) =>
      // A single broken message must not end the service for everybody.
      take(session, content).catch(error => console.error('workspace message', error)),
    );
    client.on('error', error => console.error('workspace socket', error));
    client.on('close', () => {
      if (!sessions.delete(session)) return;
      const { projectId, id } = session;
      for (const other of sessions.inProject(projectId)) other.tell(`/removeCoeditor/${projectId}`, id);
    });
  }

  async function take(session: Session, content: Buffer): Promise<void> {
    const frame = parse(content);
    if (!frame) return;
    const { destination = '' } = frame.headers;
    const fault = frame.command === 'SEND' ? server.strike(destination) : undefined;
    const wait = () => fault?.delay && new Promise(resolve => setTimeout(resolve, fault.delay));
    if (destination.endsWith('Commands') || destination.endsWith('AndBroadcast')) {
      session.turn = session.turn.then(wait);
      await session.turn;
    } else if (fault?.delay) await wait();
    if (fault?.cut) session.socket.terminate();
    else if (fault && 'reply' in fault) session.tell(topicOf(session, frame), fault.reply);
    else {
      if (fault?.lost) session.silentTopic = topicOf(session, frame);
      receive(session, frame);
      session.silentTopic = '';
    }
  }

  function receive(session: Session, frame: Frame): void {
    const { id = '', destination = '' } = frame.headers;
    if (frame.command === 'CONNECT') {
      const [theirs] = (frame.headers['heart-beat'] ?? '0,0').split(',');
      session.socket.send(build('CONNECTED', { version: '1.2', 'heart-beat': `${heartBeat},${theirs}` }));
      const beats = setInterval(() => session.socket.send('\n'), heartBeat);
      session.socket.on('close', () => clearInterval(beats));
    } else if (frame.command === 'SUBSCRIBE') {
      server.log.push(`SUBSCRIBE ${destination}`);
      session.topics.set(destination, id);
    } else if (frame.command === 'UNSUBSCRIBE') forget(session, id);
    else if (frame.command === 'SEND') {
      server.log.push(`SEND ${destination}`);
      requests[destination]?.(session, frame);
    }
  }
}

function joining(sessions: Sessions): Requests {
  const coeditor = ({ id, user, documentId }: Session) => ({
    connectionId: id,
    name: user.nickname,
    documentId,
  });
  return {
    '/getSession': (session, frame) => session.tell(topicOf(session, frame), session.id),

    '/connectProject'(session, frame) {
      session.projectId = frame.headers.projectId ?? '';
      session.documentId = frame.headers.documentId ?? '';
      session.tell(topicOf(session, frame), sessions.others(session).map(coeditor));
      if (!sessions.add(session)) return;
      // The new session hears of itself too, which gives it its own row in the list.
      for (const other of sessions.inProject(session.projectId))
        other.tell(`/addCoeditor/${session.projectId}`, coeditor(session));
    },
  };
}

function forget({ topics }: Session, subscription: string): void {
  for (const [destination, id] of topics) if (id === subscription) topics.delete(destination);
}
