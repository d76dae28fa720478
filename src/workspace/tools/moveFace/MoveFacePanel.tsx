import { useLayoutEffect, useRef } from 'react';
import { useLive } from '../../../common/LiveState.ts';
import { RadioField } from '../../../common/widgets/ChoiceField.tsx';
import { editFeature } from '../../commands/editFeature.ts';
import { CommandSheet } from '../../commands/panel/CommandSheet.tsx';
import { NumberField } from '../../commands/panel/NumberField.tsx';
import { PickField } from '../../commands/panel/PickField.tsx';
import { featureManager } from '../../model/features/featureManager.ts';
import type { MoveFace } from './MoveFace.ts';
import styles from './MoveFacePanel.module.css';
import type { Fields } from './movement.ts';

const axes = ['X', 'Y', 'Z'] as const;

export function MoveFacePanel({ command }: { command: MoveFace }) {
  const { turning, isOpening } = useLive(command);
  const { picked } = useLive(command.picks);
  const fields = useRef<HTMLDivElement>(null);
  // On a phone not all fields have room. The angles follow a finger that turns the faces, so they are in sight.
  useLayoutEffect(() => {
    const sheet = fields.current?.parentElement;
    if (turning) sheet?.scrollTo(0, sheet.scrollHeight);
  }, [turning]);
  return (
    <CommandSheet
      title="移动面"
      height={262}
      isOpening={isOpening}
      incomplete={!command.isComplete}
      onConfirm={() => command.confirm()}
    >
      <PickField picks={command.picks} slot="moveFaces" />
      <div className={styles.mode}>
        方式：
        <RadioField
          rightText="平移"
          imgSize={18}
          isChecked={!turning}
          click={() => command.change({ turning: false })}
        />
        <RadioField
          rightText="旋转"
          imgSize={18}
          isChecked={turning}
          click={() => command.change({ turning: true })}
        />
      </div>
      <div ref={fields}>
        {turning ? (
          <>
            <Three command={command} of="origin" label={axis => `${axis}旋转原点`} unit="mm" />
            <Three command={command} of="angles" label={axis => `${axis}旋转角度`} unit="°" />
          </>
        ) : (
          <Three command={command} of="offsets" label={axis => axis} unit="mm" />
        )}
      </div>
      {/* Last, so that no field moves when it goes. Angles would: a phone scrolls to their end. */}
      {picked.moveFaces.length === 0 && !command.edited && !turning && <Earlier />}
    </CommandSheet>
  );
}

type Props = {
  command: MoveFace;
  of: 'offsets' | 'angles' | 'origin';
  label: (axis: string) => string;
  unit: string;
};

function Three({ command, of, label, unit }: Props) {
  const values = useLive(command)[of];
  return axes.map((axis, i) => (
    <NumberField
      key={axis}
      label={label(axis)}
      unit={unit}
      value={values[i] ?? null}
      onChange={value => command.change({ [of]: values.with(i, value) as unknown as Fields })}
    />
  ));
}

/** Faces that were moved before can be moved anew. */
function Earlier() {
  const features = featureManager.featureList.filter(({ type, canEdit }) => type === 'MoveFace' && canEdit);
  return (
    features.length > 0 && (
      <div className={styles.earlier}>
        编辑：
        {features.map(feature => (
          <button key={feature.id} type="button" onClick={() => editFeature(feature, 'MoveFace')}>
            {feature.name}
          </button>
        ))}
      </div>
    )
  );
}
