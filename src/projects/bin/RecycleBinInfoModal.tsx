import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { getFormatTime } from '../../common/time.ts';
import { DialogFrame, Fact } from '../../common/widgets/DialogFrame.tsx';
import { PopupModal, type PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import type { ModalHandle } from '../dialogs/ItemInfoModal.tsx';
import { ProjectItem } from '../records/items.ts';
import { displayName } from '../records/namedItem.ts';
import { type BinItem, countDocuments, type DocumentCounts } from './RecycleBin.ts';

const kinds = {
  PartDocument: '零件',
  AssemblyDocument: '装配',
  DrawingDocument: '工程图',
  PdfDocument: 'PDF',
  FolderDocument: '文件夹',
} satisfies Record<keyof DocumentCounts, string>;

export function RecycleBinInfoModal({ ref, item }: { ref?: Ref<ModalHandle>; item?: BinItem }) {
  const modal = useRef<PopupModalHandle>(null);
  const [itemInfo, setItemInfo] = useState<DocumentCounts>({});
  const opened = useRef<BinItem>(undefined);
  useImperativeHandle(ref, () => ({
    get modal() {
      return modal.current;
    },
  }));

  async function loadItemInfo() {
    opened.current = item;
    setItemInfo({});
    if (!item) return;
    try {
      const counts = await countDocuments(item);
      if (opened.current === item) setItemInfo(counts ?? {});
    } catch (error) {
      console.warn('document counts', error);
    }
  }

  return (
    <PopupModal ref={modal} showModal={loadItemInfo}>
      {item && (
        <DialogFrame title={displayName(item, 'my')} close={() => modal.current?.isShowModal(false)}>
          <dl style={{ margin: 0 }}>
            <Fact name="所有者">{item.ownerName}</Fact>
            <Fact name="最近编辑时间">{item.lastEditTime ? getFormatTime(item.lastEditTime) : ''}</Fact>
            {item instanceof ProjectItem &&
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
