import type { Group, Object3D } from 'three';
import { joinRepeated, releaseInstanced } from './joinRepeated.ts';

/**
 * Draws what is selected. A sub-assembly may have thousands of parts, each with a look of its own. Only the renderer sees
 * them joined.
 */
export class JoinedSelection {
  private readonly selected: Group;
  private shown: readonly Object3D[] = [];
  private isChanged = false;

  constructor(selected: Group) {
    this.selected = selected;
    selected.addEventListener('childadded', this.lookAgain);
    selected.addEventListener('childremoved', this.lookAgain);
  }

  /** To be called when a selected object may look different or stand elsewhere. */
  readonly lookAgain = () => {
    this.isChanged = true;
  };

  draw(render: () => void): void {
    const { children } = this.selected;
    if (this.isChanged) {
      this.dispose();
      this.shown = joinRepeated(children.flatMap(piecesOf));
      this.isChanged = false;
    }
    this.selected.children = this.shown as Object3D[];
    try {
      render();
    } finally {
      this.selected.children = children;
    }
  }

  dispose(): void {
    releaseInstanced(this.shown);
    this.shown = [];
    this.lookAgain();
  }
}

/** The faces and lines of a body. Looks that hold groups or sprites change with the camera, so they stay whole. */
const piecesOf = (look: Object3D): readonly Object3D[] =>
  'isGroup' in look && look.visible && look.children.every(isPiece) ? look.children : [look];

const isPiece = (object: Object3D) => 'isMesh' in object || 'isLineSegments' in object;
