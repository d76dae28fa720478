import { useEffect, useRef, useState } from 'react';
import { useLive } from '../../../common/LiveState.ts';
import { CheckField } from '../../../common/widgets/ChoiceField.tsx';
import type { ElementInfo } from '../../commands/elementInfo/ElementInfo.ts';
import { CommandSheet } from '../../commands/panel/CommandSheet.tsx';
import { opening } from '../../session/opening.ts';
import { Figures } from '../units/Figures.tsx';
import { inLength, type LengthUnit } from '../units/units.ts';
import { userOptionManager } from '../units/userOptionManager.ts';
import { displayValue } from './displayValue.ts';
import styles from './MassPanel.module.css';
import type { MassProperties } from './MassProperties.ts';
import { MassSettings } from './MassSettings.tsx';
import { massOptions } from './massOptions.ts';

/** The kernel's figures are less exact than this. In powers of ten the rounding errors would show. */
const noise = 1e-9;

export function MassPanel({ command }: { command: MassProperties }) {
  const { listed, includeHidden, mass } = useLive(command);
  const [isSetting, setSetting] = useState(false);
  const { scienceNotation } = useLive(massOptions());
  useLive(userOptionManager);
  const { length, volume, precision } = massOptions().inForce;
  const row = (label: string, sizes: readonly number[], unit: LengthUnit, power?: 2 | 3) => {
    const figures = sizes.map(size => inLength(Math.abs(size) < noise ? 0 : size, unit, power));
    const values = figures.map(({ value }) => displayValue(value, precision, scienceNotation));
    return { label, values, unit: inLength(0, unit, power).unit };
  };
  const { Volume, Area, BaryCenter } = mass ?? {};
  const rows = [
    row('体积', Volume === undefined ? [] : [Volume], volume, 3),
    row('表面积', Area === undefined ? [] : [Area], length, 2),
    { ...row(`重心: (单位/${length})`, Array.from(BaryCenter ?? []), length), unit: '' },
  ];
  return (
    <CommandSheet title="质量属性">
      <div className={styles.content}>
        <Listed command={command} />
        {(listed === 'document' || listed.length === 0) && (
          <CheckField
            rightText="包括隐藏的实体、零部件"
            isChecked={includeHidden}
            click={() => command.toggleHidden()}
            wrap={{ width: 'auto' }}
          />
        )}
        <Figures rows={rows} axis="轴" />
      </div>
      <div className={styles.buttons}>
        <button type="button" onClick={() => setSetting(true)}>
          设置
        </button>
        <button type="button" onClick={() => command.takeDocument()}>
          选择整个文档
        </button>
      </div>
      {isSetting && <MassSettings close={() => setSetting(false)} />}
    </CommandSheet>
  );
}

function Listed({ command }: { command: MassProperties }) {
  const { listed } = useLive(command);
  const { documentName } = useLive(opening);
  const rows: readonly ElementInfo[] = listed === 'document' ? [{ name: documentName, type: '' }] : listed;
  const list = useRef<HTMLUListElement>(null);
  const latest = rows.at(-1);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what has just been picked comes into sight
  useEffect(() => {
    list.current?.lastElementChild?.scrollIntoView({ block: 'nearest' });
  }, [latest]);
  return (
    <ul ref={list} className={styles.listed}>
      {rows.length === 0 && <li className={styles.hint}>选择实体、零件、装配体</li>}
      {rows.map(info => (
        <li key={`${info.id} ${info.instanceId}`}>
          <span>{info.name}</span>
          <button type="button" aria-label={`移除 ${info.name}`} onClick={() => command.remove(info)}>
            ✕
          </button>
        </li>
      ))}
    </ul>
  );
}
