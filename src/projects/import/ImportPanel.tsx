// What a list has for imports: the question before one starts, and the banner that shows its progress.
import { type Ref, useEffect } from 'react';
import { useLive } from '../../common/LiveState.ts';
import { useLatest } from '../../common/useLatest.ts';
import { useIsInSight } from '../bars/TabPanes.tsx';
import { currentImport } from './currentImport.ts';
import { ImportBanner } from './ImportBanner.tsx';
import { ImportDialog, type ImportDialogHandle } from './ImportDialog.tsx';

export function ImportPanel({ ref }: { ref: Ref<ImportDialogHandle> }) {
  const { progress } = useLive(currentImport);
  const isInSight = useLatest(useIsInSight());
  useEffect(() => currentImport.showIn(() => isInSight.current()), [isInSight]);
  return (
    <>
      {progress && <ImportBanner {...progress} />}
      <ImportDialog ref={ref} />
    </>
  );
}
