import { type CSSProperties, type MouseEvent, type PointerEvent, useRef, useState } from 'react';
import { useLive } from '../../../common/LiveState.ts';
import { useBackPress } from '../../../common/screen.ts';
import { isEscape } from '../../../common/widgets/isEscape.ts';
import { leavesAsItCame } from '../../../common/widgets/leavesAsItCame.ts';
import { selectAll } from '../../../common/widgets/selectAll.ts';
import { timeOf } from '../../scene/gestures/canvasGestures.ts';
import { canMean } from '../../scene/picking/canMean.ts';
import { isExpression } from '../variables/expression.ts';
import { variableManager } from '../variables/variableManager.ts';
import { ExpressionKeys } from './ExpressionKeys.tsx';
import { inHalfWidth } from './readNumber.ts';
import styles from './ValueEntryView.module.css';
import { passOn } from './ValueLabel.ts';
import { type AskedValue, read, shown, textOf, valueEntry } from './valueEntry.ts';

/** The one place where a value in the 3D view is typed. */
export function ValueEntryView() {
  const { asked, count } = useLive(valueEntry);
  useBackPress(asked !== null, () => valueEntry.close());
  return asked && <Entry key={count} asked={asked} />;
}

function Entry({ asked }: { asked: AskedValue }) {
  const { title, unit = 'mm', label, shape, signed = false } = asked;
  const [typed, setTyped] = useState(() => textOf(asked));
  const text = inHalfWidth(typed);
  useLive(variableManager);
  const input = useRef<HTMLInputElement>(null);
  const [place] = useState(() => placeBeside(label, shape));
  const given = isExpression(text) && read(asked, text);
  const beside = useRef<HTMLButtonElement>(null);
  /** Where the last finger has come down on the entry or beside it. */
  const press = useRef<{ x: number; y: number }>(undefined);
  const [shownSince] = useState(() => performance.now());
  const leave = () => valueEntry.leave(asked, text);

  /** A quick finger that was on its way to the model when the entry opened goes on there. */
  function giveBack(event: PointerEvent<HTMLElement>): void {
    const { currentTarget, clientX: x, clientY: y, nativeEvent } = event;
    const hasTyped = text !== textOf(asked);
    if (hasTyped || canMean(shownSince, timeOf(nativeEvent))) return;
    if (!(behind(currentTarget.parentElement, x, y) instanceof HTMLCanvasElement)) return;
    event.stopPropagation();
    valueEntry.close();
    passOn(nativeEvent, { x, y });
  }

  /**
   * A tap beside the entry ends it, and is meant for the button that the user sees there. So is a tap that had begun
   * before the entry opened by itself.
   */
  function goOn(event: MouseEvent<HTMLElement>): void {
    const { target, currentTarget, clientX, clientY, detail } = event;
    const isBeside = target === beside.current || target === currentTarget;
    if (detail === 0 || (press.current && !isBeside)) return;
    event.preventDefault();
    event.stopPropagation();
    const meant = behind(currentTarget, clientX, clientY)?.closest<HTMLElement>('button, input');
    // The tap on a number in the model opens the entry before its click comes.
    if (!press.current && !meant) return;
    leave();
    // A button that is given the focus after typing is framed, as for users of a keyboard.
    if (meant instanceof HTMLInputElement) meant.focus();
    meant?.click();
  }

  return (
    <div
      ref={leavesAsItCame}
      className={styles.screen}
      onPointerDownCapture={({ clientX: x, clientY: y }) => {
        press.current = { x, y };
      }}
      onClickCapture={goOn}
    >
      <div className={styles.view} onPointerDownCapture={giveBack}>
        <button
          ref={beside}
          type="button"
          tabIndex={-1}
          aria-label="结束输入"
          className={styles.beside}
          // A finger that drags there makes no click.
          onPointerUp={({ clientX, clientY }) => {
            const { x, y } = press.current ?? { x: clientX, y: clientY };
            if (Math.hypot(clientX - x, clientY - y) > farthestTap) leave();
          }}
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
          onKeyDown={event => isEscape(event) && valueEntry.close()}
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
              value={typed}
              onFocus={selectAll}
              onChange={({ target }) => setTyped(target.value)}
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
      {unit && <ExpressionKeys field={input} signed={signed} onType={setTyped} />}
    </div>
  );
}

const behind = (entry: HTMLElement | null, x: number, y: number) =>
  document.elementsFromPoint(x, y).find(other => !entry?.contains(other));

/** In pixels: no browser makes a click of a finger that has gone further. */
const farthestTap = 20;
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
