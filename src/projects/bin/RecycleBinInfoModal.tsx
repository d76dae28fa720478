import { type Ref, useState } from 'react';
import { newestOnly } from '../../common/newestOnly.ts';
import { getFormatTime } from '../../common/time.ts';
import { PopupModal } from '../../common/widgets/PopupModal.tsx';
import { DialogFrame, Fact } from '../dialogs/DialogFrame.tsx';
import { type DialogHandle, useDialog } from '../dialogs/useDialog.ts';
import { isFolder } from '../records/items.ts';
import { displayName } from '../records/namedItem.ts';
import { type BinItem, countDocuments, type DocumentCounts } from './RecycleBin.ts';

const kinds = {
  PartDocument: '零件',
  AssemblyDocument: '装配',
  DrawingDocument: '工程图',
  PdfDocument: 'PDF',
  FolderDocument: '文件夹',
} satisfies Record<keyof DocumentCounts, string>;

export function RecycleBinInfoModal({ ref }: { ref: Ref<DialogHandle<BinItem>> }) {
  const [itemInfo, setItemInfo] = useState<DocumentCounts>({});
  const [begin] = useState(newestOnly);
  const { modal, subject: item, close } = useDialog(ref, loadItemInfo);

  async function loadItemInfo(opened: BinItem) {
    const isNewest = begin();
    setItemInfo({});
    try {
      const counts = await countDocuments(opened);
      if (isNewest()) setItemInfo(counts ?? {});
    } catch (error) {
      console.warn('document counts', error);
    }
  }

  return (
    <PopupModal ref={modal}>
      {item && (
        <DialogFrame title={displayName(item, 'my')} close={close}>
          <dl style={{ margin: 0 }}>
            <Fact name="所有者">{item.ownerName}</Fact>
            <Fact name="最近编辑时间">{item.lastEditTime ? getFormatTime(item.lastEditTime) : ''}</Fact>
            {!isFolder(item) &&
              Object.entries(kinds).map(([kind, name]) => (
                <Fact key={kind} name={name}>
                  {itemInfo[kind as keyof DocumentCounts]}
                </Fact>
              ))}
          </dl>
        </DialogFrame>
      )}
    </PopupModal>
  );
}
