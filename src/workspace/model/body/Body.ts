import {
  Box3,
  type BufferGeometry,
  Group,
  type Intersection,
  type Ray,
  type Raycaster,
  Vector3,
} from 'three';
import { ElementType } from '../../scene/enums.ts';
import { BoxIndex } from '../../scene/picking/BoxIndex.ts';
import { hitObjects } from '../../scene/picking/hitObjects.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { boxAround } from './boxAround.ts';

/** A face, edge or vertex. */
export interface BodyPiece extends Element {
  /** Where it lies: lists of points, three numbers each. */
  readonly points: readonly ArrayLike<number>[];
  /** Tells whether the ray may hit it within the distance. It can be wrong about a miss, but never about a hit. */
  isNear(ray: Ray, distance: number): boolean;
}

/**
 * The display object of a body, which stands in the pick list for all its pieces. Only a piece that the ray meets gets
 * a display object of its own, by which the tap knows it.
 */
export class Body extends Group {
  private readonly elements: readonly Element[];
  private pieces: readonly BodyPiece[] = [];
  private boxes: BoxIndex | null = null;
  private whole: BoxIndex | null = null;
  private box: Box3 | null = null;

  constructor(elements: readonly Element[] = []) {
    super();
    this.elements = elements;
  }

  override get bodyBox(): Box3 {
    this.box ??= boxOfChildren(this);
    return this.box;
  }

  /** Returns false, because everything below has been tested already. */
  override raycast(raycaster: Raycaster, hits: Intersection[]): false {
    const { ray, params } = raycaster;
    const near = Math.max(params.Line.threshold, params.Points.threshold);
    this.whole ??= new BoxIndex(1, (_, box) => box.copy(this.bodyBox));
    this.whole.along(ray, near, () => {
      this.boxes ??= this.indexPieces();
      const met: BodyPiece[] = [];
      this.boxes.along(ray, near, i => {
        const piece = this.pieces[i];
        if (piece?.active && (piece.display || piece.isNear(ray, near))) met.push(piece);
      });
      const unseen = startsOfRings(met);
      for (const piece of met)
        if (piece.obj3d && !unseen.has(piece)) hitObjects(piece.obj3d, raycaster, hits);
    });
    return false;
  }

  private indexPieces(): BoxIndex {
    this.pieces = this.elements.filter(
      (element): element is BodyPiece => element.piece && 'points' in element,
    );
    return new BoxIndex(this.pieces.length, (i, box) => boxAround(this.pieces[i]?.points ?? [], box));
  }
}

/** The rim of a hole begins and ends at a vertex, too. Nobody sees a corner there, unless another edge ends at it. */
function startsOfRings(pieces: readonly Element[]): ReadonlySet<unknown> {
  const edges = pieces.filter(({ type }) => type === ElementType.EDGE);
  const corners = new Set<unknown>(edges.filter(edge => !isRing(edge)).flatMap(edge => edge.topoRelations));
  const ends = edges.flatMap(edge => edge.topoRelations);
  return new Set(ends.filter(end => !corners.has(end)));
}

/** A rim consists of chords, which turn a little where it closes. The outline of a wing has a corner there. */
function isRing({ topoRelations: [start, end = start], params }: Element): boolean {
  if (start !== end) return false;
  const { startVector, endVector } = params;
  const turn = startVector && endVector ? new Vector3(...startVector).angleTo(new Vector3(...endVector)) : 0;
  return turn < Math.PI / 4;
}

function boxOfChildren({ children }: Body): Box3 {
  const box = new Box3();
  for (const { geometry } of children as (Group & { geometry?: BufferGeometry })[]) {
    if (!geometry) continue;
    if (!geometry.boundingBox) geometry.computeBoundingBox();
    if (geometry.boundingBox) box.union(geometry.boundingBox);
  }
  return box;
}
