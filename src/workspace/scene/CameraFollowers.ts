import type { Group, OrthographicCamera } from 'three';
import { eventBus } from '../../common/eventBus.ts';
import { pixelSize } from './viewportLayout.ts';

declare module 'three/src/core/Object3D.js' {
  interface Object3D {
    /** Leads from a display object of the handle group to its handle. */
    handleRef?: { update(): void };
  }
}

/** Keeps what has a constant size on the screen in step with the camera: the model itself is never touched. */
export class CameraFollowers {
  private readonly camera: OrthographicCamera;
  private readonly handles: Group;
  private pixel?: number;

  constructor(camera: OrthographicCamera, handles: Group) {
    this.camera = camera;
    this.handles = handles;
  }

  update(): void {
    const { camera } = this;
    // The renderer does this only with the next frame.
    camera.updateMatrixWorld();
    eventBus.emit('cameraChangeUpdate', camera);
    for (const { handleRef } of this.handles.children) handleRef?.update();
    const pixel = pixelSize(camera);
    if (pixel === this.pixel) return;
    this.pixel = pixel;
    eventBus.emit('zoomChange', camera);
  }
}
