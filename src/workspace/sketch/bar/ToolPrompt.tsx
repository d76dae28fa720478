import { useLive } from '../../../common/LiveState.ts';
import { useBackPress } from '../../../common/screen.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import type { SketchTool } from '../tools/SketchTool.ts';
import styles from './ToolPrompt.module.css';

/** Says over the view what the running tool waits for. */
export function ToolPrompt({ tool }: { tool: SketchTool }) {
  useLive(tool);
  useBackPress(true, () => runningCommand.end());
  const { count, option } = tool;
  return (
    <p className={styles.prompt} role="status">
      {tool.prompt}
      {count && (
        <span className={styles.count}>
          <button
            type="button"
            aria-label={`减少${count.title}`}
            disabled={count.value === count.min}
            onClick={() => tool.recount(count.value - 1)}
          >
            −
          </button>
          {`${count.title} ${count.value}`}
          <button
            type="button"
            aria-label={`增加${count.title}`}
            disabled={count.value === count.max}
            onClick={() => tool.recount(count.value + 1)}
          >
            ＋
          </button>
        </span>
      )}
      {option && (
        <button type="button" aria-pressed={option.isOn} onClick={() => tool.toggleOption()}>
          <span>{option.title}</span>
        </button>
      )}
      {tool.canFinish && (
        <button type="button" onClick={() => tool.finish()}>
          完成
        </button>
      )}
    </p>
  );
}
