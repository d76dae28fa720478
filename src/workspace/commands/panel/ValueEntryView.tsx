import { type CSSProperties, useRef, useState } from 'react';
import { useLive } from '../../../common/LiveState.ts';
import { useBackPress } from '../../../common/screen.ts';
import { leavesAsItCame } from '../../../common/widgets/leavesAsItCame.ts';
import { isExpression } from '../variables/expression.ts';
import { variableManager } from '../variables/variableManager.ts';
import { ExpressionKeys } from './ExpressionKeys.tsx';
import styles from './ValueEntryView.module.css';
import { type AskedValue, read, shown, textOf, valueEntry } from './valueEntry.ts';

/** The one place where a value in the 3D view is typed. */
export function ValueEntryView() {
  const { asked } = useLive(valueEntry);
  useBackPress(asked !== null, () => valueEntry.close());
  return asked && <Entry key={asked.title + asked.value} asked={asked} />;
}

function Entry({ asked }: { asked: AskedValue }) {
  const { title, unit = 'mm', label, shape, signed = false } = asked;
  const [text, setText] = useState(() => textOf(asked));
  useLive(variableManager);
  const input = useRef<HTMLInputElement>(null);
  const [place] = useState(() => placeBeside(label, shape));
  const given = isExpression(text) && read(asked, text);

  return (
    <div ref={leavesAsItCame} className={styles.screen}>
      <div className={styles.view}>
        <button
          type="button"
          tabIndex={-1}
          aria-label="取消"
          className={styles.beside}
          onPointerDown={() => valueEntry.close()}
          // The tap that has opened the entry is followed by mouse events, which would take the focus away.
          onMouseDown={event => event.preventDefault()}
        />
        <form
          className={styles.entry}
          style={place}
          aria-label={title}
          onSubmit={event => {
            event.preventDefault();
            valueEntry.answer(asked, text);
          }}
        >
          <div className={styles.line}>
            <input
              ref={input}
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
          {given !== false && (
            <output className={styles.given} data-wrong={typeof given === 'string'}>
              {typeof given === 'string' ? given : `= ${shown(given)}`}
            </output>
          )}
        </form>
      </div>
      {unit && <ExpressionKeys field={input} signed={signed} onType={setText} />}
    </div>
  );
}

const width = 232;
/** In pixels, with the line that shows the result of an expression. */
const height = 72;
const gap = 12;

/** Under the label, or above the shape: the keyboard takes the room below. */
function placeBeside(label: AskedValue['label'], shape?: AskedValue['shape']): CSSProperties {
  const box = label.getBoundingClientRect();
  const above = shape ? Math.min(shape.top, box.top) - gap - height : -1;
  const within = (wanted: number, size: number) => `clamp(8px, ${wanted}px, 100% - ${size + 8}px)`;
  return {
    width,
    left: within(box.left + box.width / 2 - width / 2, width),
    // The keyboard comes after it, and may take the room that it stands in.
    top: within(above > 0 ? above : box.bottom + gap, height),
  };
}
