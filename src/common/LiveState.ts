import { useSyncExternalStore } from 'react';

/**
 * A state that lives outside of the components. They follow it with `useLive`. It is replaced, never changed in
 * place.
 */
export class LiveState<State extends object> {
  state: State;
  private readonly listeners = new Set<() => void>();

  constructor(first: State) {
    this.state = first;
  }

  readonly subscribe = (listener: () => void): (() => void) => {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  };

  readonly getState = () => this.state;

  /** Whether anybody shows it now. */
  protected get isFollowed(): boolean {
    return this.listeners.size > 0;
  }

  protected set(changed: Partial<State>): void {
    this.state = { ...this.state, ...changed };
    for (const listener of this.listeners) listener();
  }
}

export function useLive<State extends object>(live: LiveState<State>): State {
  return useSyncExternalStore(live.subscribe, live.getState);
}
