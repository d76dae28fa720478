// What a list needs for imports: the dialog that starts one and the banner that shows its progress.
import { type Ref, useEffect, useImperativeHandle, useRef } from 'react';
import { useLive } from '../../common/LiveState.ts';
import { say } from '../../common/notice.ts';
import { useLatest } from '../../common/useLatest.ts';
import { PopupModal, type PopupModalHandle } from '../../common/widgets/PopupModal.tsx';
import { onFileShared } from '../../platform/sharedFiles.ts';
import { useIsInSight } from '../bars/TabPanes.tsx';
import { busyText, currentImport } from './currentImport.ts';
import { ImportBanner } from './ImportBanner.tsx';
import { ImportQuota } from './ImportQuota.tsx';
import { newProjectImporter, type Outcome } from './importers.ts';

type StartImport = () => Outcome;
export type ImportPanelHandle = { checkImport(importDoc: StartImport): void };

type Props = {
  ref: Ref<ImportPanelHandle>;
  /**
   * Called when the user has agreed to import a file from another app. Only a panel with this handler takes such
   * files.
   */
  sharedFileComes?: () => void;
};

export function ImportPanel({ ref, sharedFileComes }: Props) {
  const modal = useRef<PopupModalHandle>(null);
  const chosen = useRef<StartImport>(undefined);
  const { progress } = useLive(currentImport);
  const isInSight = useLatest(useIsInSight());
  useEffect(() => currentImport.showIn(() => isInSight.current()), [isInSight]);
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
    currentImport.tellOfBroken();
    return onFileShared(({ path, size, name }) =>
      latest.current.checkImport(() => {
        latest.current.sharedFileComes?.();
        return newProjectImporter.importProWithInfo('0', path, size, name);
      }),
    );
  }, [takesSharedFiles, latest]);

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
    <>
      {progress && <ImportBanner {...progress} />}
      <PopupModal ref={modal} width="min(300px, 90%)">
        <ImportQuota close={close} importDoc={importChosen} />
      </PopupModal>
    </>
  );
}
