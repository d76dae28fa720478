import { useLive } from '../../../common/LiveState.ts';
import { QuickButton } from '../../commands/quickMenu/QuickButton.tsx';
import { runningCommand } from '../../commands/runningCommand.ts';
import { toolbarController } from '../../commands/toolbarController.ts';
import { clippingManager } from '../../scene/effects/ClippingManager.ts';
import { useCanEdit } from '../../session/documents/canEdit.ts';

const tool = 'SectionalView';

/** Opens the section view, or hides a section that the user has kept. It comes back as it was. */
export function SectionButton() {
  const { isShown } = useLive(clippingManager);
  const canEdit = useCanEdit();
  const isOpen = useLive(runningCommand).tool === tool;
  function press() {
    if (isOpen) return;
    if (isShown) clippingManager.change({ isShown: false });
    else toolbarController.handleClick(toolbarController.getTool(tool));
  }
  // Readers can have followed somebody into a section, or have lost their right after they had made one.
  return (
    (canEdit || isShown) && (
      <QuickButton name="剖视图" icon="clip-plane.png" pressed={isShown} onPress={press} />
    )
  );
}
