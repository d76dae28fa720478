// Tells taps from gestures and selects what the user tapped.
import { eventBus } from '../../../common/eventBus.ts';
import { globalStore } from '../../../common/globalStore.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import { elementOf, resolvePicking } from '../../scene/picking/PickResolver.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import type { RayHit, ViewTouch, ViewTouchEvent } from '../../scene/types.ts';
import type { DocumentType } from '../documents/Document.ts';
import { documentController } from '../documents/documentController.ts';

/** Picks in a document of this type; tells whether the picture has to be drawn again. */
const pickers: Partial<Record<DocumentType, (event: ViewTouchEvent) => boolean>> = {
  PartDocument: pickInPart,
};

/** A finger may move this share of the window's width and height and still tap. */
const slack = 1 / 30;

/** Listens until the function that it returns is called. */
export function selectOnTap(): () => void {
  let start: ViewTouch | undefined;

  const endStart = eventBus.on('touchStart', event => {
    // A second finger makes it a pinch.
    start = event.touches.length > 1 ? undefined : event;
  });
  const endMove = eventBus.on('touchMove', ({ locationX, locationY }) => {
    if (!start) return;
    const sideways = Math.abs(locationX - start.locationX) > innerWidth * slack;
    const upright = Math.abs(locationY - start.locationY) > innerHeight * slack;
    if (sideways || upright) start = undefined;
  });
  const endLift = eventBus.on('touchEnd', event => {
    if (start && !event.cancelled && !globalStore.getState().cmdMode.isCustomTouch) pick(event);
    start = undefined;
  });

  return () => {
    for (const end of [endStart, endMove, endLift]) end();
  };
}

function pick(event: ViewTouchEvent): void {
  viewEffectManager.clearHighlights();
  const type = documentController.activeDocument?.type;
  if (type && pickers[type]?.(event)) scene?.render();
}

function pickInPart(event: ViewTouchEvent): boolean {
  const hits = scene?.calcIntersections(elementManager.elementObj3dList, event) ?? [];
  if (hits.length === 0) {
    if (selectionManager.selectedElements.length === 0) return false;
    selectionManager.clearSelections();
    return true;
  }
  const element = resolvePicking(withoutHiddenAxes(hits));
  if (element?.type === ElementType.DATUMLINE || element?.type === ElementType.SKETCHREGION) return false;
  if (element) selectionManager.addSelectElement(element);
  return true;
}

/** A tap never selects an axis, so one that runs behind a face must not keep the face from being selected. */
function withoutHiddenAxes(hits: readonly RayHit[]): readonly RayHit[] {
  const typeOf = (hit: RayHit) => elementOf(hit)?.type;
  const face = hits.findIndex(hit => typeOf(hit) === ElementType.FACE);
  return hits.filter((hit, place) => face < 0 || place < face || typeOf(hit) !== ElementType.DATUMLINE);
}
