// The sizes that a drawing tool shows, and that the user may type once the shape is there.
import { Vector3 } from 'three';
import { scene } from '../../scene/currentScene.ts';
import { GeomType } from '../../scene/enums.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import type { ElementId } from '../../scene/types.ts';
import { pixelSize } from '../../scene/viewportLayout.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { SketchCommands, type TypedValue, typed } from '../kernel/SketchCommands.ts';

export interface Size {
  title: string;
  /** What stands before the number: "R" for a radius. */
  sign?: string;
  value: number;
  unit?: 'mm' | '°';
  /** Where it stands in the sketch. */
  at: Vector3;
}

export interface Measure extends Size {
  /** The kernel knows only half of it, which no variable can drive. */
  onlyNumber?: boolean;
  /** Gives the typed value to what the tool has created. */
  drive(created: readonly ElementId[], value: TypedValue): KernelCommand;
}

/** Half of what a number takes on the screen, in pixels, with a little room around it. */
const [halfWidth, halfHeight, room] = [26, 13, 8];

/** How far a number stands from a line across `direction`, or from an end in it, without covering it. */
function clearance({ x, y }: Vector3): number {
  const pixels = halfWidth * Math.abs(x) + halfHeight * Math.abs(y) + room;
  return scene ? pixels * pixelSize(scene.camera) : 0;
}

/** `place` gives the number's place for any value: what the user types moves it. */
function measure(
  [from, to]: readonly [Vector3, Vector3],
  words: { title: string; sign: string },
  curve: number,
  place: (value: number) => Vector3,
): Measure {
  const value = from.distanceTo(to);
  return {
    ...words,
    value,
    at: place(value),
    drive: (created, wanted) => {
      const of = [{ id: created[curve] ?? 0, snap: 0, point: fromXoy(to) }] as const;
      const position = fromXoy(place(wanted.variableValue || value));
      return SketchCommands.createDimension({ of, position }, wanted);
    },
  };
}

/** Beyond the centre the number isn't under the finger that draws the rim. */
export const acrossFrom = (center: Vector3, rim: Vector3) => center.clone().multiplyScalar(2).sub(rim);

const directionOf = (from: Vector3, to: Vector3) => to.clone().sub(from).normalize();

/**
 * Nearer to the rim than to the centre, where other circles may have theirs, or behind the rim if there is no room
 * inside. `curve` tells which of the created ones it measures.
 */
export function radiusOf(center: Vector3, rim: Vector3, curve = 0): Measure {
  const outwards = directionOf(center, rim);
  const needed = clearance(outwards);
  const way = (radius: number) =>
    radius > 2 * needed ? Math.min((2 * radius) / 3, radius - needed) : radius + needed;
  return measure([center, rim], { title: '半径', sign: 'R' }, curve, radius =>
    center.clone().addScaledVector(outwards, way(radius)),
  );
}

/** For the circle around a polygon or within it, which comes with the edges. */
export function diameterOf(center: Vector3, rim: Vector3): Measure {
  const { drive, ...radius } = radiusOf(center, rim);
  const isCircle = (id: ElementId) => sketchManager.getElementById(id)?.params.type === GeomType.CIRCLE;
  return {
    ...radius,
    title: '直径',
    sign: 'Ø',
    value: 2 * radius.value,
    onlyNumber: true,
    drive: (created, { variableValue }) => drive(created.filter(isCircle), typed(variableValue / 2)),
  };
}

/** Beside the line, on the other side than `inside`. Without that it leaves the left to the signs of constraints. */
export function lengthOf(start: Vector3, end: Vector3, curve = 0, inside?: Vector3): Measure {
  const along = directionOf(start, end);
  const aside = new Vector3(along.y, -along.x);
  if (inside && inside.clone().sub(start).dot(aside) > 0) aside.negate();
  // Once the user types, the keyboard has made the view lower and its pixels larger.
  const gap = clearance(aside);
  return measure([start, end], { title: '长度', sign: '' }, curve, length =>
    start
      .clone()
      .addScaledVector(along, length / 2)
      .addScaledVector(aside, gap),
  );
}
