import type { Need } from '../server.ts';
import type { Frame } from './frames.ts';
import type { Session } from './Session.ts';

type Answer = (session: Session, frame: Frame) => void;

/** What a session may ask for, by the destination that it sends to, and the right that it needs in its project. */
export type Requests = Record<string, readonly [need: Need, answer: Answer]>;

/** For requests that all need the same. */
export const needing = (need: Need, answers: Record<string, Answer>): Requests =>
  Object.fromEntries(Object.entries(answers).map(([name, answer]) => [name, [need, answer]]));

/** Who works on what at the moment. */
export class Sessions extends Set<Session> {
  /** Those that have said that they are there. */
  inProject(projectId: string): Session[] {
    return [...this].filter(session => projectId && session.projectId === projectId);
  }

  /** One of the others in the session's project. */
  find(session: Session, id: string): Session | undefined {
    return this.others(session).find(other => other.id === id);
  }

  /** The others in the session's project. */
  others(session: Session): Session[] {
    return this.inProject(session.projectId).filter(other => other !== session);
  }
}
