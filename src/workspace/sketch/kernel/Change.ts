// One change of the sketch, from the moment in which the user asks for it until the kernel has made it.
import { Vector3 } from 'three';
import { eventBus } from '../../../common/eventBus.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { cacheVariableManager } from '../../commands/variables/cacheVariableManager.ts';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { takePlace } from '../../model/parsing/editedSketch.ts';
import { scene } from '../../scene/currentScene.ts';
import { elementNow } from '../../scene/registry/elementNow.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ConstraintRecord } from '../../scene/sketchPlane/constraintRecord.ts';
import type { ElementId } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { type Answer, kernel } from '../../session/hub/kernel.ts';
import { type Draft, draftsOf, drawnAmong, firstDraft } from './drafts.ts';
import { SketchCommands } from './SketchCommands.ts';

type Commands = readonly KernelCommand[];

/** The ids of what the kernel has made. Nothing when it has refused or its answer is lost: the user has read of that. */
export type Created = readonly ElementId[] | undefined;

/** What follows from what the kernel has made, such as the constraints that hold a new shape together. */
export type Sequel = (created: readonly ElementId[]) => Commands;

/** What the user does as one. The kernel makes one step of all commands that carry its id. */
export class Deed {
  readonly id = crypto.randomUUID().slice(-6);
  /** Counts the deeds. */
  number = 0;
  /** How many steps the kernel could take back when it began. */
  before?: number;
  /** The same after the newest answer. */
  after?: number;
  /** What it has brought into the sketch. */
  readonly draws: ElementId[] = [];
  /** What has become of the newest change. One whose work was taken away at once counts as refused: the user reads why. */
  outcome?: Answer['outcome'];

  /** Nothing is left of it. */
  get leavesNothing(): boolean {
    return this.after !== undefined && this.after === this.before;
  }
}

export interface ChangeOptions {
  sequel?: Sequel | undefined;
  /** Left out, it is a deed of its own. */
  deed?: Deed;
  /** What it deletes. That shows until the kernel has answered. */
  deletes?: readonly ElementId[];
}

export class Change {
  /** What it draws, in the order in which the kernel will make it. */
  readonly drafts: readonly Draft[];
  readonly deed: Deed;
  readonly deletes: readonly ElementId[];
  /** Never settles if the user takes it back before the kernel knows of it. */
  readonly made: Promise<Created>;
  private isAnswered = false;
  private settle: (created: Created) => void = () => {};
  private readonly commands: () => Commands;
  private readonly sequel: Sequel | undefined;
  private readonly sketchId = sketchManager.sketchId;
  /** To be called with what has become of it: that decides about the values that were typed for it. */
  private readonly settleTyped = cacheVariableManager.takeTyped();

  /** Commands for what is drawn already are given by a function, which is called when their turn comes. */
  constructor(
    commands: Commands | (() => Commands),
    { sequel, deed = new Deed(), deletes = [] }: ChangeOptions = {},
  ) {
    const isNew = typeof commands !== 'function';
    const bindings = isNew ? commands.map(toBind) : [];
    this.commands = isNew ? () => bindings.map(bind => bind()) : commands;
    this.drafts = isNew ? draftsOf(commands) : [];
    this.sequel = sequel;
    this.deed = deed;
    this.deletes = deletes;
    deed.draws.push(...this.drafts.map(({ id }) => id));
    this.made = new Promise(resolve => {
      this.settle = resolve;
    });
  }

  /** An undo may have led out of its sketch, and a redo back into it. */
  get isOpen(): boolean {
    return sketchManager.sketchId === this.sketchId;
  }

  show(): void {
    if (this.isAnswered || !this.isOpen) return;
    for (const { id, build } of this.drafts)
      sketchManager.addElement(sketchManager.getElementById(id) ?? build());
  }

  hide(): void {
    for (const { id } of this.drafts) takePlace(id);
  }

  async run(): Promise<void> {
    this.deed.before ??= kernel.undoSteps;
    const commands = this.isOpen ? this.commands() : [];
    const answer = await this.ask(commands);
    const created = answer?.outcome === 'accepted' ? addedIn(answer.reply) : undefined;
    this.isAnswered = true;
    this.deed.draws.push(...(created ?? []));
    if (this.isOpen) {
      const drawn = drawnAmong(created ?? []);
      for (const [i, { id }] of this.drafts.entries()) takePlace(id, drawn[i]);
      if (this.drafts.length > 0) showDrafts();
    }
    await this.ask((created && this.sequel?.(created)) ?? []);
    this.deed.after = kernel.undoSteps;
    this.deed.outcome = this.deed.leavesNothing && created?.length ? 'refused' : answer?.outcome;
    // Nobody needs what was typed for a size that is gone again.
    this.settleTyped(this.deed.outcome ?? 'refused', commands);
    this.settle(created);
  }

  private async ask(commands: Commands): Promise<Answer | undefined> {
    if (commands.length === 0) return undefined;
    const all = [...commands, SketchCommands.getSketchData(2)].map(command => command.within(this.deed.id));
    return kernel.ask('sketch', all, () => this.isOpen);
  }
}

/** To be called when drafts have come or gone: what can be touched is others now. */
export function showDrafts(): void {
  sketchManager.updateElementObj3dList();
  eventBus.emit('draftsChange');
  scene?.render();
}

const addedIn = (reply: Message): readonly ElementId[] =>
  (ModelDataReader.getAddElementsObjArray(ModelDataReader.getData<'IncrementalData'>(reply)) ?? []).map(
    element => ModelDataReader.getID(element) ?? 0,
  );

/**
 * Is called as soon as something is drawn, and gives the function that completes its command before that is sent. This puts
 * in the ids that the kernel has given meanwhile. It leaves out constraints with what isn't there, and with the direction of
 * a line that has turned since: the new line would turn with it.
 */
function toBind(command: KernelCommand): () => KernelCommand {
  const constraints = (command.parameters.Constraints ?? []) as readonly ConstraintRecord[];
  if (constraints.length === 0) return () => command;
  const ways = constraints.map(wayOf);
  return () => {
    const Constraints = constraints.flatMap((record, i) => {
      const [firstId, secondId] = [idNow(record.firstId), idNow(record.secondId)];
      const [before, now] = [ways[i], wayOf(record)];
      const hasTurned = before && now && Math.abs(before.dot(now)) < 0.99;
      return firstId === undefined || secondId === undefined || hasTurned
        ? []
        : { ...record, firstId, secondId };
    });
    return command.with({ Constraints });
  };
}

const { CONSTRAINT_LOGICAL_PARALLELISM, CONSTRAINT_LOGICAL_PERPENDICULARITY } = ConstraintType;
const directed: readonly number[] = [CONSTRAINT_LOGICAL_PARALLELISM, CONSTRAINT_LOGICAL_PERPENDICULARITY];

/** Along the line whose direction matters to the constraint, if there is one. */
function wayOf({ niType, firstId }: ConstraintRecord): Vector3 | undefined {
  const line = directed.includes(niType) ? elementNow(firstId) : undefined;
  const { startPoint, endPoint } = line?.params ?? {};
  return startPoint && endPoint && new Vector3(...endPoint).sub(new Vector3(...startPoint)).normalize();
}

/** The kernel's id of something drawn. Nothing if it isn't there. */
export function idNow(id: number): number | undefined {
  // The first numbers below zero name what the same command makes.
  if (id <= 0 && id > firstDraft) return id;
  const now = Number(elementNow(id)?.id);
  return now > 0 ? now : undefined;
}
