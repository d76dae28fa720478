import type { Frame } from './frames.ts';
import type { Session } from './Session.ts';

/** What a session may ask for, by the destination that it sends to. */
export type Requests = Record<string, (session: Session, frame: Frame) => void>;

/** Who works on what at the moment. */
export class Sessions {
  private readonly connected = new Set<Session>();

  /** Tells whether the session is new. */
  add(session: Session): boolean {
    const isNew = !this.connected.has(session);
    this.connected.add(session);
    return isNew;
  }

  delete(session: Session): boolean {
    return this.connected.delete(session);
  }

  find(id: string): Session | undefined {
    return [...this.connected].find(session => session.id === id);
  }

  inProject(projectId: string): Session[] {
    return [...this.connected].filter(session => session.projectId === projectId);
  }

  /** The others in the session's project. */
  others(session: Session): Session[] {
    return this.inProject(session.projectId).filter(other => other !== session);
  }
}
