import { Group, type Vector3 } from 'three';
import { CSS2DObject } from 'three/addons/renderers/CSS2DRenderer.js';
import { scene } from '../../scene/currentScene.ts';
import styles from './FollowerPointer.module.css';

/** Shows a follower where the followed co-editor points: a hand with the name under it. */
export class FollowerPointer {
  readonly pointerDomId: string;
  readonly pointerGroup = new Group();
  readonly followeeName: string;
  readonly followeeColor: string;
  readonly pointer: CSS2DObject;

  constructor(pointerDomId: string, followeeName: string, followeeColor = 'aliceblue') {
    this.pointerDomId = pointerDomId;
    this.followeeName = followeeName;
    this.followeeColor = followeeColor;
    this.pointer = new CSS2DObject(this.draw());
    this.pointer.name = 'followerPointer';
    // The finger's tip, in the middle of the upper edge, stands at the point.
    this.pointer.center.set(0.5, 0);
    this.pointer.userData.ref = this;
    this.pointerGroup.add(this.pointer);
    scene?.css2DGroup.add(this.pointerGroup);
  }

  updatePointerPos(position: Vector3): void {
    this.pointer.position.copy(position);
    this.pointerGroup.updateMatrixWorld();
    scene?.render();
  }

  dispose(): void {
    this.pointerGroup.remove(this.pointer);
    this.pointerGroup.removeFromParent();
    scene?.render();
  }

  private draw(): HTMLElement {
    const label = document.createElement('div');
    label.id = this.pointerDomId;
    label.className = styles.pointer ?? '';
    label.style.color = this.followeeColor;
    const hand = document.createElement('i');
    label.append(hand, this.followeeName);
    return label;
  }
}
