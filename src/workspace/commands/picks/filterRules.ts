// What a slot takes. A rule makes the info of what was picked, or nothing. `PickSlots` asks all rules of a slot.
import { FaceElement } from '../../model/elements/FaceElement.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { ElementType, type EntityType, GeomType } from '../../scene/enums.ts';
import { isFeatureSelectable, makeAxisEleInfo } from '../elementInfo/commandElementInfoBuilder.ts';
import { makeElementInfo, makeEntityInfo, makeFeatureInfo } from '../elementInfo/elementInfoBuilder.ts';
import { entityOf } from '../elementInfo/sharedInfo.ts';
import type { FilterRule, Slot } from './PickSlots.ts';

const { VERTEX, POINT, EDGE, CURVE, POINTONCURVE, DATUMLINE, ORIGINPOINT } = ElementType;

/** Takes only faces of these kinds, such as planes. `pickPriority` says what else the slot takes. Not called yet. */
export const filterElementInfo =
  (...surfaces: readonly [GeomType, ...GeomType[]]): FilterRule =>
  element =>
    element instanceof FaceElement && !surfaces.some(type => type === element.surfaceType)
      ? undefined
      : makeElementInfo(element);

// ------------------------------------------- not called yet: for commands with slots of their kinds

/** The whole body or sketch. */
export const filterEntityInfo =
  (type: EntityType): FilterRule =>
  element =>
    entityOf(element)?.type === type ? makeEntityInfo(element.entityId) : undefined;

/** The feature that has made the element, if commands can take such a feature. */
export const filterFeatureInfo =
  (type?: string): FilterRule =>
  ({ hi }) => {
    const feature = hi === undefined ? undefined : featureManager.getFeature(hi);
    if (!feature || (type && feature.type !== type)) return undefined;
    return isFeatureSelectable(feature) ? makeFeatureInfo(feature) : undefined;
  };

/** A straight line, or two points through which the axis runs: `{ title: '轴', ...axisSlot }`. */
export const axisSlot = {
  isAxis: true,
  takesInstances: true,
  pickPriority: [VERTEX, POINT, EDGE, CURVE, POINTONCURVE, DATUMLINE, ORIGINPOINT],
  filterRules: [
    (element, hit) =>
      element.type === EDGE && element.params.type !== GeomType.LINE
        ? undefined
        : makeAxisEleInfo(element, hit !== undefined),
  ],
} satisfies Omit<Slot, 'title'>;
