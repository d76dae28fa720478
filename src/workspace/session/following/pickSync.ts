import { eventBus } from '../../../common/eventBus.ts';
import { newestOnly } from '../../../common/watch.ts';
import { outlineLayer } from '../../scene/effects/SelectionOutline.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { SelectedInstanceElement } from '../../scene/types.ts';
import { coeditorManager } from '../coeditors/coeditorManager.ts';
import { selectedPieces, selectPieces, topoIdsOf } from '../view/selectedPieces.ts';

/** A box drawn over a large model selects thousands of pieces: followers see the first ones. */
const most = 50;

/** Of a see-through instance that was selected as a whole only the lines are seen. Followers would see it painted. */
const isPainted = ({ obj }: SelectedInstanceElement) =>
  !obj.children.some(({ layers }) => layers.isEnabled(outlineLayer));

const beginReading = newestOnly();

/** `tell` sends one selected piece; with `keep` it adds to those before it. An empty text is the end of a selection. */
export async function readPicks(tell: (topoId: string, keep: boolean) => void): Promise<void> {
  const isNewest = beginReading();
  const pieces = selectedPieces(selectionManager.selectedInstanceElements.filter(isPainted)).slice(0, most);
  if (pieces.length === 0) tell('', false);
  else for (const [i, topoId] of ((await topoIdsOf(pieces, isNewest)) ?? []).entries()) tell(topoId, i > 0);
}

const beginShowing = newestOnly();
let isWanted = beginShowing();
/** Pieces that were named while the kernel was asked about others. */
let told: string[] = [];
/** The next pieces replace what was selected before. */
let isAnew = false;
let isAsking = false;

/** Shows what the followed user has selected, as he tells it piece by piece. */
export async function showPick(topoId: string, keep: boolean): Promise<void> {
  if (!keep) {
    isWanted = beginShowing();
    isAnew = true;
    told = [];
  }
  if (topoId) told.push(topoId);
  else selectPieces([], false);
  if (isAsking) return;
  isAsking = true;
  while (told.length > 0) {
    const keepsOthers = !isAnew;
    const isNewest = isWanted;
    isAnew = false;
    await selectPieces(told.splice(0), keepsOthers, () => coeditorManager.isFollower() && isNewest());
  }
  isAsking = false;
}

// What the follower picks himself stays until the other one picks again.
eventBus.on('piecePicked', () => {
  isWanted = beginShowing();
  told = [];
});
