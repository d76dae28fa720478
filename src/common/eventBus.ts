// Notices between modules. Whoever announces a change doesn't know who listens.

/** Every event with its arguments. Each room adds its own, in its `events.ts`. */
export interface BusEvents {
  closeVersionModal: [];
  /** What the user sees may be out of date. Whatever shows what the service keeps loads again. */
  loadAnew: [];
}

type Name = keyof BusEvents;
type Handler<Event extends Name> = (...args: BusEvents[Event]) => void;
/** An object for each registration, so that a handler that is registered twice can be ended one by one. */
type Registration = { handler: (...args: never) => void };

export class EventBus {
  // Lists are replaced, never changed, so an event that is being handled keeps the list that it started with.
  private readonly registered = new Map<Name, readonly Registration[]>();

  /** The result ends this registration and no other. */
  on<Event extends Name>(name: Event, handler: Handler<Event>): () => void {
    const registration: Registration = { handler };
    this.registered.set(name, [...this.of(name), registration]);
    return () => {
      const others = this.of(name).filter(other => other !== registration);
      this.registered.set(name, others);
    };
  }

  once<Event extends Name>(name: Event, handler: Handler<Event>): () => void {
    const end = this.on(name, (...args) => {
      end();
      handler(...args);
    });
    return end;
  }

  emit<Event extends Name>(name: Event, ...args: BusEvents[Event]): void {
    for (const { handler } of this.of(name)) (handler as Handler<Event>)(...args);
  }

  /** How many handlers are registered. If this number keeps growing, somebody forgets to end them. */
  get size(): number {
    return [...this.registered.values()].reduce((sum, list) => sum + list.length, 0);
  }

  private of(name: Name): readonly Registration[] {
    return this.registered.get(name) ?? [];
  }
}

export const eventBus = new EventBus();
