import { useEffect, useState } from 'react';
import { useLive } from '../../../common/LiveState.ts';
import { showActions } from '../../../common/widgets/actionSheet.ts';
import { CheckField, RadioField } from '../../../common/widgets/ChoiceField.tsx';
import { DialogButtons, DialogFrame } from '../../../common/widgets/DialogFrame.tsx';
import { ModalCard } from '../../../common/widgets/PopupModal.tsx';
import { userOptionManager } from '../units/userOptionManager.ts';
import styles from './MassSettings.module.css';
import { type MassOptions, massOptions } from './massOptions.ts';

const wide = { width: 'auto', height: 44, whiteSpace: 'nowrap' } as const;
const edges = ['mm', 'cm', 'm'] as const;
const names = { mm: '毫米', cm: '厘米', m: '米' };
const sample = (precision: number) => (0.123_456_7).toString().slice(0, precision && precision + 2) || '0';

/** Units and precision of the mass properties, kept with the document. */
export function MassSettings({ close }: { close: () => void }) {
  const [changed, setChanged] = useState<Partial<MassOptions>>({});
  const change = (next: Partial<MassOptions>) => setChanged({ ...changed, ...next });
  const options = { ...useLive(massOptions()), ...changed };
  // Somebody else may have changed them since the panel was opened.
  useEffect(() => void massOptions().load(), []);
  const { length, volume, lengthPrecision: precision } = userOptionManager.state;
  const shown = options.isCustom ? options : { length, volume, precision };

  return (
    <ModalCard width="min(400px, 90%)" closeModal={close}>
      <DialogFrame title="质量/剖面属性选项" close={close}>
        <h3 className={styles.heading}>单位</h3>
        <CheckField
          rightText="科学记号"
          wrap={wide}
          isChecked={options.scienceNotation}
          click={() => change({ scienceNotation: !options.scienceNotation })}
        />
        <div className={styles.choice}>
          <RadioField
            rightText="使用系统设定"
            wrap={wide}
            isChecked={!options.isCustom}
            click={() => change({ isCustom: false })}
          />
          <RadioField
            rightText="使用自定义设定"
            wrap={wide}
            isChecked={options.isCustom}
            click={() => change({ isCustom: true })}
          />
        </div>
        <Choice
          label="长度设置"
          shown={shown.length}
          choices={edges}
          name={edge => names[edge]}
          disabled={!options.isCustom}
          choose={length => change({ length })}
        />
        <Choice
          label="精度设置"
          shown={sample(shown.precision)}
          choices={[0, 1, 2, 3, 4, 5, 6, 7]}
          name={sample}
          disabled={!options.isCustom}
          choose={precision => change({ precision })}
        />
        <Choice
          label="单位体积"
          shown={`${shown.volume}³`}
          choices={edges}
          name={edge => `立方${names[edge]}`}
          disabled={!options.isCustom}
          choose={volume => change({ volume })}
        />
        <DialogButtons close={close} action="确定" run={() => massOptions().save(changed)} />
      </DialogFrame>
    </ModalCard>
  );
}

type Props<Value> = {
  label: string;
  shown: string;
  choices: readonly Value[];
  name: (value: Value) => string;
  /** True while the user's own units apply, which aren't set here. */
  disabled: boolean;
  choose: (value: Value) => void;
};

function Choice<Value>({ label, shown, choices, name, disabled, choose }: Props<Value>) {
  const open = () =>
    showActions(choices.map(choice => ({ name: name(choice), handle: () => choose(choice) })));
  return (
    <div className={styles.setting}>
      {label}
      <button type="button" disabled={disabled} onClick={open}>
        {shown}
      </button>
    </div>
  );
}
