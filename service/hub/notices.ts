// Short messages between the sessions of a project. A notice is passed on with the sender's own headers as JSON.
import type { Frame } from './frames.ts';
import type { Session } from './Session.ts';
import { needing, type Requests, type Sessions } from './Sessions.ts';

type Notice = {
  /** The headers that the topic names behind its own name. */
  within: readonly string[];
  /** The name of the topic, if it isn't the one that the notice was sent to. */
  topic?: string;
  /** The key under which the body is passed on. */
  body?: string;
};

const document = ['documentId', 'mvId'];
const notices: Record<string, Notice> = {
  '/syncCreatingCommand': { within: document, topic: '/syncCommand', body: 'cmdMode' },
  '/syncEditingFeature': { within: document, topic: '/syncFeature', body: 'featureId' },
  '/syncMessage': { within: document },
  '/syncVersion': { within: ['documentId'] },
  '/syncDocumentLocation': { within: ['projectId'] },
  '/syncCreateDocument': { within: ['projectId'] },
  '/syncDeleteDocument': { within: ['projectId'] },
  '/syncRenameDocument': { within: ['projectId'] },
};

export function noticing(sessions: Sessions): Requests {
  const pass =
    (destination: string, { within, topic = destination, body }: Notice) =>
    (from: Session, frame: Frame) => {
      const told = {
        ...toldBy(frame),
        ...(body && { [body]: frame.body }),
        user: from.user.nickname,
        connectionId: from.id,
      };
      const place = [topic, ...within.map(name => frame.headers[name])].join('/');
      for (const other of sessions.others(from)) other.tell(`${place}/${other.id}`, told);
    };
  const answers = Object.entries(notices).map(([name, notice]) => [name, pass(name, notice)]);
  return needing('Write', Object.fromEntries(answers));
}

/** The sender's own headers. Receivers read a new name under another key, and the ids of documents as a list. */
export function toldBy({ headers }: Frame): Record<string, unknown> {
  const { destination: _, 'content-length': __, newName, documentIds, ...told } = headers;
  return {
    ...told,
    ...(newName !== undefined && { newDocumentName: newName }),
    ...(documentIds !== undefined && { documentIds: listOf(documentIds) }),
  };
}

const listOf = (text: string): string[] => (text.startsWith('[') ? JSON.parse(text) : text.split(','));
