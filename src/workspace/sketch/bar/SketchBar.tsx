import { useState } from 'react';
import { useLive } from '../../../common/LiveState.ts';
import { picture } from '../../../common/picture.ts';
import { useBackPress } from '../../../common/screen.ts';
import { leavesAsItCame } from '../../../common/widgets/leavesAsItCame.ts';
import { pressedStaysInSight } from '../../../common/widgets/pressedStaysInSight.ts';
import { featureIcon } from '../../commands/featureIcon.ts';
import { recentTools } from '../../commands/recentTools.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { useText } from '../../commands/texts/useText.ts';
import { toolbarController } from '../../commands/toolbarController.ts';
import type { ToolName } from '../../commands/toolTable.ts';
import { sketchService } from '../session/sketchService.ts';
import { toolGroups } from '../tools/toolset.ts';
import { Attributes } from './Attributes.tsx';
import styles from './SketchBar.module.css';

const recent = '最近';

/** The tools of the open sketch, under the thumb. */
export function SketchBar() {
  const [shown, show] = useState(Object.keys(toolGroups)[0]);
  const { isLeaving } = useLive(sketchService);
  const leave = () => toolbarController.leaveSketch();
  useBackPress(true, () => (runningCommand.state.tool ? runningCommand.conclude() : leave()));
  const used = useLive(recentTools).names;
  const groups = [...Object.keys(toolGroups), ...(used.length > 0 ? [recent] : [])];
  const tools = (shown === recent ? used : Object.keys(toolGroups[shown ?? ''] ?? {})) as ToolName[];
  return (
    <nav ref={leavesAsItCame} className={styles.bar} aria-label="草图" inert={isLeaving}>
      <Attributes />
      <div className={styles.line}>
        <div className={styles.groups} role="tablist">
          {groups.map(name => (
            <button
              key={name}
              type="button"
              role="tab"
              aria-selected={name === shown}
              onClick={() => show(name)}
            >
              {name}
            </button>
          ))}
        </div>
        <button type="button" className={styles.done} aria-busy={isLeaving} onClick={leave}>
          完成草图
        </button>
      </div>
      {/* Each group begins with its first tool. */}
      <div key={shown} ref={pressedStaysInSight} className={styles.tools}>
        {tools.map(name => (
          <Tool key={name} name={name} />
        ))}
      </div>
    </nav>
  );
}

function Tool({ name }: { name: ToolName }) {
  const tool = toolbarController.getTool(name);
  const isRunning = useLive(runningCommand).tool === name;
  const text = useText(tool.label);
  return (
    <button type="button" aria-pressed={isRunning} onClick={() => toolbarController.handleClick(tool)}>
      <img src={picture(featureIcon(name))} decoding="sync" alt="" />
      <span>{text}</span>
    </button>
  );
}
