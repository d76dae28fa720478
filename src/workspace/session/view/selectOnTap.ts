// Selects what the user taps.
import { eventBus } from '../../../common/eventBus.ts';
import { pickElement, pickedId } from '../../model/pickElement.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import type { ViewTouchEvent } from '../../scene/types.ts';
import { DocumentType } from '../documents/Document.ts';
import { documentController } from '../documents/documentController.ts';

const { DATUMLINE, SKETCHREGION } = ElementType;

const pickable: readonly (DocumentType | undefined)[] = [
  DocumentType.PartDocument,
  DocumentType.AssemblyDocument,
];

/** Listens until the function that it returns is called. */
export const selectOnTap = () => claimGestures('selection', { tap, target: event => pickedId(event) });

function tap(event: ViewTouchEvent): boolean {
  viewEffectManager.clearHighlights();
  if (pickable.includes(documentController.activeDocument?.type) && select(event)) scene?.render();
  return true;
}

/** Tells whether the picture has to be drawn again. */
function select(event: ViewTouchEvent): boolean {
  const picked = pickElement(event);
  if (!picked) return clearSelections();
  const { instance, element, intersect } = picked;
  if (instance) {
    selectionManager.leaveWholes(element, instance);
    // Selected elements of instances add up, because a mate or a measurement needs several.
    selectionManager.addSelectInstanceElement(element, instance, intersect);
  } else if (element.type === DATUMLINE || element.type === SKETCHREGION) return false;
  else {
    // Of a body that the tree has selected, only the touched piece stays.
    if (selectionManager.selectedElements.length > 1) selectionManager.clearSelection();
    selectionManager.addSelectElement(element);
  }
  eventBus.emit('piecePicked');
  return true;
}

function clearSelections(): boolean {
  const { selectedElements, selectedInstanceElements } = selectionManager;
  if (selectedElements.length + selectedInstanceElements.length === 0) return false;
  selectionManager.clearSelections();
  return true;
}
