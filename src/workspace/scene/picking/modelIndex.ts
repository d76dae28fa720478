import { Box3, type BufferGeometry, type Intersection, type Object3D, type Raycaster } from 'three';
import { ElementType } from '../enums.ts';
import { BoxIndex } from './BoxIndex.ts';
import { hitObjects } from './hitObjects.ts';

/** Elements of the model that stay where they are until the next message. Labels and planes follow the zoom. */
const stillTypes: ReadonlySet<ElementType | undefined> = new Set([
  ElementType.FACE,
  ElementType.EDGE,
  ElementType.VERTEX,
  ElementType.CURVE,
  ElementType.POINT,
  ElementType.SURFACE,
  ElementType.MESH,
]);

interface ModelIndex {
  length: number;
  still: readonly Object3D[];
  boxes: BoxIndex;
  others: readonly Object3D[];
}

/** A closed document's list takes its index along. */
const indexes = new WeakMap<readonly Object3D[], ModelIndex>();

/**
 * Tests the open model's pick list when the objects begin with it, and gives the place where the others start.
 * The list is indexed at the first tap after it has changed.
 */
export function testModelElements(
  list: readonly Object3D[],
  objects: readonly (Object3D | null | undefined)[],
  raycaster: Raycaster,
  hits: Intersection[],
): number {
  const last = list.length - 1;
  if (last < 0 || objects[0] !== list[0] || objects[last] !== list[last]) return 0;
  let index = indexes.get(list);
  if (index?.length !== list.length) {
    index = indexModel(list);
    indexes.set(list, index);
  }
  const { still, boxes, others } = index;
  const { Line, Points } = raycaster.params;
  const near = [...others];
  boxes.along(raycaster.ray, Math.max(Line.threshold, Points.threshold), i =>
    near.push(still[i] as Object3D),
  );
  for (const object of near) if (object.visible) hitObjects(object, raycaster, hits);
  return list.length;
}

function indexModel(list: readonly Object3D[]): ModelIndex {
  const still: Object3D[] = [];
  const others: Object3D[] = [];
  for (const object of list) (stillTypes.has(object.elementRef?.type) ? still : others).push(object);
  const part = new Box3();
  const boxes = new BoxIndex(still.length, (i, box) => {
    box.makeEmpty();
    still[i]?.traverse((object: Object3D & { geometry?: BufferGeometry }) => {
      const { geometry, matrixWorld } = object;
      if (!geometry) return;
      if (!geometry.boundingBox) geometry.computeBoundingBox();
      if (geometry.boundingBox) box.union(part.copy(geometry.boundingBox).applyMatrix4(matrixWorld));
    });
  });
  return { length: list.length, still, boxes, others };
}
