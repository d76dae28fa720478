import { type Ref, useRef, useState } from 'react';
import { eventBus } from '../../common/eventBus.ts';
import { InputField } from '../../common/widgets/InputField.tsx';
import { PopupModal } from '../../common/widgets/PopupModal.tsx';
import { Toast, type ToastHandle } from '../../common/widgets/Toast.tsx';
import { displayName, renameItem } from '../records/namedItem.ts';
import { projectManager } from '../records/projectManager.ts';
import { useSingleRun } from '../useSingleRun.ts';
import { aboveDialog, DialogButtons, DialogFrame, DialogRow, dialogInput } from './DialogFrame.tsx';
import { type ItemModalHandle, useItemModal } from './useItemModal.ts';

export function RenameModal({ ref }: { ref?: Ref<ItemModalHandle> }) {
  const toast = useRef<ToastHandle>(null);
  const [reName, setReName] = useState('');
  const { modal, selection, hide, hideAfter } = useItemModal(ref, ({ item, page }) =>
    setReName(displayName(item, page)),
  );

  const changeName = useSingleRun(async () => {
    if (!selection) return;
    if (reName === '') return toast.current?.show('名称不能为空');
    const { item, page } = selection;
    const { code } = await renameItem(item, page, reName);
    if (code !== 200) return toast.current?.show('操作失败，请稍后再试！');
    if (page === 'my' && item.projectName) projectManager.renameProject(item.id, reName);
    eventBus.emit(page === 'my' && !item.projectName ? 'refreshFolder' : 'updateList');
    hideAfter(selection);
  });

  const item = selection?.item;
  const kind = item?.projectName ? '项目' : item?.folderName ? '文件夹' : '文档';
  return (
    <>
      <PopupModal ref={modal}>
        <DialogFrame title="重命名" close={hide}>
          <DialogRow name={`${kind}名称`}>
            <InputField name="" defaultValue={reName} getInput={setReName} wrapStyle={dialogInput} />
          </DialogRow>
          <DialogButtons cancel={hide} action="修改" run={changeName} />
        </DialogFrame>
      </PopupModal>
      <Toast ref={toast} style={aboveDialog} />
    </>
  );
}
