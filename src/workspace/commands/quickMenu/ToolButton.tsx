import { useLive } from '../../../common/LiveState.ts';
import { useCanEdit } from '../../session/documents/canEdit.ts';
import { runningCommand } from '../runningCommand.ts';
import { toolbarController } from '../toolbarController.ts';
import type { ToolName } from '../toolTable.ts';
import { QuickButton } from './QuickButton.tsx';

type Props = { tool: ToolName; name: string; icon: string };

/** Starts a tool, for those who may write. While its command runs the button stays pressed. */
export function ToolButton({ tool, name, icon }: Props) {
  const running = useLive(runningCommand).tool === tool;
  const start = () => running || toolbarController.handleClick(toolbarController.getTool(tool));
  return useCanEdit() && <QuickButton name={name} icon={icon} pressed={running} onPress={start} />;
}
