import { useEffect, useRef, useState } from 'react';
import { attempt } from '../../../common/attempt.ts';
import { identityManager } from '../../../common/identityManager.ts';
import { useLive } from '../../../common/LiveState.ts';
import { say } from '../../../common/notice.ts';
import { picture } from '../../../common/picture.ts';
import { useBackPress } from '../../../common/screen.ts';
import { newestOnly, watch } from '../../../common/watch.ts';
import { ConfirmDialog } from '../../../common/widgets/ConfirmDialog.tsx';
import { LoadFailure } from '../../../common/widgets/LoadFailure.tsx';
import { leavesAsItCame } from '../../../common/widgets/leavesAsItCame.ts';
import type { PopupModalHandle } from '../../../common/widgets/PopupModal.tsx';
import { restsAfterChange } from '../../../common/widgets/restsAfterChange.ts';
import { Spinner } from '../../../common/widgets/Spinner.tsx';
import { isTablet } from '../../../common/widgets/text.ts';
import { noAnswer } from '../hub/kernel.ts';
import { findSelection, selectedPieces, selectPieces } from '../view/selectedPieces.ts';
import { CommentInput } from './CommentInput.tsx';
import { CommentItem } from './CommentItem.tsx';
import styles from './CommentPanel.module.css';
import { commentManager } from './commentManager.ts';
import { currentComments } from './projectComments.ts';

/** The user may locate another piece before the answer comes. */
const beginLocating = newestOnly();

/**
 * The project's comments, over the model on a phone and beside it on a tablet. `runningTool` names the tool whose selection
 * a late answer must not change.
 */
export function CommentPanel({ runningTool }: { runningTool: () => string }) {
  const record = currentComments();
  const { comments, failure } = useLive(record);
  const userId = String(useLive(identityManager).userId);
  const list = useRef<HTMLDivElement>(null);
  const question = useRef<PopupModalHandle>(null);
  const [deletion, setDeletion] = useState<() => Promise<void>>();
  const close = () => commentManager.close();
  useBackPress(true, close);
  // While no document is open the hub tells nothing of changes.
  useEffect(() => void record.load(), [record]);
  useEffect(() => restsAfterChange(list.current), []);
  async function locate(topoId: string) {
    const isNewest = beginLocating();
    const holds = watch(runningTool, () => String(selectedPieces()));
    const outcome = await selectPieces([topoId], false, () => isNewest() && holds());
    if (outcome === 'missing') say('找不到该对象，它可能已被删除');
    if (outcome === 'hidden') say('该对象已隐藏');
    if (outcome === 'lost') say(noAnswer);
    if (outcome !== 'selected') return;
    // The view of whoever sets up a section, say, stays.
    if (!runningTool()) findSelection();
    // On a phone the comments cover the model.
    if (!isTablet()) close();
  }
  function askToDelete(deletion: () => Promise<void>) {
    setDeletion(() => deletion);
    question.current?.isShowModal(true);
  }
  return (
    <section ref={leavesAsItCame} className={styles.panel} aria-label="注释">
      <header className={styles.header}>
        <h2>注释</h2>
        <button type="button" aria-label="关闭" onClick={close}>
          <img src={picture('close.png')} width={14} height={14} alt="" />
        </button>
      </header>
      <div ref={list} className={styles.list}>
        {comments?.map(comment => (
          <CommentItem
            key={comment.id}
            comment={comment}
            userId={userId}
            onDelete={askToDelete}
            onLocate={locate}
          />
        ))}
        {comments && <p>{comments.length === 0 ? '还没有人添加注释~' : '已显示全部注释'}</p>}
        {!comments && !failure && <Spinner size={28} />}
        {!comments && failure && <LoadFailure reason={failure} retry={() => record.load()} />}
      </div>
      <CommentInput onSent={() => list.current?.scrollTo({ top: 0, behavior: 'smooth' })} />
      <ConfirmDialog
        ref={question}
        title="确定删除此注释？"
        onAccept={() => void attempt(() => deletion?.())}
      />
    </section>
  );
}
