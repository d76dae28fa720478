// How the sketch asks the modelling kernel for changes and previews.
import { watch } from '../../../common/watch.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { cacheVariableManager } from '../../commands/variables/cacheVariableManager.ts';
import { scene } from '../../scene/currentScene.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ElementId } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { kernel } from '../../session/hub/kernel.ts';
import { SketchCommands } from './SketchCommands.ts';

type Commands = readonly KernelCommand[];

/** Once the sketch is left, its elements have no place any more. */
const watchSketch = () => watch(() => sketchManager.sketchId);

/**
 * Changes the open sketch. Gives the elements that came, and nothing when the kernel has refused or its reply is lost: the
 * user has read of that.
 */
export async function changeSketch(
  commands: Commands | (() => Commands),
  settleTyped = cacheVariableManager.takeTyped(),
): Promise<readonly ElementId[] | undefined> {
  const data = SketchCommands.getSketchData(2);
  const withData = () => [...(typeof commands === 'function' ? commands() : commands), data];
  const { outcome, reply } = await kernel.ask('sketch', withData, watchSketch());
  settleTyped(outcome);
  if (outcome !== 'accepted') return undefined;
  const added = ModelDataReader.getAddElementsObjArray(ModelDataReader.getData<'IncrementalData'>(reply));
  return (added ?? []).map(element => ModelDataReader.getID(element) ?? 0);
}

/**
 * Shows what a command would do, if the user still wants to know by then. Gives the reply, nothing for a refusal: what
 * was shown before stays.
 */
export async function previewSketch(
  commands: Commands,
  isWanted: () => boolean,
): Promise<Message | undefined> {
  const isOpen = watchSketch();
  const { outcome, reply } = await kernel.ask('preview', commands, () => isOpen() && isWanted());
  return outcome === 'accepted' ? reply : undefined;
}

export function dropSketchPreview(): void {
  if (sketchManager.previewElementList.length === 0) return;
  sketchManager.removePreview();
  scene?.render();
}

/** Runs one job at a time. Of those that come meanwhile only the newest follows: a finger is faster than the kernel. */
export function newestNext<Job>(run: (job: Job) => Promise<unknown>): (job: Job) => void {
  let next: { job: Job } | undefined;
  let isBusy = false;
  return async job => {
    next = { job };
    if (isBusy) return;
    isBusy = true;
    while (next) {
      const { job } = next;
      next = undefined;
      await run(job);
    }
    isBusy = false;
  };
}
