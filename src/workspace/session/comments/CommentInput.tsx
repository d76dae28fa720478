import { type KeyboardEvent, useEffect, useLayoutEffect, useRef, useState } from 'react';
import { attempt } from '../../../common/attempt.ts';
import { useLive } from '../../../common/LiveState.ts';
import { picture } from '../../../common/picture.ts';
import { useBusEvent } from '../../../common/useBusEvent.ts';
import { CheckField } from '../../../common/widgets/ChoiceField.tsx';
import { rest } from '../../../common/widgets/restsAfterChange.ts';
import { onlyPiece } from '../view/selectedPieces.ts';
import styles from './CommentInput.module.css';
import { currentDraft } from './commentDraft.ts';

/** Where the user writes a comment, or the answer to one. `onSent` is called when a new comment stands in the list. */
export function CommentInput({ onSent }: { onSent: () => void }) {
  const draft = currentDraft();
  const { replyTo, edited } = useLive(draft);
  const { text, place } = draft;
  const field = useRef<HTMLTextAreaElement>(null);
  function send() {
    attempt(() => draft.send());
    if (!replyTo && !edited) onSent();
  }
  /** A comment can have several lines. With an input method, Enter first ends the word. */
  function sendByKey(event: KeyboardEvent) {
    const { key, ctrlKey, metaKey, repeat, nativeEvent } = event;
    if (key !== 'Enter' || !(ctrlKey || metaKey) || nativeEvent.isComposing) return;
    event.preventDefault();
    if (text && !repeat) send();
  }
  useEffect(() => {
    if (replyTo || edited) field.current?.focus();
  }, [replyTo, edited]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the field grows with the text.
  useLayoutEffect(() => {
    if (!field.current) return;
    field.current.style.height = '0';
    field.current.style.height = `${field.current.scrollHeight}px`;
  }, [text]);
  return (
    <form className={styles.bar} onKeyDown={sendByKey}>
      {!place && <SubjectChoice />}
      <textarea
        ref={field}
        rows={1}
        placeholder={replyTo ? `回复@${replyTo.userName}` : '写注释'}
        value={text}
        onChange={event => draft.write(event.target.value)}
        onBlur={() => draft.leave()}
      />
      {/*
        Each text has a button of its own, so that the second tap of a hasty finger doesn't send the next one, too. Nor does
        a tap that was meant for an answer, when somebody has just deleted the comment that it belongs to.
      */}
      <button
        key={draft.key}
        ref={rest}
        type="button"
        aria-label="发送"
        title="Ctrl+Enter"
        disabled={!text}
        onMouseDown={event => event.preventDefault()}
        onClick={() => {
          send();
          field.current?.blur();
        }}
      >
        <img src={picture('send.png')} width={30} height={30} alt="" />
      </button>
    </form>
  );
}

/** Offers the piece that is selected, beside the one that the comment is about already. */
function SubjectChoice() {
  const draft = currentDraft();
  useLive(draft);
  const { subject } = draft;
  const [selected, setSelected] = useState(onlyPiece);
  useBusEvent('selectElementsChanged', () => setSelected(onlyPiece()));
  const isSelected = selected !== undefined && String(subject?.piece?.()) === String(selected);
  return (
    <div className={styles.subjects}>
      {subject && !isSelected && (
        <CheckField
          rightText="关于先前选中的对象"
          isChecked
          click={() => draft.pointAt()}
          wrap={{ width: 'auto' }}
        />
      )}
      {selected && (
        <CheckField
          rightText="关于选中的对象"
          isChecked={isSelected}
          click={() => draft.pointAt(isSelected ? undefined : selected)}
          wrap={{ width: 'auto' }}
        />
      )}
    </div>
  );
}
