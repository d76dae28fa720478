import { useId, useLayoutEffect, useRef, useState } from 'react';
import { say } from '../../../common/notice.ts';
import { useBusEvent } from '../../../common/useBusEvent.ts';
import { isEscape } from '../../../common/widgets/isEscape.ts';
import { leaveOnEnter } from '../../../common/widgets/leaveOnEnter.ts';
import { selectAll } from '../../../common/widgets/selectAll.ts';
import styles from './NumberField.module.css';
import { readNumber } from './readNumber.ts';

type Props = {
  label: string;
  unit?: string;
  /** Null while the field holds something that is no number. */
  value: number | null;
  /** Called when the user has finished typing. */
  onChange: (value: number | null) => void;
  /** False for sizes, which have no sign. */
  signed?: boolean;
};

/** A number that the user types, and that may also change by itself, as with the drag of a handle. */
export function NumberField({ label, unit, value, onChange, signed = true }: Props) {
  const id = useId();
  /** What the user has typed. While he types, nothing else takes its place. Afterwards another value does. */
  const [typed, setTyped] = useState<{ text: string; isTyping: boolean }>();
  const isTyping = typed?.isTyping ?? false;
  const stays = typed && (isTyping || readNumber(typed.text) === value);
  const shown = stays ? typed.text : String(value ?? '');

  const input = useRef<HTMLInputElement>(null);
  const isReplaced = shown !== typed?.text;
  // After a drag the keyboard may still be open. What is typed then is a new number, and no more digits of the dragged one.
  useLayoutEffect(() => {
    if (isReplaced && shown && input.current === document.activeElement) input.current?.select();
  }, [isReplaced, shown]);

  function count(text: string, isDone = true) {
    const number = readNumber(text);
    setTyped({ text: isDone && number !== null ? String(number) : text, isTyping: false });
    if (number === null) say('仅允许输入正数、负数、小数（最多至三位小数）');
    if (number !== value) onChange(number);
  }

  function changeSign() {
    const number = readNumber(shown);
    count(number === null ? shown : String(-number));
    // The number is done, though the field keeps the focus. A tap there begins another one, as in any other field.
    const field = input.current;
    field?.addEventListener('click', () => selectAll({ currentTarget: field }), { once: true });
  }

  // What a finger does in the model begins with what is typed. It takes no focus away, so the user may type on.
  useBusEvent('touchStart', () => count(shown, false), isTyping);

  return (
    <div className={styles.field} data-wrong={value === null}>
      <label htmlFor={id}>{label}</label>
      <input
        ref={input}
        id={id}
        inputMode="decimal"
        enterKeyHint="done"
        autoComplete="off"
        value={shown}
        onFocus={selectAll}
        onChange={({ target }) => setTyped({ text: target.value, isTyping: true })}
        onBlur={({ target }) => count(target.value)}
        onKeyDown={event => (isEscape(event) ? setTyped(undefined) : leaveOnEnter(event))}
      />
      <span>{unit}</span>
      {signed && (
        // The decimal keyboard of some phones has no minus.
        <button
          type="button"
          aria-label={`${label} 反号`}
          aria-pressed={value !== null && value < 0}
          // Otherwise the keyboard would close, and the panel would move away under the next press.
          onMouseDown={event => event.preventDefault()}
          onClick={changeSign}
        >
          ±
        </button>
      )}
    </div>
  );
}
