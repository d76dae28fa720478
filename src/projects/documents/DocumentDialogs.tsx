import { type Ref, useImperativeHandle, useRef } from 'react';
import { attempt } from '../../common/attempt.ts';
import { useIsOnTop } from '../../common/screen.ts';
import { type Document, DocumentType } from '../../workspace/session/documents/Document.ts';
import { DeleteModal } from '../dialogs/DeleteModal.tsx';
import { RenameModal } from '../dialogs/RenameModal.tsx';
import type { DialogHandle, Selection } from '../dialogs/useDialog.ts';
import { choose } from '../menus/choose.ts';
import { shareToWx } from './shareToWx.ts';

export type DocumentDialogsHandle = {
  /** Shows what can be done with the document. */
  offer(document: Document): void;
};

/** The dialogs of the document list. All cards share them. */
export function DocumentDialogs({ ref }: { ref: Ref<DocumentDialogsHandle> }) {
  const deleteModal = useRef<DialogHandle<Selection>>(null);
  const renameModal = useRef<DialogHandle<Selection>>(null);
  const isOnTop = useIsOnTop();

  useImperativeHandle(ref, () => {
    const options = {
      删除: (document: Document) => deleteModal.current?.open({ item: document, page: 'doc' }),
      重命名: (document: Document) => renameModal.current?.open({ item: document, page: 'doc' }),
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
