import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import type { PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import type { ItemPage, NamedItem } from '../records/namedItem.ts';

export type ItemModalHandle = {
  readonly modal: PopupModalHandle | null;
  setSelectedItem(item: NamedItem, page: ItemPage): void;
};

type Selection = { item: NamedItem; page: ItemPage };

/** Keeps the item that a dialog was opened for. */
export function useItemModal(ref: Ref<ItemModalHandle> | undefined, opened?: (selection: Selection) => void) {
  const modal = useRef<PopupModalHandle>(null);
  const [selection, setSelection] = useState<Selection>();
  useImperativeHandle(ref, () => ({
    get modal() {
      return modal.current;
    },
    setSelectedItem(item, page) {
      setSelection({ item, page });
      opened?.({ item, page });
    },
  }));
  return { modal, selection, close: () => modal.current?.isShowModal(false) };
}
