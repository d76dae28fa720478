// For tests.
import { Vector3 } from 'three';
import { ElementType, GeomType } from '../scene/enums.ts';
import { sketchManager } from '../scene/registry/sketchManager.ts';
import { toXoy } from '../scene/sketchPlane/frame.ts';
import type { Triple } from '../scene/types.ts';

const round = (value: number) => Math.round(value * 10) / 10 + 0;

function place(point: Triple): string {
  const { x, y } = toXoy(new Vector3(...point));
  return `${round(x)},${round(y)}`;
}

/** What is drawn in the open sketch: lines by their ends, what is round by its radius and centre, and arcs by both. */
export const drawn = (): string[] =>
  sketchManager.elementList
    .flatMap(({ type, params }) => {
      if (type !== ElementType.CURVE) return [];
      const { startPoint, endPoint, centerPoint, radius } = params;
      const points = [centerPoint, ...(params.type === GeomType.CIRCLE ? [] : [startPoint, endPoint])];
      return [radius ? `R${round(radius)}` : [], points.flatMap(point => (point ? place(point) : []))]
        .flat()
        .join(' ');
    })
    .sort();
