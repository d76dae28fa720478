// What a list needs so that files can come into it: the quota dialog, the banner over the rows, and the refusals.
import { type Ref, useEffect, useImperativeHandle, useRef } from 'react';
import { useLive } from '../../common/LiveState.ts';
import { useLatest } from '../../common/useLatest.ts';
import { Toast, type ToastHandle } from '../../common/widgets/Toast.tsx';
import { onFileShared } from '../../platform/sharedFiles.ts';
import { ImportQuotaDialog, type ImportQuotaHandle } from '../dialogs/ImportQuotaDialog.tsx';
import { useSingleRun } from '../useSingleRun.ts';
import { busyText, currentImport } from './currentImport.ts';
import { ImportBanner } from './ImportBanner.tsx';
import { newProjectImporter } from './importers.ts';
import { getImportQuota } from './quota.ts';

/** Starts an import: see `importers.ts`. */
type StartImport = () => Promise<string>;
export type ImportPanelHandle = { checkImport(importDoc: StartImport): void };

type Props = {
  ref: Ref<ImportPanelHandle>;
  /** Given where files of other apps come in; called when the user has agreed to one. */
  sharedFileComes?: () => void;
};

export function ImportPanel({ ref, sharedFileComes }: Props) {
  const toast = useRef<ToastHandle>(null);
  const quota = useRef<ImportQuotaHandle>(null);
  const chosen = useRef<StartImport>(undefined);
  const { progress } = useLive(currentImport);

  const checkImport = useSingleRun(async (importDoc: StartImport) => {
    if (currentImport.isRunning) return toast.current?.show(busyText);
    const allowed = await getImportQuota().catch(error => console.warn('import', error));
    if (!allowed) return toast.current?.show('导入失败，请稍后再试！');
    chosen.current = importDoc;
    quota.current?.setValue(allowed.total, allowed.allowance);
    quota.current?.modal?.isShowModal(true);
  });
  useImperativeHandle(ref, () => ({ checkImport }), [checkImport]);

  const latest = useLatest(sharedFileComes);
  const takesSharedFiles = sharedFileComes !== undefined;
  useEffect(() => {
    if (!takesSharedFiles) return;
    return onFileShared(({ path, size, name }) =>
      checkImport(() => {
        latest.current?.();
        return newProjectImporter.importProWithInfo('0', path, size, name);
      }),
    );
  }, [takesSharedFiles, checkImport, latest]);

  async function importChosen() {
    try {
      await chosen.current?.();
    } catch (refusal) {
      toast.current?.show((refusal as Error).message);
    }
    quota.current?.modal?.isShowModal(false);
  }

  return (
    <>
      {progress && <ImportBanner {...progress} />}
      <ImportQuotaDialog ref={quota} importDoc={importChosen} />
      <Toast ref={toast} />
    </>
  );
}
