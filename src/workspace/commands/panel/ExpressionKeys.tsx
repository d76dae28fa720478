import { type RefObject, useReducer } from 'react';
import { useLive } from '../../../common/LiveState.ts';
import { useBusEvent } from '../../../common/useBusEvent.ts';
import { promptsOf } from '../variables/expression.ts';
import { offeredVariables } from '../variables/offeredVariables.ts';
import { variableManager } from '../variables/variableManager.ts';
import styles from './ExpressionKeys.module.css';
import { shown } from './valueEntry.ts';

type Props = {
  field: RefObject<HTMLInputElement | null>;
  /** The value may be negative. */
  signed: boolean;
  onType: (text: string) => void;
};

const signs = { '+': '+', '-': '−', '*': '×', '/': '÷', '(': '(', ')': ')' };

/** Stand above the keyboard, which has only numbers: what else an expression is made of. */
export function ExpressionKeys({ field, signed, onType }: Props) {
  useLive(variableManager);
  // An answer may bring sizes.
  const [, look] = useReducer((count: number) => count + 1, 0);
  useBusEvent('modelChanged', look);

  /** A text that begins a new value replaces the selected one. The cursor then stands at `index` in the new text. */
  function put(text: string, index: number, begins = true) {
    const input = field.current;
    if (!input) return;
    const [start, end] = [input.selectionStart ?? 0, input.selectionEnd ?? 0];
    const from = begins ? start : end;
    input.setRangeText(text, from, end);
    input.setSelectionRange(from + index, from + index);
    onType(input.value);
  }

  return (
    <div
      className={styles.keys}
      role="toolbar"
      // Otherwise the field would lose the focus, and the keyboard would close.
      onMouseDown={event => event.preventDefault()}
    >
      <div className={styles.prompts}>
        {promptsOf(offeredVariables()).map(({ text, index, variable }) => (
          <button key={text} type="button" onClick={() => put(text, index)}>
            {variable ? `${text.replace(/^'|'$/g, '')} = ${shown(variable.systemValue)}` : text}
          </button>
        ))}
      </div>
      <div className={styles.signs}>
        {Object.entries(signs).map(([sign, look]) => (
          <button
            key={sign}
            type="button"
            onClick={() => put(sign, 1, sign === '(' || (signed && sign === '-'))}
          >
            {look}
          </button>
        ))}
      </div>
    </div>
  );
}
