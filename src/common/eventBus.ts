// Notices between modules: whoever announces a change doesn't know who listens.

// biome-ignore lint/suspicious/noExplicitAny: each event has its own arguments, known to those who share its name
type Handler = (...args: any[]) => void;
type Registration = { id: number; handler: Handler };

// One counter for all buses, so that an id never names two handlers.
let lastId = 0;

export class EventBus {
  // Lists are replaced, never changed: an emit under way keeps the one that it started with.
  private readonly handlers = new Map<string, readonly Registration[]>();

  on(name: string, handler: Handler): number {
    lastId += 1;
    this.handlers.set(name, [...(this.handlers.get(name) ?? []), { id: lastId, handler }]);
    return lastId;
  }

  once(name: string, handler: Handler): void {
    const id = this.on(name, (...args) => {
      this.off(name, id);
      handler(...args);
    });
  }

  emit(name: string, ...args: unknown[]): void {
    for (const { handler } of this.handlers.get(name) ?? []) handler(...args);
  }

  /** Without an id everybody's handlers of that name go. */
  off(name: string, id?: number): void {
    const left = id ? (this.handlers.get(name) ?? []).filter(registration => registration.id !== id) : [];
    if (left.length > 0) this.handlers.set(name, left);
    else this.handlers.delete(name);
  }

  /** How many handlers are registered: a leak shows as a number that grows. */
  get size(): number {
    return [...this.handlers.values()].reduce((sum, list) => sum + list.length, 0);
  }
}

export const eventBus = new EventBus();
