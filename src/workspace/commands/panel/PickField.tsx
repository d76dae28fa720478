import { useLive } from '../../../common/LiveState.ts';
import { highlight } from '../picks/highlight.ts';
import type { PickSlots } from '../picks/PickSlots.ts';
import styles from './PickField.module.css';

/** The newest pick comes in sight where the row is longer than the panel is wide. */
function show(newest: HTMLElement | null): void {
  const row = newest?.parentElement;
  row?.scrollTo(row.scrollWidth, 0);
}

type Props<Name extends string> = { picks: PickSlots<Name>; slot: Name };

/**
 * A slot with what it holds, in one row: the panel keeps its height, and the model its place, while the user picks.
 * A tap on the title makes the slot take the next picks; a tap on what it holds shows that in the model.
 */
export function PickField<Name extends string>({ picks, slot }: Props<Name>) {
  const { active, picked, locked, inverted } = useLive(picks);
  const { title, isAxis } = picks.slots[slot];
  const isLocked = locked.includes(slot);
  return (
    <div className={styles.slot} data-active={active === slot}>
      <button
        type="button"
        className={styles.title}
        aria-pressed={active === slot}
        disabled={isLocked}
        onClick={() => picks.activate(slot)}
      >
        {title}
        {picked[slot].length === 0 && <span className={styles.hint}>在模型中点选</span>}
      </button>
      {picked[slot].map(info => (
        <span key={`${info.id} ${info.instanceId} ${info.name}`} ref={show} className={styles.picked}>
          <button type="button" className={styles.name} onClick={() => highlight(info)}>
            {info.name}
          </button>
          <button
            type="button"
            className={styles.remove}
            aria-label={`移除 ${info.name}`}
            disabled={isLocked}
            onClick={() => picks.remove(slot, info)}
          >
            ✕
          </button>
        </span>
      ))}
      {isAxis && picked[slot].length > 0 && (
        <button
          type="button"
          className={styles.invert}
          aria-pressed={inverted.includes(slot)}
          disabled={isLocked}
          onClick={() => picks.changeInvert(slot)}
        >
          反向
        </button>
      )}
    </div>
  );
}
