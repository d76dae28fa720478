import {
  type Box3,
  type BufferGeometry,
  type Group,
  type Intersection,
  Object3D,
  type Raycaster,
} from 'three';
import { BoxIndex } from '../../scene/picking/BoxIndex.ts';
import { rayTest } from '../../scene/picking/rayTest.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { boxAround } from './boxAround.ts';

/** A face, edge or vertex. */
export interface BodyPiece extends Element {
  /** Where it lies: lists of points, three numbers each. */
  readonly points: readonly ArrayLike<number>[];
}

/**
 * Stands in the pick list for all pieces of a body. A ray that passes the body looks for pieces near it, and only
 * those get the display objects that are tested.
 */
export class BodyPick extends Object3D {
  private readonly body: Group;
  private readonly elements: readonly Element[];
  private pieces: readonly BodyPiece[] = [];
  private boxes: BoxIndex | null = null;
  private whole: BoxIndex | null = null;

  constructor(body: Group, elements: readonly Element[]) {
    super();
    this.body = body;
    this.elements = elements;
  }

  override raycast(raycaster: Raycaster, hits: Intersection[]): void {
    const { Line, Points } = raycaster.params;
    const near = Math.max(Line.threshold, Points.threshold);
    this.whole ??= new BoxIndex(1, (_, box) => growByChildren(box, this.body));
    this.whole.along(raycaster.ray, near, () => {
      this.boxes ??= this.indexPieces();
      this.boxes.along(raycaster.ray, near, i => {
        const piece = this.pieces[i];
        if (piece?.active && piece.obj3d) rayTest(piece.obj3d, raycaster, hits);
      });
    });
  }

  private indexPieces(): BoxIndex {
    this.pieces = this.elements.filter(
      (element): element is BodyPiece => element.piece && 'points' in element,
    );
    return new BoxIndex(this.pieces.length, (i, box) => boxAround(this.pieces[i]?.points ?? [], box));
  }
}

function growByChildren(box: Box3, { children }: Object3D): void {
  box.makeEmpty();
  for (const { geometry } of children as (Object3D & { geometry?: BufferGeometry })[]) {
    if (!geometry) continue;
    if (!geometry.boundingBox) geometry.computeBoundingBox();
    if (geometry.boundingBox) box.union(geometry.boundingBox);
  }
}
