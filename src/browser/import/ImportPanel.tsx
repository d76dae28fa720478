// What a list needs so that files can come into it: the quota dialog, the banner over the rows, and the refusals.
import { type Ref, useEffect, useImperativeHandle, useRef, useState } from 'react';
import { useBusEvent } from '../../common/useBusEvent.ts';
import { Toast, type ToastHandle } from '../../common/widgets/Toast.tsx';
import { onFileShared } from '../../platform/sharedFiles.ts';
import { ImportQuotaDialog, type ImportQuotaHandle } from '../dialogs/ImportQuotaDialog.tsx';
import { useSingleRun } from '../useSingleRun.ts';
import { ImportBanner, type Notice } from './ImportBanner.tsx';
import { newProjectImporter } from './importers.ts';
import { getImportQuota } from './quota.ts';

/** Starts an import: see `importers.ts`. */
export type StartImport = () => Promise<string>;
export type ImportPanelHandle = { checkImport(importDoc: StartImport): void };

const beginning: Notice = { message: '上传中...', type: 'loading' };
/** How long the end of an import can be read. */
const linger = 2000;

type Props = {
  ref: Ref<ImportPanelHandle>;
  /** Given where files of other apps come in; called when the user has agreed to one. */
  sharedFileComes?: () => void;
};

export function ImportPanel({ ref, sharedFileComes }: Props) {
  const toast = useRef<ToastHandle>(null);
  const quota = useRef<ImportQuotaHandle>(null);
  const chosen = useRef<StartImport>(undefined);
  const hiding = useRef<ReturnType<typeof setTimeout>>(undefined);
  const [name, setName] = useState<string>();
  const [notice, setNotice] = useState(beginning);
  const isRunning = name !== undefined && notice.type === 'loading';

  useEffect(() => () => clearTimeout(hiding.current), []);
  useBusEvent('changeLoadingMessage', (message, type, share) => setNotice({ message, type, share }));
  useBusEvent('updateList', () => {
    clearTimeout(hiding.current);
    hiding.current = setTimeout(() => setName(undefined), linger);
  });

  const checkImport = useSingleRun(async (importDoc: StartImport) => {
    if (isRunning) return toast.current?.show('正在导入中，请稍后...');
    const allowed = await getImportQuota().catch(error => console.warn('import', error));
    if (!allowed) return toast.current?.show('导入失败，请稍后再试！');
    chosen.current = importDoc;
    quota.current?.setValue(allowed.total, allowed.allowance);
    quota.current?.modal?.isShowModal(true);
  });
  useImperativeHandle(ref, () => ({ checkImport }), [checkImport]);

  const latest = useRef(sharedFileComes);
  latest.current = sharedFileComes;
  const takesSharedFiles = sharedFileComes !== undefined;
  useEffect(() => {
    if (!takesSharedFiles) return;
    return onFileShared(({ path, size, name }) =>
      checkImport(() => {
        latest.current?.();
        return newProjectImporter.importProWithInfo('0', path, size, name);
      }),
    );
  }, [takesSharedFiles, checkImport]);

  async function importChosen() {
    try {
      const file = await chosen.current?.();
      clearTimeout(hiding.current);
      setNotice(beginning);
      setName(file);
    } catch (refusal) {
      setName(undefined);
      toast.current?.show((refusal as Error).message);
    }
    quota.current?.modal?.isShowModal(false);
  }

  return (
    <>
      {name !== undefined && <ImportBanner name={name} {...notice} />}
      <ImportQuotaDialog ref={quota} importDoc={importChosen} />
      <Toast ref={toast} />
    </>
  );
}
