// Keeps one document of the kernel in a file of its own, which grows by what each step has changed.
import { NotKept } from '../disk.ts';
import { Refusal } from '../model/commands/command.ts';
import type { Memory, Step } from '../model/history/memory.ts';
import { pastOf } from '../model/history/past.ts';
import { Ids } from '../model/messages/Ids.ts';
import { documentSteps } from './forms.ts';
import { Log } from './Log.ts';
import { Pack } from './Pack.ts';

/** The first entry has the state that the document began with. */
type Entry<State> = {
  /** The first entries had none. */
  form?: number;
  first?: State | undefined;
  steps: readonly Step<State>[];
  /** New names of pieces, by part. */
  names: Readonly<Record<string, readonly string[]>>;
  /** Set in a copy of a document that had lost steps. */
  hasLost?: boolean;
};

export class DocumentMemory<State> implements Memory<State> {
  readonly steps: readonly Step<State>[];
  hasLost: boolean;
  /** Called when the file comes into being. */
  begun = () => {};
  private readonly log: Log;
  private readonly pack = new Pack();
  private readonly parts = new Map<string, { ids: Ids; written: number }>();
  private first: State | undefined;
  private isBegun: boolean;
  private waiting: readonly Step<State>[] = [];
  private readonly form: number;

  constructor(path: string, renewals = documentSteps) {
    this.form = renewals.length + 1;
    // Each entry names parts of the ones before.
    this.log = new Log(path, { onlyBefore: true });
    const lines = this.log.lines as readonly (readonly Entry<State>[])[];
    // An entry is the last of its parts.
    const forms = lines.map(parts => parts.at(-1)?.form ?? 1);
    if (forms.some(form => form > this.form)) throw new Refusal('文档由更新的版本保存，无法打开');
    const entries = this.pack.read(lines as never, (value, line) =>
      renewals.slice((forms[line] ?? 1) - 1).reduce((older, renew) => renew(older), value),
    ) as Entry<State>[];
    // Whoever has gone on from there knows.
    this.hasLost = this.log.hasLost || entries.at(-1)?.hasLost === true;
    this.steps = entries.flatMap(({ steps }) => steps);
    this.first = entries[0]?.first;
    this.isBegun = entries.length > 0;
    for (const { names } of entries)
      for (const [part, added] of Object.entries(names)) for (const name of added) this.ids(part).of(name);
    this.noteWritten();
  }

  begin(first: State): State {
    this.first ??= first;
    return this.first;
  }

  ids(part = ''): Ids {
    const { ids, written } = this.parts.get(part) ?? { ids: new Ids(), written: 0 };
    this.parts.set(part, { ids, written });
    return ids;
  }

  keep(step: Step<State>, passing = false): void {
    const waiting = [...this.waiting];
    const last = waiting.at(-1);
    const replaces = step.way === 'go' && step.continues && last?.way === 'go' && last.user === step.user;
    if (replaces) waiting.pop();
    waiting.push(replaces ? { ...step, continues: last.continues } : step);
    if (!passing) this.write(waiting);
    this.waiting = passing ? waiting : [];
  }

  /** Begins another file with what all see of the document now. No step leads back from there. */
  copyTo(path: string): void {
    if (!this.first) return;
    const past = pastOf<State>(this.first);
    for (const step of this.steps) past.take(step);
    const copy = new DocumentMemory<State>(path);
    copy.first = past.shared;
    for (const [part, { ids }] of this.parts) for (const name of ids.names) copy.ids(part).of(name);
    copy.write([], this.hasLost);
  }

  private write(steps: readonly Step<State>[], hasLost?: boolean): void {
    const parts = [...this.parts].filter(([, { ids, written }]) => ids.names.length > written);
    const names = Object.fromEntries(
      parts.map(([part, { ids, written }]) => [part, ids.names.slice(written)]),
    );
    const first = this.isBegun ? undefined : this.first;
    try {
      const entry = { form: this.form, first, steps, names, ...(hasLost && { hasLost }) };
      this.log.append(this.pack.textOf(entry satisfies Entry<State>));
    } catch (error) {
      throw new NotKept(error);
    }
    this.pack.written();
    if (!this.isBegun) this.begun();
    this.isBegun = true;
    this.noteWritten();
  }

  private noteWritten(): void {
    for (const [part, { ids }] of this.parts) this.parts.set(part, { ids, written: ids.names.length });
  }
}
