// For a service without a folder: documents end with it, and only their copies have to know what became of them.
import { Ids } from '../messages/Ids.ts';
import type { Memories, Memory, Step } from './memory.ts';
import { type Past, pastOf } from './past.ts';

export function shortMemories(): Memories {
  const known = new Map<string, ShortMemory<unknown>>();
  const of = <State>(id: string) => {
    const memory = known.get(id) ?? new ShortMemory();
    known.set(id, memory);
    return memory as ShortMemory<State>;
  };
  return {
    of,
    copy: (id, copyId) => known.get(id)?.copyTo(of(copyId)),
    remove: id => void known.delete(id),
  };
}

class ShortMemory<State> implements Memory<State> {
  readonly steps = [];
  private past: Past<State> | undefined;
  private readonly parts = new Map<string, Ids>();

  begin(first: State): State {
    this.past ??= pastOf(first);
    return this.past.shared;
  }

  ids(part = ''): Ids {
    const ids = this.parts.get(part) ?? new Ids();
    this.parts.set(part, ids);
    return ids;
  }

  keep(step: Step<State>): void {
    this.past?.take(step);
  }

  copyTo(copy: ShortMemory<State>): void {
    if (this.past) copy.begin(this.past.shared);
    for (const [part, { names }] of this.parts) for (const name of names) copy.ids(part).of(name);
  }
}
