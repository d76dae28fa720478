import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { attempt } from '../../../common/attempt.ts';
import { useLive } from '../../../common/LiveState.ts';
import { picture } from '../../../common/picture.ts';
import { useBusEvent } from '../../../common/useBusEvent.ts';
import { CheckField } from '../../../common/widgets/ChoiceField.tsx';
import { rest } from '../../../common/widgets/restsAfterChange.ts';
import { onlyPiece, selectedPieces } from '../view/selectedPieces.ts';
import styles from './CommentInput.module.css';
import { currentDraft } from './commentDraft.ts';

/** Where the user writes a comment, or the answer to one. `onSent` is called when a new comment stands in the list. */
export function CommentInput({ onSent }: { onSent: () => void }) {
  const draft = currentDraft();
  const { replyTo, edited } = useLive(draft);
  const { text, place, subject } = draft;
  const field = useRef<HTMLTextAreaElement>(null);
  function send() {
    attempt(() => draft.send());
    field.current?.blur();
    if (!replyTo && !edited) onSent();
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
  const [selected, setSelected] = useState(selectedPieces);
  useBusEvent('selectElementsChanged', () => setSelected(selectedPieces()));
  const piece = subject?.piece ?? onlyPiece(selected);
  const isSelected = selected.some(other => String(other) === String(piece));
  return (
    <div className={styles.bar}>
      {piece && !place && (
        <CheckField
          rightText={isSelected ? '关于选中的对象' : '关于先前选中的对象'}
          isChecked={subject !== undefined}
          click={() => draft.pointAt(subject ? undefined : piece)}
          wrap={{ width: '100%' }}
        />
      )}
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
        disabled={!text}
        onMouseDown={event => event.preventDefault()}
        onClick={send}
      >
        <img src={picture('send.png')} width={30} height={30} alt="" />
      </button>
    </div>
  );
}
