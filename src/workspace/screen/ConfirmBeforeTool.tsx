import { useRef, useState } from 'react';
import { useBusEvent } from '../../common/useBusEvent.ts';
import { ConfirmDialog } from '../../common/widgets/ConfirmDialog.tsx';
import type { PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import { whileOpen } from '../scene/workspaceLife.ts';

/** Asks before a tool does what the user may not want. */
export function ConfirmBeforeTool() {
  const modal = useRef<PopupModalHandle>(null);
  const [{ title, text, action }, ask] = useState({ title: '', text: '', action: () => {} });
  useBusEvent('confirm', (title, text, action) => {
    ask({ title, text, action });
    modal.current?.isShowModal(true);
    whileOpen(() => modal.current?.isShowModal(false));
  });
  return (
    <ConfirmDialog ref={modal} title={title} onAccept={action}>
      {text}
    </ConfirmDialog>
  );
}
