// One command runs at a time. What it begins (listeners, handles, a preview, its panel) ends together and once, whoever
// ends it: the user, another tool, a closing document, a lost connection.
import type { ReactElement } from 'react';
import { LiveState } from '../../common/LiveState.ts';
import { watch } from '../../common/watch.ts';
import { featureManager } from '../model/features/featureManager.ts';
import { sketchMode } from '../scene/sketchMode.ts';
import { type End, Lifetime, whileOpen } from '../scene/workspaceLife.ts';
import { SyncOperationType } from '../session/coeditors/notices.ts';
import { syncHub } from '../session/coeditors/syncHub.ts';
import { openPlace } from '../session/documents/openPlace.ts';
import { following } from '../session/following/following.ts';
import { hubConnection } from '../session/joining/hubConnection.ts';
import { opening } from '../session/opening.ts';
import { clearTraces } from './clearTraces.ts';
import { commandServices } from './commandServices.ts';
import { cacheVariableManager } from './variables/cacheVariableManager.ts';

interface State {
  /** The name of the tool whose command runs, "" for none. */
  tool: string;
  /** The name that co-editors know it by. Drawing tools and measuring have none: "". */
  cmdMode: string;
  panel: ReactElement | null;
}

/** What is under way in a command. As long as the marks are the same, the user has done nothing else. */
export interface Moment {
  marks: readonly unknown[];
  restore(): void;
}

/** What a tool hands over, so that others can take its steps back and end it in good order. */
export interface Work {
  /** Takes the last step back. False leaves the undo to the document. */
  takeBack(): boolean;
  /** What is under way now, in a tool whose steps can be made again. */
  moment?(): Moment;
  /** Makes what the user has drawn so far. */
  complete?(): void;
  /** The tool changes nothing, but shows something of the model and follows its changes. */
  isLooking?: true;
}

const isSame = (a: Moment['marks'], b: Moment['marks'] = []) => a.every((mark, i) => mark === b[i]);

const idle: State = { tool: '', cmdMode: '', panel: null };

export class RunningCommand extends LiveState<State> {
  private readonly life = new Lifetime();
  /** Changes whenever a command begins or ends. */
  private turn = 0;
  private quiet = false;
  private work: Work | undefined;
  /** The steps that were taken back, the last one at the end. */
  private undone: { before: Moment; after?: Moment | undefined; isOwn: boolean }[] = [];

  constructor() {
    super(idle);
  }

  /** Ends the command that runs before. Whoever begins to follow somebody ends his command in the same way. */
  begin(tool: string, cmdMode = ''): void {
    this.conclude();
    following.stop();
    this.quiet = false;
    this.turn += 1;
    this.set({ tool, cmdMode });
    // Whoever loads the document anew, or leaves while the connection is silent, keeps what he has drawn.
    this.whileRunning(whileOpen(() => this.conclude()));
    // As long as the connection works, what he has drawn can still be made.
    this.whileRunning(
      opening.subscribe(() => opening.state.lost && !hubConnection.clientAvailable() && this.end()),
    );
    try {
      const panel = commandServices.panels[tool]?.() ?? null;
      if (this.state.tool === tool) this.set({ panel });
    } catch (error) {
      console.error('the command could not begin:', tool, error);
      this.end();
    }
  }

  /** The running tool calls it when it begins. */
  handOver(work: Work): void {
    this.work = work;
  }

  /**
   * Ends the command of a user who goes on to something else or leaves: what he has drawn so far is made, and of the
   * expressions that he has typed only those stay that were taken.
   */
  conclude(): void {
    this.work?.complete?.();
    this.end();
    cacheVariableManager.deleteCacheVariable();
  }

  /** Whether it can go on while undo or redo changes the document. */
  get outlivesHistory(): boolean {
    // Measuring has no mode, and the tools of a sketch go on in it.
    return sketchMode.active || !this.state.cmdMode || this.work?.isLooking === true;
  }

  /** What is under way now, in a tool whose steps can be made again. */
  get moment(): Moment | undefined {
    return this.work?.moment?.();
  }

  /** False when the command has nothing to take back, and the document's last change follows. */
  undo(): boolean {
    const before = this.moment;
    const isOwn = this.work?.takeBack() === true;
    if (before) this.undone.push({ before, after: this.moment, isOwn });
    return isOwn;
  }

  /**
   * Makes the step again that was taken back last. False when that was a change of the document, or when the user has
   * gone on since.
   */
  redo(): boolean {
    const last = this.undone.pop();
    const now = this.moment?.marks;
    if (!last || !now || !isSame(now, last.after?.marks)) {
      this.undone = [];
      return false;
    }
    if (!isSame(now, last.before.marks)) last.before.restore();
    const next = this.undone.at(-1);
    if (next) next.after = this.moment;
    return last.isOwn;
  }

  /** Hands over the end of something that the running command begins. */
  whileRunning(end: End): End {
    return this.life.add(end);
  }

  /** The result says, after an await, whether no command has begun or ended since. */
  watch(): () => boolean {
    return watch(() => this.turn);
  }

  /** Co-editors see the command from now on until it ends. */
  announce(): void {
    const { cmdMode } = this.state;
    // While a sketch is open its own edit has been announced.
    const feature = sketchMode.active ? null : featureManager.featureInEdit;
    const place = openPlace();
    const tell = (type: SyncOperationType) =>
      feature ? syncHub.syncFeature(feature.id, type, -1, place) : syncHub.syncCommand(cmdMode, type, place);
    tell(SyncOperationType.START);
    this.whileRunning(() => {
      if (!this.quiet) tell(SyncOperationType.STOP);
    });
  }

  /** Ends the command. A quiet end isn't told to co-editors: other clients end their own commands on such a notice. */
  end({ quiet = false } = {}): void {
    if (!this.state.tool) return;
    this.quiet = quiet;
    this.turn += 1;
    this.set(idle);
    this.work = undefined;
    this.undone = [];
    this.life.end();
    clearTraces();
  }
}

export const runningCommand = new RunningCommand();
