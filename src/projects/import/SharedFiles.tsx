import { useEffect, useRef } from 'react';
import { ScreenContext, useAboveAll, useComeBack } from '../../common/screen.ts';
import { useLatest } from '../../common/useLatest.ts';
import { onFileShared } from '../../platform/sharedFiles.ts';
import { ImportDialog, type ImportDialogHandle } from './ImportDialog.tsx';
import { newProjectImporter } from './importers.ts';

/**
 * Asks about the files that other apps hand over, whatever the user has open. Once he has agreed he is led here, and
 * `show` brings the list to the front into which the file comes.
 */
export function SharedFiles({ show }: { show: () => void }) {
  const dialog = useRef<ImportDialogHandle>(null);
  const comeBack = useComeBack();
  const arrive = useLatest(() => {
    show();
    comeBack();
  });
  useEffect(
    () =>
      onFileShared(({ path, size, name }) =>
        dialog.current?.checkImport(async () => {
          const imported = await newProjectImporter.importProWithInfo('0', path, size, name);
          arrive.current();
          return imported;
        }),
      ),
    [arrive],
  );
  return (
    <ScreenContext value={useAboveAll()}>
      <ImportDialog ref={dialog} />
    </ScreenContext>
  );
}
