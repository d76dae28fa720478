/*
 * Compares the script time of orbiting 1,000 bodies with that of one body holding the same patches
 * and edges, and reports the draw calls of a first frame. Each turn sets up its own workspace and
 * renderer, so no scene carries over.
 */
import type { Figure } from '../../../scripts/figure.ts';
import { quietTimes, timeOf } from '../../../scripts/ownTime.ts';
import { blindRenderer } from '../scene/blindRenderer.ts';
import { setDrawingRenderer } from '../scene/frames.ts';
import type { WorkspaceScene } from '../scene/WorkspaceScene.ts';
import { bodies, load, message } from './testBodies.ts';
import { emptyWorkspace } from './testPart.ts';

const FRAMES = 5000;

/** Turns the camera. */
function orbit({ camera, cameraControl }: WorkspaceScene): void {
  // 5000 steps of 0.01 radians make 50 radians, about eight full turns.
  for (let i = 0; i < FRAMES; i++) {
    camera.position.applyAxisAngle(camera.up, 0.01);
    cameraControl.dispatchEvent({ type: 'change', target: cameraControl } as never);
  }
}

/**
 * Overwritten by each turn, so the value reported comes from the last one run.
 */
let firstCalls = 0;

/** The script of turning the model, in milliseconds. */
function turn(model: Uint8Array): number {
  setDrawingRenderer(undefined);
  const scene = emptyWorkspace();
  const renderer = blindRenderer();
  setDrawingRenderer(renderer);
  load(model);
  scene.updateMatrixWorld();
  scene.render(true);
  firstCalls = renderer.info.render.calls;
  // Untimed, to keep one-time costs such as script warm-up out of the measured orbit.
  orbit(scene);
  return timeOf(() => orbit(scene));
}

export default async function (): Promise<Figure[]> {
  const many = bodies(1000);
  const whole = { patches: many.flatMap(body => body.patches), edges: many.flatMap(body => body.edges) };
  const models = [message([whole]), message(many)];
  const [one = 1, thousand = 0] = quietTimes(
    6,
    models.map(model => () => turn(model)),
  );
  return [
    {
      name: 'script of an orbit frame with 1,000 plain bodies, in frames of one',
      figure: thousand / one,
      limit: 3,
    },
    {
      name: 'draw calls of 1,000 plain bodies in the first frame',
      figure: firstCalls,
      limit: 10,
    },
  ];
}
