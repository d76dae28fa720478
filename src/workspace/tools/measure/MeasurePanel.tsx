import { useLive } from '../../../common/LiveState.ts';
import { CommandSheet } from '../../commands/panel/CommandSheet.tsx';
import { Figures } from '../units/Figures.tsx';
import { userOptionManager } from '../units/userOptionManager.ts';
import styles from './MeasurePanel.module.css';
import type { Measuring } from './Measuring.ts';
import { quantitiesOf } from './quantities.ts';

export function MeasurePanel({ command }: { command: Measuring }) {
  const { picked, measures } = useLive(command);
  useLive(userOptionManager);
  const quantities = quantitiesOf(measures ?? {});
  return (
    <CommandSheet title="测量">
      <div className={styles.content}>
        {picked.length === 0 && <p className={styles.hint}>选择元素开始测量</p>}
        {picked.length > 0 && quantities.length === 0 && (
          <p className={styles.hint}>该元素无法测量，请重新选择</p>
        )}
        {quantities.length > 0 && (
          <>
            <p className={styles.picked}>{picked.map(({ name }) => name).join('、')}</p>
            <Figures
              figures={quantities.map(quantity => ({
                ...quantity,
                value: quantity.value.toFixed(quantity.precision),
              }))}
            />
          </>
        )}
      </div>
    </CommandSheet>
  );
}
