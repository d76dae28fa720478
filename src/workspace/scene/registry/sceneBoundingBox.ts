import { Box3, Vector3 } from 'three';
import { farther } from './reach.ts';
import { boxOfShown, visitShown } from './shownGeometries.ts';

/** Shared by all empty scenes, so it is never changed in place. */
const defaultBox = new Box3(new Vector3(-100, -100, -100), new Vector3(100, 100, 100));

/** The box around what the scene shows. The camera's fit and the sizes of handles and icons follow from it. */
export class SceneBox {
  bbox = defaultBox;
  private includesHidden = false;

  calcSceneBoundingBox(includeHidden = false): Box3 {
    this.includesHidden = includeHidden;
    const box = boxOfShown(includeHidden);
    // A sketch that holds a single point so far has no size to fit.
    if (box.min.equals(box.max)) box.expandByScalar(100);
    this.bbox = box.isEmpty() ? defaultBox : box;
    return this.getBoundBox();
  }

  getBoundBox(): Box3 {
    return this.bbox.clone();
  }

  /**
   * How far the shown model reaches from a point along each direction, forwards or backwards. The box itself reaches
   * further when it is seen from a corner, because its corners are empty.
   */
  reachFrom(point: Vector3, directions: readonly Vector3[]): number[] {
    const reached = directions.map(() => 0);
    visitShown(this.includesHidden, (geometry, place) => {
      for (const [i, direction] of directions.entries())
        reached[i] = farther(reached[i] ?? 0, geometry, place, point, direction);
    });
    return reached;
  }

  /** The length of the diagonal. */
  getBoundBoxSize(): number {
    return this.bbox.min.distanceTo(this.bbox.max);
  }

  /** Not called yet. */
  getSceneMaxSize(): number {
    return 2 * Math.max(this.bbox.max.length(), this.bbox.min.length());
  }

  dispose(): void {
    this.bbox = defaultBox;
  }
}

export const SceneBoundingBox = new SceneBox();
