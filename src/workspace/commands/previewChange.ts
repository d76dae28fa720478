import { scene } from '../scene/currentScene.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import type { KernelCommand } from '../session/hub/KernelCommand.ts';
import { kernel } from '../session/hub/kernel.ts';

/**
 * Shows this user alone what a command would do, so that the picture keeps up with his finger. A refusal takes the
 * last preview away, unless `answered` decides that it stays. `answered` isn't called when a newer preview is asked for.
 */
export async function previewChange(
  commands: readonly KernelCommand[],
  answered: (isAccepted: boolean) => void = isAccepted => isAccepted || dropPreview(),
): Promise<void> {
  const { outcome } = await kernel.ask('preview', commands);
  if (outcome === 'accepted' || outcome === 'refused') answered(outcome === 'accepted');
}

/** Drops the preview, and one that is still on its way. */
export function dropPreview(): void {
  kernel.drop('preview');
  elementManager.disposePreviewElement();
  scene?.render();
}
