import { newestOnly } from '../../../common/newestOnly.ts';
import { selectedPieces, topoIdOf } from '../view/selectedPieces.ts';

/** A box drawn over a large model selects thousands of pieces: followers see the first ones. */
const most = 50;

const begin = newestOnly();

/** `tell` sends one selected piece; with `keep` it adds to those before it. An empty text is the end of a selection. */
export function readPicks(tell: (topoId: string, keep: boolean) => void): void {
  const isNewest = begin();
  const pieces = selectedPieces();
  if (pieces.length === 0) tell('', false);
  let keep = false;
  for (const piece of pieces.slice(0, most))
    topoIdOf(piece, isNewest).then(topoId => {
      if (!topoId) return;
      tell(topoId, keep);
      keep = true;
    });
}
