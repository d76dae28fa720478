import { newestOnly } from '../../common/newestOnly.ts';
import { ModelDataParser } from '../model/ModelDataParser.ts';
import { scene } from '../scene/currentScene.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { hubConnection } from '../session/hub/hubConnection.ts';
import type { KernelCommand } from '../session/hub/KernelCommand.ts';

type Commands = readonly KernelCommand[];

const begin = newestOnly();
let isAsking = false;
/** The latest question that has come up meanwhile. */
let next: Commands | undefined;

/**
 * Shows this user alone what a command would do. One question is on its way at a time, so that the picture keeps up with
 * a finger. A refusal says why and leaves the last preview.
 */
export function previewChange(commands: Commands): void {
  if (isAsking) {
    next = commands;
    return;
  }
  isAsking = true;
  const isWanted = begin();
  hubConnection.executeCommands(commands, reply => {
    if (!isWanted()) return;
    isAsking = false;
    const latest = next;
    next = undefined;
    if (latest) previewChange(latest);
    ModelDataParser.parseModelData(reply);
  });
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
