import type { Object3D } from 'three';
import { scene } from '../scene/currentScene.ts';
import { RenderOrder } from '../scene/enums.ts';
import { claimGestures } from '../scene/gestures/canvasGestures.ts';
import type { GestureTaker } from '../scene/gestures/GestureTaker.ts';
import { releaseGeometries } from '../scene/registry/Element.ts';
import type { End } from '../scene/workspaceLife.ts';
import { runningCommand } from './runningCommand.ts';

/**
 * What the user drags in the model to change a value. It is asked before the tools and the camera whether it wants a
 * gesture.
 */
export interface Handle extends GestureTaker {
  readonly obj3d: Object3D;
  /** The camera has moved: a handle keeps its size on the screen. */
  update(): void;
  dispose(): void;
}

/** Shows a handle until the running command ends or, earlier, until the result is called. */
export function addHandle(handle: Handle): End {
  const { obj3d } = handle;
  obj3d.handleRef = handle;
  scene?.handleGroup.add(obj3d);
  // The selection would cover it otherwise.
  obj3d.renderOrder = RenderOrder.highlight + 1;
  handle.update();
  const unclaim = claimGestures('handle', handle);
  return runningCommand.whileRunning(() => {
    unclaim();
    obj3d.removeFromParent();
    releaseGeometries(obj3d);
    handle.dispose();
  });
}
