import { useLive } from '../../../common/LiveState.ts';
import type { ElementInfo } from '../../commands/elementInfo/ElementInfo.ts';
import { CommandSheet } from '../../commands/panel/CommandSheet.tsx';
import { chooseUnit } from '../units/chooseUnit.ts';
import { Figures } from '../units/Figures.tsx';
import { userOptionManager } from '../units/userOptionManager.ts';
import styles from './MeasurePanel.module.css';
import type { Measuring } from './Measuring.ts';
import { rowsOf } from './quantities.ts';

/** A body that was selected as a whole has hundreds of faces, whose names would fill the panel. */
const mostNames = 4;

const listOf = (picked: readonly ElementInfo[]) =>
  picked.length > mostNames ? `测量元素：${picked.length}` : picked.map(({ name }) => name).join('、');

export function MeasurePanel({ command }: { command: Measuring }) {
  const { picked, measures } = useLive(command);
  useLive(userOptionManager);
  const rows = rowsOf(measures ?? {});
  const isWaiting = picked.length > 0 && !measures;
  return (
    <CommandSheet title="测量" height={188}>
      {rows.length > 0 || isWaiting ? (
        <p className={styles.picked}>{listOf(picked)}</p>
      ) : (
        <p className={styles.hint}>{picked.length > 0 ? '该元素无法测量，请重新选择' : '选择元素开始测量'}</p>
      )}
      <Figures rows={rows} onUnit={chooseUnit} />
    </CommandSheet>
  );
}
