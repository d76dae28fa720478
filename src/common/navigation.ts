// The stack of screens. A screen below the top stays mounted with all its state. A screen that is about to go is told
// first and may refuse.
import type { RouteName, Routes } from './routes.ts';

export type Entry = {
  readonly key: number;
  readonly name: RouteName;
  readonly params: unknown;
  readonly title?: string;
  /** A text button at the right end of the header. */
  readonly action?: { name: string; press: () => unknown };
};

type Leaving = { preventDefault(): void };
type RemovalHandler = (event: Leaving) => void;
type Params<Name extends RouteName> = undefined extends Routes[Name]
  ? [params?: Routes[Name]]
  : [params: Routes[Name]];

export class Navigation {
  entries: readonly Entry[];
  private lastKey = 1;
  private readonly listeners = new Set<() => void>();
  private readonly removalHandlers = new Map<number, Set<RemovalHandler>>();
  private readonly openLayers: { screen: number | undefined; close: () => void }[] = [];
  /** Screens with levels of their own: how far inside the user is, and how he goes up by one. */
  private readonly levels = new Map<number, { depth: number; goUp: () => void }>();
  /** So many screens wait for `resume`. */
  private waiting = 0;

  constructor(first: RouteName) {
    this.entries = [{ key: 1, name: first, params: undefined }];
  }

  get top(): Entry {
    return this.entries[this.entries.length - 1] as Entry;
  }

  navigate<Name extends RouteName>(name: Name, ...[params]: Params<Name>): void {
    this.show([...this.entries, this.entry(name, params)]);
  }

  replace<Name extends RouteName>(name: Name, ...[params]: Params<Name>): void {
    this.show([...this.entries.slice(0, -1), this.entry(name, params)]);
  }

  /**
   * Leaves one screen standing. Here no screen can refuse to go, because nothing may stay of a user who has signed
   * out.
   */
  reset<Name extends RouteName>(name: Name, ...[params]: Params<Name>): void {
    for (const entry of this.entries) this.refuses(entry);
    this.waiting = 0;
    this.put([this.entry(name, params)]);
  }

  /** Opens a screen from which no way leads back to the others until `resume` is called. */
  interrupt<Name extends RouteName>(name: Name, ...[params]: Params<Name>): void {
    this.waiting = this.entries.length;
    this.put([...this.entries, this.entry(name, params)]);
  }

  resume(): void {
    const entries = this.entries.slice(0, this.waiting);
    this.waiting = 0;
    this.put(entries);
  }

  get isInterrupted(): boolean {
    return this.waiting > 0;
  }

  get canGoBack(): boolean {
    return this.entries.length - this.waiting > 1;
  }

  /** Whether the way back leads to another level of the same screen. */
  get staysOnScreen(): boolean {
    return this.inner !== undefined;
  }

  goBack(): void {
    const { inner } = this;
    if (inner) {
      // The next level shows a moment later, and another press may come before.
      inner.depth -= 1;
      inner.goUp();
    } else if (this.canGoBack) this.show(this.entries.slice(0, -1));
  }

  /** Leaves all screens above this one, unless one of them refuses to go. */
  goBackTo(key: number): void {
    this.show(this.entries.slice(0, this.entries.findIndex(entry => entry.key === key) + 1));
  }

  /** For the back button of the phone and of the browser. If something lies open over the screen, that closes first. */
  pressBack(): boolean {
    if (this.layer) this.layer.close();
    else if (this.canGoBack) this.goBack();
    else return false;
    return true;
  }

  /** What was opened last over the screen. What is open on a lower screen waits until the user is back there. */
  get layer(): { readonly close: () => void } | undefined {
    return this.openLayers.findLast(({ screen }) => screen === undefined || screen === this.top.key);
  }

  /**
   * Registers what a back press closes; returns the function that takes it away again. What belongs to no `screen` lies
   * above all of them.
   */
  openLayer(close: () => void, screen?: number): () => void {
    const layer = { screen, close };
    this.openLayers.push(layer);
    this.announce();
    return () => {
      this.openLayers.splice(this.openLayers.indexOf(layer), 1);
      this.announce();
    };
  }

  /** How many back presses would do something in the app. */
  get depth(): number {
    const reachable = this.entries.slice(this.waiting);
    const layers = this.openLayers.filter(
      ({ screen }) => screen === undefined || reachable.some(({ key }) => key === screen),
    );
    const levels = reachable.map(({ key }) => this.levels.get(key)?.depth ?? 0);
    return reachable.length - 1 + layers.length + levels.reduce((sum, depth) => sum + depth, 0);
  }

  setHeader(key: number, header: Partial<Pick<Entry, 'title' | 'action'>>): void {
    this.entries = this.entries.map(entry => (entry.key === key ? { ...entry, ...header } : entry));
    this.announce();
  }

  /** The way back from this screen calls `goUp`, `depth` times or until the function that this returns is called. */
  openLevel(key: number, goUp: () => void, depth = 1): () => void {
    this.levels.set(key, { depth, goUp });
    this.announce();
    return () => this.levels.delete(key);
  }

  private get inner() {
    const levels = this.levels.get(this.top.key);
    return levels && levels.depth > 0 ? levels : undefined;
  }

  beforeRemove(key: number, handler: RemovalHandler): () => void {
    const handlers = this.removalHandlers.get(key) ?? new Set();
    this.removalHandlers.set(key, handlers.add(handler));
    return () => handlers.delete(handler);
  }

  subscribe(listener: () => void): () => void {
    this.listeners.add(listener);
    return () => this.listeners.delete(listener);
  }

  private entry(name: RouteName, params: unknown): Entry {
    this.lastKey += 1;
    return { key: this.lastKey, name, params };
  }

  private show(entries: readonly Entry[]): void {
    const going = this.entries.filter(entry => !entries.includes(entry));
    if (!going.some(entry => this.refuses(entry))) this.put(entries);
  }

  private put(entries: readonly Entry[]): void {
    for (const { key } of this.entries)
      if (!entries.some(entry => entry.key === key)) this.removalHandlers.delete(key);
    this.entries = entries;
    this.announce();
  }

  private refuses({ key }: Entry): boolean {
    let refused = false;
    const event = {
      preventDefault() {
        refused = true;
      },
    };
    for (const handler of this.removalHandlers.get(key) ?? []) handler(event);
    return refused;
  }

  private announce(): void {
    for (const listener of this.listeners) listener();
  }
}

export const navigation = new Navigation('StartUp');
