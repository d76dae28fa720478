import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { accepted } from '../../common/httpClient.ts';
import { DialogButtons, DialogFrame, DialogQuestion } from '../../common/widgets/DialogFrame.tsx';
import { PopupModal, type PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import { displayName } from '../records/namedItem.ts';
import { type BinItem, operate, RecycleBinOperateType } from './RecycleBin.ts';

export type OperateModalHandle = { readonly modal: PopupModalHandle | null; setItem(item: BinItem): void };

type Props = {
  ref?: Ref<OperateModalHandle>;
  type: RecycleBinOperateType;
  removeItemFromList: (item: BinItem, since: number) => void;
};

/** Asks before an item is deleted for good or restored. */
export function RecycleBinOperateModal({ ref, type, removeItemFromList }: Props) {
  const modal = useRef<PopupModalHandle>(null);
  const [item, setItem] = useState<BinItem>();
  const close = () => modal.current?.isShowModal(false);
  useImperativeHandle(ref, () => ({
    get modal() {
      return modal.current;
    },
    setItem,
  }));

  async function excute() {
    if (!item) return;
    const since = performance.now();
    await accepted(operate(item, type));
    removeItemFromList(item, since);
  }

  const isDelete = type === RecycleBinOperateType.Delete;
  const action = isDelete ? '删除' : '恢复';
  return (
    <PopupModal ref={modal}>
      <DialogFrame title={action} close={close}>
        <DialogQuestion note={isDelete ? '(删除后无法恢复，请谨慎删除!)' : undefined} color="var(--danger)">
          确定{action} {item && displayName(item, 'my')} ?
        </DialogQuestion>
        <DialogButtons close={close} action={action} run={excute} />
      </DialogFrame>
    </PopupModal>
  );
}
