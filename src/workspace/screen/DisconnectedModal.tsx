import { useLive } from '../../common/LiveState.ts';
import { DialogFooter, DialogFrame, DialogQuestion } from '../../common/widgets/DialogFrame.tsx';
import { ModalCard } from '../../common/widgets/PopupModal.tsx';
import { coeditorManager } from '../session/coeditors/coeditorManager.ts';
import { currentComments } from '../session/comments/projectComments.ts';
import { kernel } from '../session/hub/kernel.ts';
import { opening } from '../session/opening.ts';
import { useRefresh } from './useRefresh.ts';

type Props = { reload: () => void; goBack: () => void };

/**
 * Neither a tap beside it nor a back press closes it, because nothing works without the connection. If that was only
 * silent for long, the next sign of life does. Whoever waits for nothing can look on meanwhile.
 */
export function DisconnectedModal(ways: Props) {
  const title = useDisconnection();
  return title && <Disconnected title={title} {...ways} />;
}

/** What the dialog tells the user, while it is open. */
export function useDisconnection(): string {
  const { lost, silent } = useLive(opening);
  const isWaiting = useIsWaiting();
  return lost || (silent && isWaiting ? '没有收到服务的数据，仍在等待' : '');
}

/** For the document, for an answer, or for what others do in it. */
function useIsWaiting(): boolean {
  const { phase, documentId } = useLive(opening);
  const { slowest } = useLive(kernel);
  const comments = currentComments();
  useLive(comments);
  useLive(coeditorManager);
  return (
    phase === 'loading' ||
    slowest !== undefined ||
    comments.isChanging ||
    coeditorManager.hasCompany(documentId)
  );
}

function Disconnected({ title, reload, goBack }: Props & { title: string }) {
  const [refresh, busy] = useRefresh(reload);
  return (
    <ModalCard unasked width="min(340px, 90%)">
      <DialogFrame title={title}>
        {kernel.doubts && <DialogQuestion>{kernel.doubts}</DialogQuestion>}
        <DialogFooter
          refuse={{ name: '退出当前页面', press: goBack, isFree: true }}
          action="刷新页面"
          run={refresh}
          busy={busy}
        />
      </DialogFrame>
    </ModalCard>
  );
}
