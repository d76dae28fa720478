import { useLive } from '../../common/LiveState.ts';
import { DialogFooter, DialogFrame, DialogQuestion } from '../../common/widgets/DialogFrame.tsx';
import { ModalCard } from '../../common/widgets/PopupModal.tsx';
import { currentComments } from '../session/comments/projectComments.ts';
import { kernel } from '../session/hub/kernel.ts';
import { opening } from '../session/opening.ts';
import { useRefresh } from './useRefresh.ts';

type Props = { reload: () => void; goBack: () => void };

/**
 * Neither a tap beside it nor a back press closes it, because nothing works without the connection. If that was only
 * silent for long, the next sign of life does. Whoever waits for no answer can look on meanwhile.
 */
export function DisconnectedModal(ways: Props) {
  const { lost, silent, phase } = useLive(opening);
  const { slowest } = useLive(kernel);
  const comments = currentComments();
  useLive(comments);
  const isAwaited = phase === 'loading' || slowest !== undefined || comments.isChanging;
  if (!lost && !(silent && isAwaited)) return null;
  return <Disconnected title={lost || '没有收到服务的数据，仍在等待'} {...ways} />;
}

function Disconnected({ title, reload, goBack }: Props & { title: string }) {
  const [refresh, busy] = useRefresh(reload);
  return (
    <ModalCard width="min(340px, 90%)">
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
