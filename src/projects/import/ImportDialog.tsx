import { type Ref, useImperativeHandle, useRef } from 'react';
import { say } from '../../common/notice.ts';
import { PopupModal, type PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import { busyText, currentImport } from './currentImport.ts';
import { ImportQuota } from './ImportQuota.tsx';
import type { Outcome } from './importers.ts';

type StartImport = () => Outcome;
export type ImportDialogHandle = { checkImport(importDoc: StartImport): void };

/** Asks before each import, unless one is running. */
export function ImportDialog({ ref }: { ref: Ref<ImportDialogHandle> }) {
  const modal = useRef<PopupModalHandle>(null);
  const chosen = useRef<StartImport>(undefined);
  const close = () => modal.current?.isShowModal(false);

  function checkImport(importDoc: StartImport) {
    if (currentImport.isRunning) return say(busyText);
    chosen.current = importDoc;
    modal.current?.isShowModal(true);
  }
  useImperativeHandle(ref, () => ({ checkImport }));

  /** The dialog stays open when the user has closed the file picker without choosing. */
  async function importChosen() {
    try {
      if (await chosen.current?.()) close();
    } catch (refusal) {
      close();
      throw refusal;
    }
  }

  return (
    <PopupModal ref={modal} width="min(300px, 90%)">
      <ImportQuota close={close} importDoc={importChosen} />
    </PopupModal>
  );
}
