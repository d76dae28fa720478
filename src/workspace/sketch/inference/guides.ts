import { Vector3 } from 'three';
import { scene } from '../../scene/currentScene.ts';
import { fromXoy, toXoy } from '../../scene/sketchPlane/frame.ts';
import { computTangentPnts, isEqualPoint } from '../../scene/sketchPlane/lines.ts';
import { isPntOnArc } from '../../scene/sketchPlane/membership.ts';
import type { ElementView, Triple } from '../../scene/types.ts';
import type { Shape } from '../preview/shapes.ts';
import { candidateOf } from './candidates.ts';

/**
 * Dashed lines through a point, from one border of the view to the other: along and across a curve that starts or ends
 * there, else tangent to it and through its centre.
 */
export const guidesFrom = (point: Vector3, curve: ElementView) =>
  linesThrough(point, directionsAt(point, curve));

/** Along a direction and across it. */
export const guidesAlong = (point: Vector3, along: Vector3) =>
  linesThrough(point, [along.clone(), new Vector3(-along.y, along.x)]);

function linesThrough(point: Vector3, directions: readonly Vector3[]): Shape {
  const { camera } = scene ?? {};
  if (!camera) return {};
  const reach = (camera.right - camera.left + camera.top - camera.bottom) / camera.zoom;
  return {
    dashes: directions
      .filter(direction => direction.lengthSq() > 0)
      .map(direction => {
        const way = direction.setLength(reach);
        return [point.clone().sub(way), point.clone().add(way)];
      }),
  };
}

function directionsAt(point: Vector3, curve: ElementView): Vector3[] {
  const { line, round } = candidateOf(curve);
  const { startPoint, endPoint, startVector, endVector } = curve.params;
  const isAt = (end?: Triple) => end !== undefined && isEqualPoint(toXoy(new Vector3(...end)), point);
  const tangent = isAt(startPoint) ? startVector : isAt(endPoint) ? endVector : undefined;
  const along = line
    ? line[1].clone().sub(line[0])
    : tangent && toXoy(new Vector3(...tangent).add(fromXoy(new Vector3())));
  if (along) return [along, new Vector3(-along.y, along.x)];
  if (!round) return [];
  const touching = computTangentPnts(point, round.center, round.radius).filter(
    touch => !round.isArc || isPntOnArc(fromXoy(touch), curve),
  );
  return [...touching, round.center].map(end => end.clone().sub(point));
}
