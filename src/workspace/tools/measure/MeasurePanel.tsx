import { useLive } from '../../../common/LiveState.ts';
import { CommandSheet } from '../../commands/panel/CommandSheet.tsx';
import { Figures } from '../units/Figures.tsx';
import { userOptionManager } from '../units/userOptionManager.ts';
import styles from './MeasurePanel.module.css';
import type { Measuring } from './Measuring.ts';
import { rowsOf } from './quantities.ts';

/** A body that was selected as a whole has hundreds of faces, whose names would fill the panel. */
const mostNames = 4;

export function MeasurePanel({ command }: { command: Measuring }) {
  const { picked, measures } = useLive(command);
  useLive(userOptionManager);
  const rows = rowsOf(measures ?? {});
  return (
    <CommandSheet title="测量">
      <div className={styles.content}>
        {picked.length === 0 && <p className={styles.hint}>选择元素开始测量</p>}
        {picked.length > 0 && rows.length === 0 && <p className={styles.hint}>该元素无法测量，请重新选择</p>}
        {rows.length > 0 && (
          <>
            <p className={styles.picked}>
              {picked.length > mostNames
                ? `测量元素：${picked.length}`
                : picked.map(({ name }) => name).join('、')}
            </p>
            <Figures rows={rows} />
          </>
        )}
      </div>
    </CommandSheet>
  );
}
