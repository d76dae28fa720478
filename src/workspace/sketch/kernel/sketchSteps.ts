// How the sketch asks the modelling kernel for changes and previews.
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import { scene } from '../../scene/currentScene.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ElementId } from '../../scene/types.ts';
import { hubConnection } from '../../session/hub/hubConnection.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { SketchCommands } from './SketchCommands.ts';

type Commands = readonly KernelCommand[];

/**
 * Undefined when the sketch was left before the reply came: its elements have no place any more. A preview that gets no
 * reply holds up the next one only for a while.
 */
function ask(commands: Commands, isPreview = false): Promise<Message | undefined> {
  const { sketchId } = sketchManager;
  return new Promise(resolve => {
    hubConnection.executeCommands(
      commands,
      reply => resolve(sketchManager.sketchId === sketchId ? reply : undefined),
      isPreview ? () => resolve(undefined) : undefined,
    );
  });
}

/** Changes the open sketch. Gives the elements that came, nothing when the kernel refused, which the user reads. */
export async function changeSketch(commands: Commands): Promise<readonly ElementId[] | undefined> {
  const reply = await ask([...commands, SketchCommands.getSketchData(2)]);
  if (!reply) return undefined;
  ModelDataParser.parseModelData(reply);
  if (ModelDataReader.getStatus(reply) !== 0) return undefined;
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
  const reply = await ask(commands, true);
  if (!reply || !isWanted()) return undefined;
  ModelDataParser.parseModelData(reply);
  return ModelDataReader.getStatus(reply) === 0 ? reply : undefined;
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
