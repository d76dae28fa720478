// Shows in the model what an element info names.

import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementView, Instance } from '../../scene/types.ts';
import type { ElementInfo } from '../elementInfo/ElementInfo.ts';

const { Start, Middle, End } = PointOnCurveType;
const pointTypes = { start: Start, middle: Middle, end: End } as const;

/** A curve with the points that belong to it. */
type Curve = ElementView & { curvePoints?: readonly (ElementView & { pntType?: PointOnCurveType })[] };

/** What stands for it in the open part. */
export function elementsOf({
  id = '',
  type,
  isFeature,
  position,
  pointType,
}: ElementInfo): readonly ElementView[] {
  if (isFeature) return elementManager.getElementsByFeature({ id: Number(id) });
  if (type === EntityType.SOLID || type === EntityType.SHELL)
    return elementManager.getElementsByEntity(id).filter(element => element.type === ElementType.FACE);
  const element: Curve | undefined = elementManager.getElement(id);
  const wanted = position ? pointTypes[position] : pointType;
  const point = wanted && element?.curvePoints?.find(({ pntType }) => pntType === wanted);
  return element ? [point || element] : [];
}

/** Without an element of its own an instance shows its edges. */
function elementsIn({ id: instanceId, protoRef }: Instance, { id }: ElementInfo): readonly ElementView[] {
  const element = id === undefined ? undefined : assemblyManager.getElement(id, instanceId);
  if (element) return [element];
  return [...(protoRef?.elementMap.values() ?? [])].filter(({ type }) => type === ElementType.EDGE);
}

export function highlight(info: ElementInfo): void {
  const instance = info.instanceId && assemblyManager.getInstance(info.instanceId);
  inOneStep(() => {
    viewEffectManager.clearHighlights();
    const elements = instance ? elementsIn(instance, info) : elementsOf(info);
    for (const element of elements) viewEffectManager.addHighlightInstanceElement(element, instance || null);
  });
  scene?.render();
}
