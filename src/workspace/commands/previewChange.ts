import { newestOnly } from '../../common/newestOnly.ts';
import { type Message, ModelDataReader } from '../../modeldata/reader/ModelDataReader.ts';
import { ModelDataParser } from '../model/ModelDataParser.ts';
import { scene } from '../scene/currentScene.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { hubConnection } from '../session/hub/hubConnection.ts';
import type { KernelCommand } from '../session/hub/KernelCommand.ts';

interface Question {
  commands: readonly KernelCommand[];
  answered(isAccepted: boolean): void;
}

const begin = newestOnly();
let isAsking = false;
/** The latest question that has come up meanwhile. */
let next: Question | undefined;

/**
 * Shows this user alone what a command would do. One question is on its way at a time, so that the picture keeps up with
 * a finger. A refusal says why and leaves the last preview; `answered` hears of it unless a newer question waits.
 */
export function previewChange(
  commands: readonly KernelCommand[],
  answered: Question['answered'] = () => {},
): void {
  if (isAsking) {
    next = { commands, answered };
    return;
  }
  isAsking = true;
  const isWanted = begin();
  const show = (reply: Message) => {
    if (!isWanted()) return;
    const isLatest = !askNext();
    ModelDataParser.parseModelData(reply);
    const isAccepted = ModelDataReader.getStatus(reply) === 0;
    if (isAccepted || isLatest) answered(isAccepted);
  };
  hubConnection.executeCommands(commands, show, () => isWanted() && askNext());
}

/** Tells whether there is a next one. */
function askNext(): boolean {
  const latest = next;
  isAsking = false;
  next = undefined;
  if (latest) previewChange(latest.commands, latest.answered);
  return latest !== undefined;
}

/** Also one that is still on its way. */
export function dropPreview(): void {
  begin();
  isAsking = false;
  next = undefined;
  if (!elementManager.previewElement) return;
  elementManager.disposePreviewElement();
  scene?.render();
}
