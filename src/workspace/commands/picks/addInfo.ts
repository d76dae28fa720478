// How a pick changes what a slot holds.
import { ElementType } from '../../scene/enums.ts';
import type { ElementInfo } from '../elementInfo/ElementInfo.ts';
import { type Place, placesOf } from './highlight.ts';

type Infos = readonly ElementInfo[];

const isSame = (a: ElementInfo, b: ElementInfo) =>
  a.id === b.id && a.instanceId === b.instanceId && a.pointType === b.pointType;

export const holds = (infos: Infos, info: ElementInfo): boolean => infos.some(other => isSame(other, info));

/** In a full slot the new element takes the place of the last one. */
export function addInfo(infos: Infos, info: ElementInfo, maxCount: number): Infos {
  return holds(infos, info) ? infos : [...infos.slice(0, maxCount - 1), info];
}

const { EDGE, DATUMLINE, CURVE } = ElementType;

const isLine = ({ type }: ElementInfo) => type === EDGE || type === DATUMLINE || type === CURVE;

/** Whether the picks make an axis or a direction already. */
export const isAxis = ([first, second]: Infos): boolean =>
  first !== undefined && (second !== undefined || isLine(first));

/** An axis is one line, or runs through two points: a third one takes the place of the second. */
export function addAxisInfo(infos: Infos, info: ElementInfo): Infos {
  const [first] = infos;
  if (!first || isLine(info) || isLine(first) || isGone(first)) return holds(infos, info) ? infos : [info];
  return addInfo(infos, info, 2);
}

/** Tells whether a change of the model has taken away what was picked. */
export const isGone = (info: ElementInfo): boolean => placesOf(info).length === 0;

/** Whether something belongs to the same body as what is picked already. */
export function isSameEntity([first]: Infos, { element, instance }: Place): boolean {
  const [known] = first ? placesOf(first) : [];
  return !known || (known.element.entityId === element.entityId && known.instance === instance);
}

/** Whether two states of a panel's slots mean the same to the kernel. Not called yet: for panels with slow previews. */
export const compareParams = (a: object, b: object): boolean => meaning(a) === meaning(b);
const meaning = (state: object) => JSON.stringify({ ...state, active: undefined, locked: undefined });
