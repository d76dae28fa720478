import type { Ref } from 'react';
import { eventBus } from '../../common/eventBus.ts';
import { accepted } from '../../common/httpClient.ts';
import { DialogButtons, DialogFrame, DialogQuestion } from '../../common/widgets/DialogFrame.tsx';
import { PopupModal } from '../../common/widgets/PopupModal.tsx';
import { syncHub } from '../../workspace/session/coeditors/syncHub.ts';
import { displayName, removeItem } from '../records/namedItem.ts';
import { projectManager } from '../records/projectManager.ts';
import { type ItemModalHandle, useItemModal } from './useItemModal.ts';

export function DeleteModal({ ref }: { ref?: Ref<ItemModalHandle> }) {
  const { modal, selection, close } = useItemModal(ref);

  async function remove() {
    if (!selection) return;
    const { item, page } = selection;
    const since = performance.now();
    await accepted(removeItem(item, page));
    if (page === 'doc') syncHub.syncDeleteDocument([String(item.id)], item.projectId);
    if (page === 'my' && item.projectName) projectManager.removeProject(item);
    if (page === 'my' && !item.projectName) eventBus.emit('refreshFolder', item);
    else eventBus.emit('updateList', item, since);
  }

  const name = selection ? displayName(selection.item, selection.page) : '';
  return (
    <PopupModal ref={modal}>
      <DialogFrame title="删除" close={close}>
        <DialogQuestion note="(你可以通过回收站恢复)" color="var(--success)">
          确定将 {name} 放入回收站 ？
        </DialogQuestion>
        <DialogButtons close={close} action="删除" run={remove} />
      </DialogFrame>
    </PopupModal>
  );
}
