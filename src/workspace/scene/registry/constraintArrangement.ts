import { MathUtils, Vector3 } from 'three';
import { sceneAccess } from '../sceneAccess.ts';
import type { ElementId, Triple } from '../types.ts';
import type { Element } from './Element.ts';
import { SceneBoundingBox } from './sceneBoundingBox.ts';

/** A constraint of the edited sketch, shown as an icon beside its geometry. */
export interface ConstraintView extends Element {
  /** The point of the geometry that the icon belongs to. */
  position: Triple;
  /** The direction in which the icon stands off. */
  offsetVector: Triple;
  geometries: readonly { geoId: ElementId }[];
  setPosition(point: Vector3): void;
}

/** Icons that would stand at the same point form a stack; this is a place in it. */
export interface Arrangement {
  offsetNumber: number;
  /** Shared by the whole stack. */
  arrangeDirection: Vector3;
}

export function arrangeConstraints(
  constraints: Iterable<ConstraintView>,
  sketchNorm: Vector3,
): Map<ElementId, Arrangement> {
  const places = new Map<ElementId, Arrangement>();
  const stacks = new Map<string, Arrangement>();
  for (const constraint of [...constraints].sort((a, b) => Number(a.id) - Number(b.id))) {
    const offset = new Vector3(...constraint.offsetVector);
    const stack = offset
      .clone()
      .add(new Vector3(...constraint.position))
      .toArray()
      .map(coordinate => coordinate.toFixed(6))
      .join();
    const below = stacks.get(stack);
    const place = below
      ? { ...below, offsetNumber: below.offsetNumber + 1 }
      : { offsetNumber: 0, arrangeDirection: sketchNorm.clone().cross(offset).normalize() };
    stacks.set(stack, place);
    places.set(constraint.id, place);
  }
  return places;
}

/** A mirrored outline has an icon at the axis for each of its curves. A longer column would hide the part. */
const columnHeight = 4;

/** An icon keeps its distance on the screen, whatever the zoom. */
export function constraintPosition(
  { position, offsetVector }: ConstraintView,
  { offsetNumber, arrangeDirection }: Arrangement,
): Vector3 {
  const step = MathUtils.clamp(15 / (sceneAccess?.camera.zoom ?? 1), 0, SceneBoundingBox.getBoundBoxSize());
  return new Vector3(...position)
    .addScaledVector(new Vector3(...offsetVector), step * (1 + Math.floor(offsetNumber / columnHeight)))
    .addScaledVector(arrangeDirection, step * (offsetNumber % columnHeight));
}
