import { Vector3 } from 'three';
import { ElementType } from '../../scene/enums.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { toXoy } from '../../scene/sketchPlane/frame.ts';
import type { ElementView } from '../../scene/types.ts';

/** A number of a sketched element, by its name in the dictionary. */
export type Attribute = readonly [name: string, value: number];

const places = (x: string, y: string, point: Iterable<number>): Attribute[] => {
  const at = toXoy(new Vector3(...point));
  return [
    [x, at.x],
    [y, at.y],
  ];
};

const sized = (name: string, size?: number): Attribute[] => (size ? [[name, size]] : []);

/** Where it lies in the sketch and how large it is. Nothing for what has no such numbers. */
export function attributesOf({ type, params }: Pick<ElementView, 'type' | 'params'>): readonly Attribute[] {
  const { position, centerPoint, radius, startPoint, endPoint, length } = params;
  if (type === ElementType.POINT || type === ElementType.POINTONCURVE)
    return position ? places('coordX', 'coordY', position) : [];
  if (type !== ElementType.CURVE) return [];
  if (centerPoint) return [...sized('radius', radius), ...places('centerX', 'centerY', centerPoint)];
  if (!startPoint || !endPoint) return [];
  return [
    ...sized('length', length),
    ...places('startX', 'startY', startPoint),
    ...places('endX', 'endY', endPoint),
  ];
}

/** The numbers of the selected element. There are none when several are selected. */
export function selectedAttributes(): readonly Attribute[] {
  const [selected, ...others] = selectionManager.selectedElements;
  return selected && others.length === 0 ? attributesOf(selected) : [];
}
