import { type Ref, useRef } from 'react';
import { eventBus } from '../../common/eventBus.ts';
import { PopupModal } from '../../common/widgets/PopupModal.tsx';
import { Toast, type ToastHandle } from '../../common/widgets/Toast.tsx';
import { displayName, removeItem } from '../records/namedItem.ts';
import { projectManager } from '../records/projectManager.ts';
import { useSingleRun } from '../useSingleRun.ts';
import { DialogButtons, DialogFrame, DialogQuestion } from './DialogFrame.tsx';
import { type ItemModalHandle, useItemModal } from './useItemModal.ts';

export function DeleteModal({ ref }: { ref?: Ref<ItemModalHandle> }) {
  const toast = useRef<ToastHandle>(null);
  const { modal, selection, hide, hideAfter } = useItemModal(ref);

  const remove = useSingleRun(async () => {
    if (!selection) return;
    const { item, page } = selection;
    const { code } = await removeItem(item, page);
    if (code !== 200) return toast.current?.show('操作失败，请稍后再试！');
    if (page === 'my' && item.projectName) projectManager.removeProject(item);
    eventBus.emit(page === 'my' && !item.projectName ? 'refreshFolder' : 'updateList');
    hideAfter(selection);
  });

  const name = selection ? displayName(selection.item, selection.page) : '';
  return (
    <>
      <PopupModal ref={modal}>
        <DialogFrame title="删除" close={hide}>
          <DialogQuestion note="(你可以通过回收站恢复)" color="var(--success)">
            确定将 {name} 放入回收站 ？
          </DialogQuestion>
          <DialogButtons cancel={hide} action="删除" run={remove} />
        </DialogFrame>
      </PopupModal>
      <Toast ref={toast} />
    </>
  );
}
