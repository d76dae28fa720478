import type { Object3D, OrthographicCamera } from 'three';
import { eventBus } from '../../common/eventBus.ts';
import { selectionManager } from './registry/selectionManager.ts';
import type { SceneGroups } from './sceneGroups.ts';
import { pixelSize } from './viewportLayout.ts';

declare module 'three/src/core/Object3D.js' {
  interface Object3D {
    /** Leads from a display object of the handle group to its handle. */
    handleRef?: { update(): void };
  }
}

/** Elements and the shapes of sketch previews. */
interface Attenuated {
  pointSize?: number;
  gapSize?: number;
  attenuateSize?(camera: OrthographicCamera, pointSize?: number, gapSize?: number): void;
}
const elementOf = (object: Object3D) => object.elementRef as Attenuated | undefined;

/** Keeps what has a constant size on the screen in step with the camera. The model itself stays untouched. */
export class CameraFollowers {
  private readonly camera: OrthographicCamera;
  private readonly groups: SceneGroups;
  private pixel?: number;

  constructor(camera: OrthographicCamera, groups: SceneGroups) {
    this.camera = camera;
    this.groups = groups;
  }

  /** Tells whether something in the model has another size or place now. */
  update(): boolean {
    const { camera, groups } = this;
    // The renderer would do this only for the next frame.
    camera.updateMatrixWorld();
    eventBus.emit('cameraChangeUpdate', camera);
    for (const child of groups.selectGroup.children)
      if (child.children[0] && 'isSprite' in child.children[0]) selectionManager.attenuateSize(camera, child);
    for (const { handleRef } of groups.handleGroup.children) handleRef?.update();
    for (const child of groups.tempGroup.children) this.fitPreview(child);
    const pixel = pixelSize(camera);
    if (pixel === this.pixel) return false;
    this.pixel = pixel;
    eventBus.emit('attenuateSize', camera);
    return true;
  }

  private fitPreview(preview: Object3D): void {
    const element = elementOf(preview);
    if (element) {
      element.attenuateSize?.(this.camera);
      return;
    }
    for (const child of preview.children) {
      const part = elementOf(child);
      part?.attenuateSize?.(this.camera, part.pointSize, part.gapSize);
    }
  }
}
