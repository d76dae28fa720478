// Names what the user picks, for the slots and rows of panels.
import { FaceElement } from '../../model/elements/FaceElement.ts';
import type { Entity } from '../../model/entities/Entity.ts';
import type { Feature } from '../../model/features/Feature.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import { isEllipseSplitPoint, PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { Instance } from '../../scene/types.ts';
import type { ElementInfo } from './ElementInfo.ts';
import { featureName, makeElementName } from './elementNames.ts';
import {
  curveOf,
  entityOf,
  makeEntityInfo,
  makeOriginPntInfo,
  makePlainAssInfo,
  makePlainInfo,
  type Picked,
  verticesOf,
  wholeLine,
} from './sharedInfo.ts';

export { makeEntityInfo };

const { DATUMLINE, ORIGINPOINT, POINTONCURVE, SKETCHREGION } = ElementType;
const { Start, Middle, End, Center, SplineStartDir, SplineEndDir } = PointOnCurveType;

export function makeElementInfo(element: Picked): ElementInfo | undefined {
  const { id, type, hi, normal } = element;
  if (type === ORIGINPOINT) return makeOriginPntInfo();
  if (type === POINTONCURVE) return makePntInfoOnCurve(element, false);
  if (type === SKETCHREGION) return makeEntityInfo(element.entityId);
  if (type !== DATUMLINE) return makePlainInfo(element);
  const line = { name: element.name || featureName(hi), type, id };
  return normal ? { ...line, datumPlaneId: element.datumPlaneRef?.id, vertices: verticesOf(normal) } : line;
}

/** A line of a datum plane is the same in every instance. */
export function makeAssElementInfo(element: Picked, instanceId: string): ElementInfo {
  const info = makePlainAssInfo(element, instanceId);
  if (!element.datumPlaneRef || !element.normal) return info;
  return { ...info, instanceId: undefined, vertices: verticesOf(element.normal) };
}

export const makeFeatureInfo = ({ name, id }: Feature): ElementInfo => ({
  name,
  type: '',
  id,
  isFeature: true,
});

export const makeInstanceInfo = ({ name, id }: Instance): ElementInfo => ({ name, type: '', instanceId: id });

const pointWords: Partial<Record<number, string>> = {
  [Start]: '的起点',
  [SplineStartDir]: '的起点',
  [Middle]: '的中点',
  [End]: '的终点',
  [SplineEndDir]: '的终点',
  [Center]: '的中心点',
};

/** Without a point type, or with one that has no word, a line is taken as a whole if `acceptLine` allows it. */
export function makePntInfoOnCurve(element: Picked, acceptLine = true): ElementInfo | undefined {
  const curve = curveOf(element);
  const { pntType } = element;
  const word = isEllipseSplitPoint(pntType) ? '的象限点' : pointWords[pntType ?? 0];
  const line = word ? undefined : wholeLine(curve, acceptLine);
  if (line) return makeElementInfo(line) ?? undefined;
  if (!pntType) return undefined;
  const entity = entityOf(curve);
  const inSketch = entity?.type === EntityType.SKETCH;
  const owner = inSketch ? makeElementName(curve) : featureName(entity?.featureId);
  return { name: owner + (word ?? ''), type: POINTONCURVE, id: curve.id, pointType: pntType };
}

// ------------------------------------------- not called yet: for panels that change looks, patterns and sketches

/** A point of a pattern that may be left out is called "(3,4)" by its place along the two directions. */
export function makeSkipPointInfo({ id }: Pick<Picked, 'id'>): ElementInfo | undefined {
  const [, dir1, dir2] = /\((-?\d+),(-?\d+)\)/.exec(String(id)) ?? [];
  return dir1 && dir2
    ? { name: String(id), type: '', id, dir1: Number(dir1), dir2: Number(dir2) }
    : undefined;
}

/** With the point of the element that was touched. */
export const makeSketchElementInfo = (element: Picked, snap?: PointOnCurveType) => ({
  ...makePlainInfo(element),
  selectedType: snap || -1,
});

interface AppearanceInfo extends ElementInfo {
  color?: string | undefined;
  alpha: number;
  texture?: string | undefined;
}

/** Only for a face with a look of its own. */
export function makeElementAppearanceInfo(element: Picked): AppearanceInfo | null {
  if (!(element instanceof FaceElement)) return null;
  const { color, opacity, texture } = element;
  if (!color && opacity === undefined) return null;
  return { ...makePlainInfo(element), color, alpha: opacity ?? 1, texture };
}

export function makeEntityAppearanceInfo(entity: Entity): AppearanceInfo | null {
  const { id, name, type, material, texture } = entity;
  if (!material || (type !== EntityType.SOLID && type !== EntityType.SHELL)) return null;
  return { name, type, id, color: `#${material.color.getHexString()}`, alpha: material.opacity, texture };
}
