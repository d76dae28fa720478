import { Vector3 } from 'three';
import { isInView } from '../../handles/screenWays.ts';
import { scene } from '../../scene/currentScene.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { pixelSize } from '../../scene/viewportLayout.ts';
import { clearance, halfHeight, halfWidth, room } from './clearance.ts';

/** In pixels: a line of this length has room beside it for its number and for the next corner. */
const roomyLength = 80;
/** In pixels: so far from the end of a shorter one the number leaves room. The next corner of short lines lies in there. */
const nextCorner = 40;
/** In pixels: by how much further the number may stand from the start until it leaves that room. */
const steps = Array.from({ length: 50 }, (_, i) => 4 * i);
/** In eighths of a turn: which way the number goes instead where the view ends. */
const turns = [0, 1, -1, 2, -2, 3, -3, 4];

/**
 * Where the number of a short line leaves room for the next corner: on the outer side of the corner at its start, to which
 * the chain has come `along` another line.
 */
export function outsideStart(start: Vector3, end: Vector3, along = new Vector3()): Vector3 | undefined {
  const pixel = scene ? pixelSize(scene.camera) : 0;
  if (start.distanceTo(end) > roomyLength * pixel) return undefined;
  const forwards = end.clone().sub(start).normalize();
  const outwards = along.clone().sub(forwards);
  // A chain that goes straight on has no outer side.
  if (outwards.length() < 0.1) outwards.set(forwards.y, -forwards.x, 0);
  // An angle is a direction even while both ends are one point.
  const outside = Math.atan2(outwards.y, outwards.x);
  const places = turns.map(turn => {
    const angle = outside + (turn * Math.PI) / 4;
    const way = new Vector3(Math.cos(angle), Math.sin(angle));
    const placeAt = (further: number) => start.clone().addScaledVector(way, clearance(way) + further * pixel);
    return placeAt(steps.find(step => gapBetween(placeAt(step), end) >= nextCorner * pixel) ?? 0);
  });
  const isWhole = (place: Vector3) =>
    [-pixel, pixel].every(size =>
      isInView(fromXoy(new Vector3(halfWidth, halfHeight).multiplyScalar(size).add(place))),
    );
  return places.find(isWhole) ?? start;
}

/** From a point to the number that stands at `place`. */
function gapBetween(place: Vector3, { x, y }: Vector3): number {
  const pixel = scene ? pixelSize(scene.camera) : 0;
  const aside = Math.abs(place.x - x) - (halfWidth + room) * pixel;
  const above = Math.abs(place.y - y) - (halfHeight + room) * pixel;
  return Math.hypot(Math.max(0, aside), Math.max(0, above));
}
