import { useLive } from '../../../common/LiveState.ts';
import { useBackPress } from '../../../common/screen.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import type { SketchTool } from '../tools/SketchTool.ts';
import styles from './ToolPrompt.module.css';

/** Says over the view what the running tool waits for. */
export function ToolPrompt({ tool }: { tool: SketchTool }) {
  useLive(tool);
  useBackPress(true, () => runningCommand.end());
  return (
    <p className={styles.prompt} role="status">
      {tool.prompt}
      {tool.canFinish && (
        <button type="button" onClick={() => tool.finish()}>
          完成
        </button>
      )}
    </p>
  );
}
