import { useLive } from '../../common/LiveState.ts';
import { DialogFooter, DialogFrame, DialogQuestion } from '../../common/widgets/DialogFrame.tsx';
import { ModalCard } from '../../common/widgets/PopupModal.tsx';
import { kernel } from '../session/hub/kernel.ts';
import { opening } from '../session/opening.ts';

type Props = { reload: () => void; goBack: () => void };

/**
 * Neither a tap beside it nor a back press closes it, because nothing works without the connection. If that was only
 * silent for long, the next sign of life does.
 */
export function DisconnectedModal({ reload, goBack }: Props) {
  const { lost, silent } = useLive(opening);
  if (!lost && !silent) return null;
  return (
    <ModalCard width="min(340px, 90%)">
      <DialogFrame title={lost || '没有收到服务的数据，仍在等待'}>
        {kernel.doubts && <DialogQuestion>{kernel.doubts}</DialogQuestion>}
        <DialogFooter
          refuse={{ name: '退出当前页面', press: goBack }}
          action="刷新页面"
          run={reload}
          busy={false}
        />
      </DialogFrame>
    </ModalCard>
  );
}
