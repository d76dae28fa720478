// Shows in the model what an element info names.
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import type { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementView, Instance } from '../../scene/types.ts';
import type { ElementInfo } from '../elementInfo/ElementInfo.ts';

const { EDGE, FACE } = ElementType;

export interface Place {
  element: ElementView;
  /** Null for what belongs to the open document itself. */
  instance: Instance | null;
}

/** A curve with the points that belong to it. */
type Curve = ElementView & { curvePoints?: readonly (ElementView & { pntType?: PointOnCurveType })[] };

/** Where the model shows what the info names. Empty once that is gone. */
export function placesOf(info: ElementInfo): readonly Place[] {
  const { id, instanceId } = info;
  if (instanceId === undefined) return elementsOf(info).map(element => ({ element, instance: null }));
  const instance = assemblyManager.getInstance(instanceId);
  const elements = instance?.protoRef?.elementMap;
  if (!instance || !elements) return [];
  const known = id === undefined ? undefined : elements.get(id);
  const shown = id === undefined ? [...elements.values()].filter(({ type }) => type === EDGE) : [known ?? []];
  return shown.flat().map(element => ({ element, instance }));
}

function elementsOf(info: ElementInfo): readonly ElementView[] {
  const { id = '', type, isFeature, pointType } = info;
  if (isFeature) return elementManager.getElementsByFeature({ id: Number(id) });
  if (type === EntityType.SKETCH) return elementManager.getElementsByEntity(id);
  if (type === EntityType.SOLID || type === EntityType.SHELL)
    return elementManager.getElementsByEntity(id).filter(element => element.type === FACE);
  const element: Curve | undefined = elementManager.getElement(id);
  const point = pointType && element?.curvePoints?.find(({ pntType }) => pntType === pointType);
  return element ? [point || element] : [];
}

export const highlight = (info: ElementInfo) => pointOut(placesOf(info));

/** Highlights these and nothing else. */
export function pointOut(places: readonly Place[]): void {
  inOneStep(() => {
    viewEffectManager.clearHighlights();
    for (const { element, instance } of places)
      viewEffectManager.addHighlightInstanceElement(element, instance);
  });
  scene?.render();
}
