// What the sessions of a project tell each other in passing. A notice goes on with the sender's own headers as JSON.
import type { Frame } from './frames.ts';
import type { Session } from './Session.ts';

/** By where a notice comes in: the topic that it goes out on, and the name that its body gets there. */
const notices: Record<string, { topic: string; body?: string }> = {
  '/syncCreatingCommand': { topic: '/syncCommand', body: 'cmdMode' },
  '/syncEditingFeature': { topic: '/syncFeature', body: 'featureId' },
  '/syncMessage': { topic: '/syncMessage' },
};

export function relayNotice(from: Session, others: readonly Session[], { headers, body }: Frame): void {
  const { destination = '', 'content-length': _, ...told } = headers;
  const notice = notices[destination];
  if (!notice) return;
  const text = {
    ...told,
    ...(notice.body && { [notice.body]: body }),
    user: from.name,
    connectionId: from.id,
  };
  for (const other of others) other.tell(`${notice.topic}/${told.documentId}/${told.mvId}/${other.id}`, text);
}
