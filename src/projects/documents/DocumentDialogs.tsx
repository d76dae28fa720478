import { type Ref, useImperativeHandle, useRef } from 'react';
import { attempt } from '../../common/attempt.ts';
import { useIsOnTop } from '../../common/screen.ts';
import { type Document, DocumentType } from '../../workspace/session/documents/Document.ts';
import { DeleteModal } from '../dialogs/DeleteModal.tsx';
import { RenameModal } from '../dialogs/RenameModal.tsx';
import type { ItemModalHandle } from '../dialogs/useItemModal.ts';
import { choose } from '../menus/choose.ts';
import { shareToWx } from './shareToWx.ts';

export type DocumentDialogsHandle = {
  /** Shows what can be done with the document. */
  offer(document: Document): void;
};

/** The dialogs of the document list. All cards share them. */
export function DocumentDialogs({ ref }: { ref: Ref<DocumentDialogsHandle> }) {
  const deleteModal = useRef<ItemModalHandle>(null);
  const renameModal = useRef<ItemModalHandle>(null);
  const isOnTop = useIsOnTop();

  useImperativeHandle(ref, () => {
    const change = (dialog: ItemModalHandle | null, document: Document) => {
      dialog?.setSelectedItem(document, 'doc');
      dialog?.modal?.isShowModal(true);
    };
    const options = {
      删除: (document: Document) => change(deleteModal.current, document),
      重命名: (document: Document) => change(renameModal.current, document),
      分享到微信: (document: Document) => attempt(() => shareToWx(document, isOnTop)),
    };
    return {
      offer(document) {
        const isFolder = document.type === DocumentType.FolderDocument;
        const offered = Object.entries(options).slice(0, isFolder ? 2 : 3);
        choose(
          offered.map(([text]) => text),
          index => offered[index]?.[1](document),
        );
      },
    };
  });

  return (
    <>
      <DeleteModal ref={deleteModal} />
      <RenameModal ref={renameModal} />
    </>
  );
}
