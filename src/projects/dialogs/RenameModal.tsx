import { type Ref, useState } from 'react';
import { eventBus } from '../../common/eventBus.ts';
import { accepted, Refusal } from '../../common/httpClient.ts';
import { DialogButtons, DialogFrame } from '../../common/widgets/DialogFrame.tsx';
import { PopupModal } from '../../common/widgets/PopupModal.tsx';
import { syncHub } from '../../workspace/session/coeditors/syncHub.ts';
import { displayName, renameItem } from '../records/namedItem.ts';
import { projectManager } from '../records/projectManager.ts';
import { NameField } from './NameField.tsx';
import { type ItemModalHandle, useItemModal } from './useItemModal.ts';

export function RenameModal({ ref }: { ref?: Ref<ItemModalHandle> }) {
  const [reName, setReName] = useState('');
  const { modal, selection, close } = useItemModal(ref, ({ item, page }) =>
    setReName(displayName(item, page)),
  );

  async function changeName() {
    if (!selection) return;
    if (reName === '') throw new Refusal('名称不能为空');
    const { item, page } = selection;
    await accepted(renameItem(item, page, reName));
    const own = item.projectName ? 'projectName' : 'folderName';
    eventBus.emit('renamed', item, page === 'doc' ? 'aliasName' : own, reName);
    if (page === 'doc') syncHub.syncRenameDocument(String(item.id), reName, item.projectId);
    if (page === 'my' && item.projectName) projectManager.renameProject(item.id, reName);
    eventBus.emit(page === 'my' && !item.projectName ? 'refreshFolder' : 'updateList');
  }

  const item = selection?.item;
  const kind = item?.projectName ? '项目' : item?.folderName ? '文件夹' : '文档';
  return (
    <PopupModal ref={modal}>
      <DialogFrame title="重命名" close={close}>
        <NameField title={`${kind}名称`} value={reName} change={setReName} />
        <DialogButtons close={close} action="修改" run={changeName} />
      </DialogFrame>
    </PopupModal>
  );
}
