import type { Object3D } from 'three';
import { scene } from '../scene/currentScene.ts';
import { releaseGeometries } from '../scene/registry/Element.ts';
import { runningCommand } from './runningCommand.ts';

/** What the user drags in the model to change a value. `obj3d` leads back to it, so that it follows the camera. */
export interface Handle {
  readonly obj3d: Object3D;
  dispose(): void;
}

/** Shows a handle until the running command ends. */
export function addHandle(handle: Handle): void {
  const { obj3d } = handle;
  scene?.handleGroup.add(obj3d);
  runningCommand.whileRunning(() => {
    obj3d.removeFromParent();
    releaseGeometries(obj3d);
    handle.dispose();
  });
}
