// How commands ask the modelling kernel: a preview for this user alone, a change for all who have the document open.
import { newestOnly } from '../../common/newestOnly.ts';
import { type Message, ModelDataReader } from '../../modeldata/reader/ModelDataReader.ts';
import { ModelDataParser } from '../model/ModelDataParser.ts';
import { scene } from '../scene/currentScene.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { hubConnection } from '../session/hub/hubConnection.ts';
import type { KernelCommand } from '../session/hub/KernelCommand.ts';

const accepted = (reply: Message) => ModelDataReader.getStatus(reply) === 0;

const begin = newestOnly();

/** Shows what a command would do. A refused preview leaves none; the kernel's reason shows as a tip. */
export function previewChange(commands: readonly KernelCommand[]): void {
  const isNewest = begin();
  hubConnection.executeCommands(commands, reply => {
    if (!isNewest()) return;
    ModelDataParser.parseModelData(reply);
    if (!accepted(reply)) dropPreview();
  });
}

/** Also the one that is still on its way. */
export function dropPreview(): void {
  begin();
  if (!elementManager.previewElement) return;
  elementManager.disposePreviewElement();
  scene?.render();
}

/** A line of the version history. */
export type Step = { OperationType: string; OperationTarget: string };

/**
 * Changes the document for this user and his co-editors. What the kernel accepts is recorded as the step that
 * `describe` makes of the reply; without a step it goes unrecorded.
 */
export function changeDocument(
  commands: readonly KernelCommand[],
  describe: (reply: Message) => Step | undefined,
): void {
  hubConnection.executeCommandsAndBroadcast(commands, reply => {
    ModelDataParser.parseModelData(reply);
    const step = accepted(reply) && describe(reply);
    if (step) hubConnection.saveMicroversion({ ...step, Commands: commands });
  });
}
