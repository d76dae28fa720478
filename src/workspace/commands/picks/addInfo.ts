// How a pick changes what a slot holds.
import { ElementType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import type { ElementInfo } from '../elementInfo/ElementInfo.ts';

type Infos = readonly ElementInfo[];

const isSame = (a: ElementInfo, b: ElementInfo) =>
  a.id === b.id && a.instanceId === b.instanceId && a.position === b.position && a.pointType === b.pointType;

export const holds = (infos: Infos, info: ElementInfo): boolean => infos.some(other => isSame(other, info));

/** A full slot gives its last element for the new one. */
export function addInfo(infos: Infos, info: ElementInfo, maxCount: number): Infos {
  return holds(infos, info) ? infos : [...infos.slice(0, maxCount - 1), info];
}

const { EDGE, DATUMLINE, CURVE } = ElementType;

const isLine = ({ type, position }: ElementInfo) =>
  type === EDGE || type === DATUMLINE || (type === CURVE && !position);

/** An axis is one line, or runs through two points: a third one takes the place of the second. */
export function addAxisInfo(infos: Infos, info: ElementInfo): Infos {
  const [first] = infos;
  if (!first || isLine(info) || isLine(first) || isGone(first)) return holds(infos, info) ? infos : [info];
  return addInfo(infos, info, 2);
}

/** The model has changed since. */
const isGone = ({ id, instanceId }: ElementInfo) =>
  !instanceId && id !== undefined && !elementManager.getElement(id);
