import { useCallback, useState } from 'react';
import { reasonOf, say } from '../../common/notice.ts';
import { useLatest } from '../../common/useLatest.ts';
import { newestOnly } from '../../common/watch.ts';
import { openDocument } from '../../workspace/session/documents/openDocument.ts';
import { useIsInSight } from '../bars/TabPanes.tsx';
import { findTaskDocument, type TaskRow } from './taskRequests.ts';

/** Opens what a conversion made. Of several tasks that were pressed only the last one opens. */
export function useOpenTask() {
  const [isOpening, setIsOpening] = useState(false);
  const [begin] = useState(newestOnly);
  const isInSight = useLatest(useIsInSight());

  const open = useCallback(
    async (task: TaskRow) => {
      const isNewest = begin();
      const isAwaited = () => isNewest() && isInSight.current();
      setIsOpening(true);
      try {
        const document = await findTaskDocument(task);
        if (!isAwaited()) return;
        const isOpen = document && (await openDocument(document.projectId, document.id));
        if (!isOpen && isAwaited()) say('该文档不存在');
      } catch (error) {
        console.warn('task', error);
        if (isAwaited()) say(reasonOf(error, '加载失败，请稍后再试！'));
      } finally {
        if (isNewest()) setIsOpening(false);
      }
    },
    [begin, isInSight],
  );
  return { open, isOpening };
}
