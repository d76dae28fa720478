import { type Ref, useImperativeHandle, useRef, useState } from 'react';
import type { PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import type { ItemPage, NamedItem } from '../records/namedItem.ts';

/** How the owner of a dialog opens it, and for what. */
export type DialogHandle<Subject = void> = { open(subject: Subject): void };

/** What dialogs that change something are opened for. */
export type Selection = { item: NamedItem; page: ItemPage };

/** `subject` is what the dialog was last opened for. `opened` is called before it shows. */
export function useDialog<Subject = void>(
  ref: Ref<DialogHandle<Subject>> | undefined,
  opened?: (subject: Subject) => void,
) {
  const modal = useRef<PopupModalHandle>(null);
  const [subject, setSubject] = useState<Subject>();
  useImperativeHandle(ref, () => ({
    open(next) {
      setSubject(() => next);
      opened?.(next);
      modal.current?.isShowModal(true);
    },
  }));
  return { modal, subject, close: () => modal.current?.isShowModal(false) };
}
