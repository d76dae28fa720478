import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import type { PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import type { ItemPage, NamedItem } from '../records/namedItem.ts';

export type ItemModalHandle = {
  readonly modal: PopupModalHandle | null;
  setSelectedItem(item: NamedItem, page: ItemPage): void;
};

type Selection = { item: NamedItem; page: ItemPage };

/** The part of a dialog that holds the item it was opened for. */
export function useItemModal(ref: Ref<ItemModalHandle> | undefined, opened?: (selection: Selection) => void) {
  const modal = useRef<PopupModalHandle>(null);
  const [selection, setSelection] = useState<Selection>();
  const latest = useRef(selection);
  const hide = () => modal.current?.isShowModal(false);

  useImperativeHandle(ref, () => ({
    get modal() {
      return modal.current;
    },
    setSelectedItem(item, page) {
      latest.current = { item, page };
      setSelection(latest.current);
      opened?.(latest.current);
    },
  }));

  /** An answer for one item must not close the dialog when it has been opened for the next one. */
  const hideAfter = (done: Selection) => {
    if (latest.current === done) hide();
  };
  return { modal, selection, hide, hideAfter };
}
