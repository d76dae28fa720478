import { type CSSProperties, type FormEvent, useEffect, useRef, useState } from 'react';
import { useLive } from '../../../common/LiveState.ts';
import { say } from '../../../common/notice.ts';
import { useBackPress } from '../../../common/screen.ts';
import { VariableType } from '../variables/Variable.ts';
import { variableManager } from '../variables/variableManager.ts';
import { refusalOf } from './bounds.ts';
import { readNumber } from './readNumber.ts';
import styles from './ValueEntryView.module.css';
import { type AskedValue, valueEntry } from './valueEntry.ts';

/** The one place where a value in the 3D view is typed. */
export function ValueEntryView() {
  const { asked } = useLive(valueEntry);
  useBackPress(asked !== null, () => valueEntry.close());
  return asked && <Entry key={asked.title + asked.value} asked={asked} />;
}

function Entry({ asked }: { asked: AskedValue }) {
  const { title, value, unit = 'mm', label, signed = false, variables = true, accept } = asked;
  const [text, setText] = useState(String(shown(value)));
  const place = usePlaceBeside(label);
  const known = useLive(variableManager).variableList;
  const variableList = variables ? known : [];
  const wanted = unit === '°' ? VariableType.Angle : VariableType.Length;
  const fitting = variableList.filter(({ variableType }) => !variableType || variableType === wanted);

  function answer(value: number, variableName = '') {
    const { min = -Infinity, max = Infinity } = asked;
    const refusal = refusalOf(value, { ...asked, min: shown(min), max: shown(max) });
    if (value <= 0 && !signed) say('请输入大于0的数值');
    else if (refusal) say(refusal);
    else {
      valueEntry.close();
      accept(value, variableName);
    }
  }

  function submit(event: FormEvent) {
    event.preventDefault();
    const typed = text.trim();
    const variable = variableList.find(({ variableName }) => variableName === typed);
    const number = typed ? readNumber(typed) : null;
    if (variable) answer(Number(variable.variableValue), variable.variableName);
    else if (number === null) say('仅允许输入正数、负数、小数（最多至三位小数）');
    else answer(number);
  }

  return (
    <>
      <button
        type="button"
        tabIndex={-1}
        aria-label="取消"
        className={styles.beside}
        onPointerDown={() => valueEntry.close()}
        // The tap that has opened the entry is followed by mouse events, which would take the focus away.
        onMouseDown={event => event.preventDefault()}
      />
      <form className={styles.entry} style={place} onSubmit={submit} aria-label={title}>
        <div className={styles.line}>
          <input
            aria-label={title}
            // biome-ignore lint/a11y/noAutofocus: the user has just tapped the value that he wants to type
            autoFocus
            inputMode="decimal"
            enterKeyHint="done"
            autoComplete="off"
            value={text}
            onFocus={({ target }) => target.select()}
            onChange={({ target }) => setText(target.value)}
          />
          <span>{unit}</span>
          <button type="submit">确认</button>
        </div>
        {fitting.length > 0 && (
          <div className={styles.variables}>
            {fitting.map(({ variableName, variableValue }) => (
              <button
                key={variableName}
                type="button"
                onClick={() => answer(Number(variableValue), variableName)}
              >
                {variableName} = {Number(variableValue)}
              </button>
            ))}
          </div>
        )}
      </form>
    </>
  );
}

/** As the user reads it and can type it. */
const shown = (value: number) => Number(value.toFixed(3));

const width = 232;
const height = 96;

/** Under the label where there is room; never behind the keyboard. */
function usePlaceBeside(label: AskedValue['label']): CSSProperties {
  const box = useRef(label.getBoundingClientRect()).current;
  const [free, setFree] = useState(visualViewport?.height ?? innerHeight);
  useEffect(() => {
    const viewport = visualViewport;
    const follow = () => setFree(viewport?.height ?? innerHeight);
    viewport?.addEventListener('resize', follow);
    return () => viewport?.removeEventListener('resize', follow);
  }, []);
  const clamp = (wanted: number, room: number) => Math.max(8, Math.min(wanted, room - 8));
  return {
    width,
    left: clamp(box.left + box.width / 2 - width / 2, innerWidth - width),
    top: clamp(box.bottom + 12, free - height),
  };
}
