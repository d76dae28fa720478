// Selects what the user taps.
import { pickElement } from '../../model/assembly/pickElement.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import { elementOf, resolvePicking } from '../../scene/picking/PickResolver.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import type { RayHit, ViewTouchEvent } from '../../scene/types.ts';
import type { DocumentType } from '../documents/Document.ts';
import { documentController } from '../documents/documentController.ts';

/** Picks in a document of this type; tells whether the picture has to be drawn again. */
const pickers: Partial<Record<DocumentType, (event: ViewTouchEvent) => boolean>> = {
  PartDocument: pickInPart,
  AssemblyDocument: pickInAssembly,
};

/** Listens until the function that it returns is called. */
export const selectOnTap = () => claimGestures('selection', { tap });

function tap(event: ViewTouchEvent): boolean {
  viewEffectManager.clearHighlights();
  const type = documentController.activeDocument?.type;
  if (type && pickers[type]?.(event)) scene?.render();
  return true;
}

function pickInPart(event: ViewTouchEvent): boolean {
  const hits = scene?.calcIntersections(elementManager.elementObj3dList, event) ?? [];
  if (hits.length === 0) return clearSelections();
  const element = resolvePicking(withoutHiddenAxes(hits));
  if (element?.type === ElementType.DATUMLINE || element?.type === ElementType.SKETCHREGION) return false;
  if (element) selectionManager.addSelectElement(element);
  return true;
}

/** Selected elements of instances add up, because a mate or a measurement needs several. */
function pickInAssembly(event: ViewTouchEvent): boolean {
  const picked = pickElement(event);
  if (!picked) return clearSelections();
  const { instance, element, intersect } = picked;
  if (instance) selectionManager.addSelectInstanceElement(element, instance, intersect);
  else selectionManager.addSelectElement(element);
  return true;
}

function clearSelections(): boolean {
  const { selectedElements, selectedInstanceElements } = selectionManager;
  if (selectedElements.length + selectedInstanceElements.length === 0) return false;
  selectionManager.clearSelections();
  return true;
}

/** A tap never selects an axis, so one that runs behind a face must not keep the face from being selected. */
function withoutHiddenAxes(hits: readonly RayHit[]): readonly RayHit[] {
  const typeOf = (hit: RayHit) => elementOf(hit)?.type;
  const face = hits.findIndex(hit => typeOf(hit) === ElementType.FACE);
  return hits.filter((hit, place) => face < 0 || place < face || typeOf(hit) !== ElementType.DATUMLINE);
}
