// What the kernel is asked to weigh: what is listed, as far as the user sees it. The kernel knows only what the document
// hides. Users hide parts of sub-assemblies for themselves alone, and those who may only read hide everything so.
import type { ElementInfo } from '../../commands/elementInfo/ElementInfo.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { Instance } from '../../model/assembly/Instance.ts';
import { isBody } from '../../model/entities/Entity.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import type { Entity } from '../../scene/types.ts';
import { type KernelCommand, KernelCommands } from '../../session/hub/KernelCommand.ts';

type Piece = Entity | Instance;

/** Undefined if there is nothing to weigh. */
export function massQuestion(
  listed: readonly ElementInfo[] | 'document',
  includeHidden: boolean,
): KernelCommand | undefined {
  const isWhole = listed === 'document';
  const pieces = isWhole ? allPieces() : listed.flatMap(pieceOf);
  // Without ids the kernel weighs the whole document.
  if (isWhole && (includeHidden || pieces.every(isAsSaved)))
    return KernelCommands.queryMassAttribute([], [], includeHidden ? 1 : 0);
  const weighed = includeHidden ? pieces : pieces.flatMap(shownOf);
  if (weighed.length === 0) return undefined;
  return KernelCommands.queryMassAttribute(
    weighed.flatMap(piece => (piece instanceof Instance ? [] : piece.id)),
    // The kernel expects them in quotes.
    weighed.flatMap(piece => (piece instanceof Instance ? `'${piece.id}'` : [])),
    includeHidden || weighed.some(isHiddenForOthers) ? 1 : 0,
  );
}

const allPieces = (): readonly Piece[] =>
  assemblyManager.instanceTree ?? entityManager.entityList.filter(({ type }) => isBody(type));

const pieceOf = ({ id = '', instanceId }: ElementInfo): Piece | [] =>
  (instanceId ? assemblyManager.getInstance(instanceId) : entityManager.getEntity(id)) ?? [];

/** An instance of which something is hidden is weighed by what else sits in it. */
function shownOf(piece: Piece): Piece | Piece[] {
  if (!(piece instanceof Instance)) return piece.visible ? piece : [];
  const isWhole = [...piece.subtree()].every(({ visible }) => visible);
  return isWhole ? piece : piece.children.flatMap(shownOf);
}

function isAsSaved(piece: Piece): boolean {
  if (!(piece instanceof Instance)) return piece.visible === piece.savedVisible;
  const { visible, savedVisible, isLoaded, children } = piece;
  return visible === (savedVisible && isLoaded) && (!visible || children.every(isAsSaved));
}

const isHiddenForOthers = (piece: Piece): boolean =>
  !piece.savedVisible ||
  (piece instanceof Instance && piece.parent !== null && isHiddenForOthers(piece.parent));
