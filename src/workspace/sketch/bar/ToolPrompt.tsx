import { MathUtils } from 'three';
import { useLive } from '../../../common/LiveState.ts';
import { useBackPress } from '../../../common/screen.ts';
import { valueEntry } from '../../commands/panel/valueEntry.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import type { Count, SketchTool } from '../tools/SketchTool.ts';
import { keepAim, useStillButtons } from './keepAim.ts';
import styles from './ToolPrompt.module.css';
import { useIsPromptInWay } from './useIsPromptInWay.ts';

/** Says over the view what the running tool waits for. */
export function ToolPrompt({ tool }: { tool: SketchTool }) {
  useLive(tool);
  useBackPress(true, () => runningCommand.conclude());
  const [isRaised, press] = useStillButtons(useIsPromptInWay(tool));
  const isTyping = useLive(valueEntry).asked !== null;
  const { count, option } = tool;
  // Beside a count it shows from the start, so that the buttons don't move under a finger that counts.
  const hasFinish = tool.canFinish || count !== undefined;
  // The entry may need its room.
  if (isTyping) return null;
  return (
    <p className={styles.prompt} role="status" data-raised={isRaised} onPointerDown={press}>
      {tool.prompt && <span className={styles.text}>{tool.prompt}</span>}
      {(option || hasFinish) && (
        // Buttons that have just come, or moved, don't take the next point of a quick line.
        <span key={`${isRaised} ${hasFinish}`} ref={keepAim} className={styles.buttons}>
          {count && <CountButtons tool={tool} count={count} />}
          {option && (
            <button type="button" aria-pressed={option.isOn} onClick={() => tool.toggleOption()}>
              <span>{option.title}</span>
            </button>
          )}
          {hasFinish && (
            <button type="button" disabled={!tool.canFinish} onClick={() => tool.finish()}>
              完成
            </button>
          )}
        </span>
      )}
    </p>
  );
}

function CountButtons({ tool, count }: { tool: SketchTool; count: Count }) {
  const { title, value, min, max } = count;
  const ask = (label: HTMLElement) =>
    valueEntry.ask({
      title,
      value,
      unit: '',
      label,
      variables: false,
      accept: typed => tool.recount(MathUtils.clamp(Math.round(typed), min, max)),
    });
  return (
    <span className={styles.count}>
      <button
        type="button"
        aria-label={`减少${title}`}
        disabled={value === min}
        onClick={() => tool.recount(value - 1)}
      >
        −
      </button>
      <button type="button" onClick={({ currentTarget }) => ask(currentTarget)}>
        {`${title} ${value}`}
      </button>
      <button
        type="button"
        aria-label={`增加${title}`}
        disabled={value === max}
        onClick={() => tool.recount(value + 1)}
      >
        ＋
      </button>
    </span>
  );
}
