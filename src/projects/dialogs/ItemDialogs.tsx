import { type Ref, useImperativeHandle, useRef } from 'react';
import { eventBus } from '../../common/eventBus.ts';
import type { NamedItem } from '../records/namedItem.ts';
import { DeleteModal } from './DeleteModal.tsx';
import { type DescribedItem, ItemInfoModal } from './ItemInfoModal.tsx';
import { RenameModal } from './RenameModal.tsx';
import { ShareDialog } from './ShareDialog.tsx';
import type { DialogHandle, Selection } from './useDialog.ts';

export type ItemDialogsHandle = {
  rename(item: DescribedItem): void;
  remove(item: DescribedItem): void;
  share(item: DescribedItem): void;
  describe(item: DescribedItem): void;
};

/** The dialogs of a project list. All rows share them. */
export function ItemDialogs({ ref }: { ref: Ref<ItemDialogsHandle> }) {
  const renameModal = useRef<DialogHandle<Selection>>(null);
  const deleteModal = useRef<DialogHandle<Selection>>(null);
  const shareDialog = useRef<DialogHandle<NamedItem>>(null);
  const infoModal = useRef<DialogHandle<DescribedItem>>(null);

  useImperativeHandle(ref, () => {
    const change = (dialog: DialogHandle<Selection> | null, item: DescribedItem) => {
      eventBus.emit('slideHome');
      dialog?.open({ item, page: 'my' });
    };
    return {
      rename: item => change(renameModal.current, item),
      remove: item => change(deleteModal.current, item),
      share: item => shareDialog.current?.open(item),
      describe: item => infoModal.current?.open(item),
    };
  }, []);

  return (
    <>
      <RenameModal ref={renameModal} />
      <DeleteModal ref={deleteModal} />
      <ShareDialog ref={shareDialog} />
      <ItemInfoModal ref={infoModal} />
    </>
  );
}
