// What a list needs so that files can come into it: the dialog that starts an import and the banner over the rows.
import { type Ref, useEffect, useImperativeHandle, useRef } from 'react';
import { useLive } from '../../common/LiveState.ts';
import { say } from '../../common/notice.ts';
import { useLatest } from '../../common/useLatest.ts';
import { PopupModal, type PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import { onFileShared } from '../../platform/sharedFiles.ts';
import { busyText, currentImport } from './currentImport.ts';
import { ImportBanner } from './ImportBanner.tsx';
import { ImportQuota } from './ImportQuota.tsx';
import { newProjectImporter, type Outcome } from './importers.ts';

type StartImport = () => Outcome;
export type ImportPanelHandle = { checkImport(importDoc: StartImport): void };

type Props = {
  ref: Ref<ImportPanelHandle>;
  /** Given where files of other apps come in; called when the user has agreed to one. */
  sharedFileComes?: () => void;
};

export function ImportPanel({ ref, sharedFileComes }: Props) {
  const modal = useRef<PopupModalHandle>(null);
  const chosen = useRef<StartImport>(undefined);
  const { progress } = useLive(currentImport);
  const close = () => modal.current?.isShowModal(false);

  function checkImport(importDoc: StartImport) {
    if (currentImport.isRunning) return say(busyText);
    chosen.current = importDoc;
    modal.current?.isShowModal(true);
  }
  useImperativeHandle(ref, () => ({ checkImport }));

  const latest = useLatest({ checkImport, sharedFileComes });
  const takesSharedFiles = sharedFileComes !== undefined;
  useEffect(() => {
    if (!takesSharedFiles) return;
    return onFileShared(({ path, size, name }) =>
      latest.current.checkImport(() => {
        latest.current.sharedFileComes?.();
        return newProjectImporter.importProWithInfo('0', path, size, name);
      }),
    );
  }, [takesSharedFiles, latest]);

  /** A closed picker leaves the dialog as it was. */
  async function importChosen() {
    try {
      if (await chosen.current?.()) close();
    } catch (refusal) {
      close();
      throw refusal;
    }
  }

  return (
    <>
      {progress && <ImportBanner {...progress} />}
      <PopupModal ref={modal} width={240}>
        <ImportQuota close={close} importDoc={importChosen} />
      </PopupModal>
    </>
  );
}
