import { useEffect, useRef, useState } from 'react';
import { useBeforeRemove, useIsOnTop } from '../../common/screen.ts';
import { useLatest } from '../../common/useLatest.ts';
import { LoadingCover } from '../../common/widgets/LoadingCover.tsx';
import { beforeClosing } from '../../platform/webView.ts';
import { opening } from '../session/opening.ts';
import { pieces } from '../sketch/tools/pieces.ts';
import { leave } from './leave.ts';

/** In milliseconds. The second tap of a hasty finger doesn't mean to lose anything. */
const hasty = 1000;

/**
 * Keeps the user in the document until the kernel has made what he has drawn. Each piece is bound to those before it, which
 * have no ids until then. Whoever goes back once more leaves at once.
 */
export function SavingSketch() {
  const [isSaving, setSaving] = useState(false);
  const since = useRef(0);
  const isOnTop = useIsOnTop();
  const keep = useLatest(async (event: { preventDefault(): void }) => {
    // Nobody is kept waiting for a connection that seems dead.
    if (!pieces.areWaiting || opening.state.silent || (isSaving && Date.now() - since.current > hasty))
      return;
    event.preventDefault();
    if (isSaving) return;
    since.current = Date.now();
    setSaving(true);
    await pieces.made();
    if (isOnTop()) leave();
  });
  useBeforeRemove(event => keep.current(event));
  useEffect(() => beforeClosing(event => keep.current(event)), [keep]);
  return isSaving && <LoadingCover text="正在保存草图，此时离开会丢失未保存的内容" />;
}
