// The page of a part that can have a hundred dimensions more.
import { Vector3 } from 'three';
import { DimensionElement } from '../../src/workspace/model/annotations/DimensionElement.ts';
import { part } from './partStage.ts';
import { stage } from './stage.ts';

const kinds = ['Horizontal', 'Radius', 'Diameter', 'ANGLE'];

function makeDimension(i: number): DimensionElement {
  const dimension = new DimensionElement();
  const [x, y, z] = [((i % 10) - 5) * 20, Math.floor(i / 10) * 15, 60];
  dimension.dimensionType = kinds[i % kinds.length] ?? '';
  dimension.params = {
    systemValue: dimension.dimensionType === 'ANGLE' ? 45 : 8 + i / 10,
    position: new Vector3(x + 8, y + 6, z),
    centerPnt: [x, y, z],
    geomPnts: [x, y, z, x + 8, y, z, x, y, z, x + 6, y + 6, z],
    refPlane: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, z],
  };
  dimension.buildObject3d();
  return dimension;
}

const dimensions = Array.from({ length: 100 }, (_, i) => makeDimension(i));

/** Waits until the frame is on the screen. */
function finish(): void {
  const gl = stage.renderer.getContext();
  gl.readPixels(0, 0, 1, 1, gl.RGBA, gl.UNSIGNED_BYTE, new Uint8Array(4));
}

export const dimensionStage = {
  async open(address: string): Promise<void> {
    await part.open(address);
    stage.scene.cameraTransition.arrive();
  },

  /** The time of a frame while the camera turns about the part, in milliseconds. */
  orbit(withDimensions: boolean): number {
    const { camera, cameraControl, entityGroup } = stage.scene;
    for (const { obj3d } of dimensions)
      if (obj3d && withDimensions) entityGroup.add(obj3d);
      else obj3d?.removeFromParent();
    stage.scene.updateMatrixWorld();
    stage.scene.render(true);
    finish();
    const start = performance.now();
    const frames = 10;
    for (let i = 0; i < frames; i += 1) {
      camera.position.applyAxisAngle(camera.up, 0.01);
      cameraControl.update();
      finish();
    }
    return (performance.now() - start) / frames;
  },
};
export type DimensionStage = typeof dimensionStage;
Object.assign(window, { dimensionStage });
