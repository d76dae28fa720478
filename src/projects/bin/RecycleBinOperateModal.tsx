import type { Ref } from 'react';
import { accepted } from '../../common/httpClient.ts';
import { PopupModal } from '../../common/widgets/PopupModal.tsx';
import { DialogButtons, DialogFrame, DialogQuestion } from '../dialogs/DialogFrame.tsx';
import { type DialogHandle, useDialog } from '../dialogs/useDialog.ts';
import { displayName } from '../records/namedItem.ts';
import { type BinItem, operate, RecycleBinOperateType } from './RecycleBin.ts';

export type Operation = { item: BinItem; type: RecycleBinOperateType };

type Props = { ref: Ref<DialogHandle<Operation>>; done: (operation: Operation) => void };

/** Asks before an item is deleted for good or restored. */
export function RecycleBinOperateModal({ ref, done }: Props) {
  const { modal, subject: operation, close } = useDialog(ref);

  async function run() {
    if (!operation) return;
    await accepted(operate(operation.item, operation.type));
    done(operation);
  }

  const isDelete = operation?.type === RecycleBinOperateType.Delete;
  const action = isDelete ? '删除' : '恢复';
  return (
    <PopupModal ref={modal}>
      <DialogFrame title={action} close={close}>
        <DialogQuestion note={isDelete ? '(删除后无法恢复，请谨慎删除!)' : undefined} color="var(--danger)">
          确定{action} {operation && displayName(operation.item, 'my')} ?
        </DialogQuestion>
        <DialogButtons close={close} action={action} run={run} />
      </DialogFrame>
    </PopupModal>
  );
}
