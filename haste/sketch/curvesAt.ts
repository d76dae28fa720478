// What a user sees at a place of the sketch, worked out from what is drawn there, without the app's own picking.
import { Line3, Vector3 } from 'three';
import { CurveElement } from '../../src/workspace/model/elements/CurveElement.ts';
import { sketchManager } from '../../src/workspace/scene/registry/sketchManager.ts';
import { toXoy } from '../../src/workspace/scene/sketchPlane/frame.ts';
import type { Place } from './stage.ts';

/** In pixels. */
const reach = 20;

/** For each curve that runs there, whether an end of it lies there. */
export function curvesAt([x, y]: Place): string[] {
  const at = new Vector3(x, y);
  const isNear = (point?: Vector3) => point !== undefined && point.distanceTo(at) < reach;
  return sketchManager.elementList
    .flatMap(element => {
      const line = element instanceof CurveElement ? lineOf(element) : [];
      const runsHere = line.some((point, i) => isNear(closest(at, line[i - 1] ?? point, point)));
      return runsHere ? (isNear(line[0]) || isNear(line.at(-1)) ? 'end' : 'curve') : [];
    })
    .sort();
}

const closest = (at: Vector3, from: Vector3, to: Vector3) =>
  new Line3(from, to).closestPointToPoint(at, true, new Vector3());

const lineOf = ({ shapes }: CurveElement): Vector3[] =>
  shapes.flatMap(({ attributes: { position } }) =>
    Array.from({ length: position?.count ?? 0 }, (_, i) =>
      toXoy(new Vector3(position?.getX(i), position?.getY(i), position?.getZ(i))),
    ),
  );
