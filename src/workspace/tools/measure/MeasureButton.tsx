import { useLive } from '../../../common/LiveState.ts';
import { QuickButton } from '../../commands/quickMenu/QuickButton.tsx';
import { runningCommand } from '../../commands/runningCommand.ts';
import { useCanEdit } from '../../session/documents/canEdit.ts';

const tool = 'Measure';

/** The kernel measures only for those who may write. */
export function MeasureButton() {
  const isRunning = useLive(runningCommand).tool === tool;
  const start = () => isRunning || runningCommand.begin(tool);
  return useCanEdit() && <QuickButton name="测量" icon="measure.png" pressed={isRunning} onPress={start} />;
}
