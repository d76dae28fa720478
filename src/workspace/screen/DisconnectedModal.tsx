import { DialogFooter, DialogFrame } from '../../common/widgets/DialogFrame.tsx';
import { ModalCard } from '../../common/widgets/PopupModal.tsx';

type Props = { reason: string; reload: () => void; goBack: () => void };

/** Neither a tap beside it nor a back press closes it, because nothing works without the connection. */
export function DisconnectedModal({ reason, reload, goBack }: Props) {
  if (!reason) return null;
  return (
    <ModalCard width="min(340px, 90%)">
      <DialogFrame title={reason}>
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
