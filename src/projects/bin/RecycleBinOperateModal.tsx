import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { PopupModal, type PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import { Toast, type ToastHandle } from '../../common/widgets/Toast.tsx';
import { DialogButtons, DialogFrame, DialogQuestion } from '../dialogs/DialogFrame.tsx';
import { displayName } from '../records/namedItem.ts';
import { useSingleRun } from '../useSingleRun.ts';
import { type BinItem, operate, RecycleBinOperateType } from './RecycleBin.ts';

export type OperateModalHandle = { readonly modal: PopupModalHandle | null; setItem(item: BinItem): void };

type Props = {
  ref?: Ref<OperateModalHandle>;
  type: RecycleBinOperateType;
  removeItemFromList: (item: BinItem) => void;
};

/** Asks before an item is deleted for good or restored. */
export function RecycleBinOperateModal({ ref, type, removeItemFromList }: Props) {
  const modal = useRef<PopupModalHandle>(null);
  const toast = useRef<ToastHandle>(null);
  const [item, setItem] = useState<BinItem>();
  const opened = useRef<BinItem>(undefined);
  const hide = () => modal.current?.isShowModal(false);
  useImperativeHandle(ref, () => ({
    get modal() {
      return modal.current;
    },
    setItem(given) {
      opened.current = given;
      setItem(given);
    },
  }));

  const excute = useSingleRun(async () => {
    if (!item) return;
    const reply = await operate(item, type).catch(() => undefined);
    if (reply?.code !== 200) return toast.current?.show('操作失败，请稍后再试！');
    removeItemFromList(item);
    if (opened.current === item) hide();
  });

  const isDelete = type === RecycleBinOperateType.Delete;
  const action = isDelete ? '删除' : '恢复';
  return (
    <>
      <PopupModal ref={modal}>
        <DialogFrame title={action} close={hide}>
          <DialogQuestion note={isDelete ? '(删除后无法恢复，请谨慎删除!)' : undefined} color="var(--danger)">
            确定{action} {item && displayName(item, 'my')} ?
          </DialogQuestion>
          <DialogButtons cancel={hide} action={action} run={excute} />
        </DialogFrame>
      </PopupModal>
      <Toast ref={toast} />
    </>
  );
}
