import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import { eventBus } from '../../common/eventBus.ts';
import { DeleteModal } from './DeleteModal.tsx';
import { type DescribedItem, ItemInfoModal, type ModalHandle } from './ItemInfoModal.tsx';
import { RenameModal } from './RenameModal.tsx';
import { ShareDialog, type ShareDialogHandle } from './ShareDialog.tsx';
import type { ItemModalHandle } from './useItemModal.ts';

export type ItemDialogsHandle = {
  rename(item: DescribedItem): void;
  remove(item: DescribedItem): void;
  share(item: DescribedItem): void;
  describe(item: DescribedItem): void;
};

/** The dialogs of a project list. All rows share them. */
export function ItemDialogs({ ref }: { ref: Ref<ItemDialogsHandle> }) {
  const renameModal = useRef<ItemModalHandle>(null);
  const deleteModal = useRef<ItemModalHandle>(null);
  const shareDialog = useRef<ShareDialogHandle>(null);
  const infoModal = useRef<ModalHandle>(null);
  const [selectedItem, setSelectedItem] = useState<DescribedItem>();

  useImperativeHandle(ref, () => {
    const change = (dialog: ItemModalHandle | null, item: DescribedItem) => {
      eventBus.emit('slideHome');
      dialog?.setSelectedItem(item, 'my');
      dialog?.modal?.isShowModal(true);
    };
    return {
      rename: item => change(renameModal.current, item),
      remove: item => change(deleteModal.current, item),
      share(item) {
        shareDialog.current?.modal?.isShowModal(true);
        shareDialog.current?.init(item);
      },
      describe(item) {
        setSelectedItem(item);
        infoModal.current?.modal?.isShowModal(true);
      },
    };
  }, []);

  return (
    <>
      <RenameModal ref={renameModal} />
      <DeleteModal ref={deleteModal} />
      <ShareDialog ref={shareDialog} />
      <ItemInfoModal ref={infoModal} selectedItem={selectedItem} />
    </>
  );
}
