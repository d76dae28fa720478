import { useLive } from '../../../common/LiveState.ts';
import { highlight } from '../picks/highlight.ts';
import type { PickSlots } from '../picks/PickSlots.ts';
import styles from './PickField.module.css';

type Props<Name extends string> = { picks: PickSlots<Name>; slot: Name };

/**
 * A slot with what it holds, in one row: the panel keeps its height, and the model its place, while the user picks.
 * A tap on the title makes the slot take the next picks; a tap on what it holds shows that in the model.
 */
export function PickField<Name extends string>({ picks, slot }: Props<Name>) {
  const { active, picked } = useLive(picks);
  const { title } = picks.slots[slot];
  return (
    <div className={styles.slot} data-active={active === slot}>
      <button
        type="button"
        className={styles.title}
        aria-pressed={active === slot}
        onClick={() => picks.activate(slot)}
      >
        {title}
        {picked[slot].length === 0 && <span className={styles.hint}>在模型中点选</span>}
      </button>
      {picked[slot].map(info => (
        <span key={`${info.id} ${info.instanceId} ${info.name}`} className={styles.picked}>
          <button type="button" className={styles.name} onClick={() => highlight(info)}>
            {info.name}
          </button>
          <button
            type="button"
            className={styles.remove}
            aria-label={`移除 ${info.name}`}
            onClick={() => picks.remove(slot, info)}
          >
            ✕
          </button>
        </span>
      ))}
    </div>
  );
}
