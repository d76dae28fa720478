import { useEffect, useState } from 'react';
import { useBeforeRemove, useIsOnTop } from '../../common/screen.ts';
import { useLatest } from '../../common/useLatest.ts';
import { watch } from '../../common/watch.ts';
import { LoadingCover } from '../../common/widgets/LoadingCover.tsx';
import { beforeClosing } from '../../platform/webView.ts';
import { finishWork } from '../commands/finishWork.ts';
import { runningCommand } from '../commands/runningCommand.ts';
import { closeWorkspace } from '../session/joining/closeWorkspace.ts';
import { opening } from '../session/opening.ts';
import { postAndGo, thumbnailService } from '../session/thumbnails/thumbnailService.ts';
import { unanswered } from '../session/unanswered.ts';
import { useDisconnection } from './DisconnectedModal.tsx';
import styles from './FinishingWork.module.css';
import loading from './LoadingModel.module.css';
import { LongWait } from './LongWait.tsx';
import { leave } from './leave.ts';

/** In milliseconds. The second tap of a hasty finger doesn't mean to lose anything. */
const hasty = 1000;

/** Keeps the user in the document until all that he has done is in it. Whoever goes back once more leaves at once. */
export function FinishingWork() {
  const [since, setSince] = useState(0);
  const isOnTop = useIsOnTop();
  const isTold = useDisconnection() !== '';
  const keep = useLatest(async (event: { preventDefault(): void }) => {
    // Nobody is kept waiting for a connection once he has read that it is dead, or seems so.
    if (isTold || (since > 0 && Date.now() - since > hasty)) return;
    const finished = finishWork();
    if (unanswered.isEmpty) return;
    event.preventDefault();
    if (since > 0) return;
    setSince(Date.now());
    // Whoever reads meanwhile that the connection is lost may want to load the document anew, and then stays in it.
    const isWanted = watch(
      () => opening.state.phase,
      () => opening.state.lost,
    );
    await finished;
    if (isOnTop() && isWanted()) leave();
    else setSince(0);
  });
  useBeforeRemove(event => keep.current(event));
  useEffect(() => beforeClosing(event => keep.current(event)), [keep]);
  useEffect(() => {
    addEventListener('pagehide', hurry);
    addEventListener('pageshow', openAnew);
    return () => {
      removeEventListener('pagehide', hurry);
      removeEventListener('pageshow', openAnew);
    };
  }, []);
  if (since === 0) return null;
  return (
    <div className={styles.cover}>
      <LoadingCover text="正在保存，此时离开会丢失未保存的内容">
        <LongWait awaited="leaving">
          <div className={loading.ways}>
            <button type="button" onClick={leave}>
              退出当前页面
            </button>
          </div>
        </LongWait>
      </LoadingCover>
    </div>
  );
}

/** The page closes, and nobody can keep it: whatever still waits is sent at once. */
function hurry(): void {
  runningCommand.conclude();
  thumbnailService.renew(postAndGo);
  closeWorkspace();
}

/** The browser may have kept the page as `hurry` has left it, without a document. */
function openAnew({ persisted }: PageTransitionEvent): void {
  if (persisted) location.reload();
}
