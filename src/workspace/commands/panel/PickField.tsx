import { useLive } from '../../../common/LiveState.ts';
import { highlight } from '../picks/highlight.ts';
import type { PickSlots } from '../picks/PickSlots.ts';
import styles from './PickField.module.css';

type Props<Name extends string> = { picks: PickSlots<Name>; slot: Name };

/** A slot with what it holds. A tap makes it the one that takes picks; a tap on something in it shows that in the model. */
export function PickField<Name extends string>({ picks, slot }: Props<Name>) {
  const { active, picked } = useLive(picks);
  const { title } = picks.slots[slot];
  return (
    <fieldset className={styles.slot} data-active={active === slot}>
      <button
        type="button"
        className={styles.title}
        aria-pressed={active === slot}
        onClick={() => picks.activate(slot)}
      >
        {title}
      </button>
      {picked[slot].map(info => (
        <div key={`${info.name} ${info.instanceId}`} className={styles.picked}>
          <button type="button" onClick={() => highlight(info)}>
            {info.name}
          </button>
          <button type="button" aria-label={`移除 ${info.name}`} onClick={() => picks.remove(slot, info)}>
            ✕
          </button>
        </div>
      ))}
    </fieldset>
  );
}
