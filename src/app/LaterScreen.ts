import type { ComponentType } from 'react';
import { LiveState } from '../common/LiveState.ts';

type Loaded = { readonly Screen?: ComponentType; readonly failed: boolean };

/** A screen whose script loads when the screen is first opened. If that fails, it can be tried again. */
export class LaterScreen extends LiveState<Loaded> {
  private readonly fetch: () => Promise<ComponentType>;
  private loading: Promise<void> | undefined;

  constructor(fetch: () => Promise<ComponentType>) {
    super({ failed: false });
    this.fetch = fetch;
  }

  /** Never fails: the state says how it went. */
  load(): Promise<void> {
    this.loading ??= this.fetch().then(
      Screen => this.set({ Screen, failed: false }),
      error => {
        console.error('screen', error);
        this.loading = undefined;
        this.set({ failed: true });
      },
    );
    return this.loading;
  }
}
