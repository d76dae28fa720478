import type { Figure } from '../../../scripts/figure.ts';
import { blindRenderer } from '../scene/blindRenderer.ts';
import { setDrawingRenderer } from '../scene/frames.ts';
import type { WorkspaceScene } from '../scene/WorkspaceScene.ts';
import { type Body, bodies, load, message } from './testBodies.ts';
import { emptyWorkspace } from './testPart.ts';

const FRAMES = 400;

/** The script of a frame while the camera turns, in milliseconds. */
function orbit({ camera, cameraControl }: WorkspaceScene): number {
  const start = performance.now();
  for (let i = 0; i < FRAMES; i++) {
    camera.position.applyAxisAngle(camera.up, 0.01);
    cameraControl.dispatchEvent({ type: 'change', target: cameraControl } as never);
  }
  return (performance.now() - start) / FRAMES;
}

/** In the best of many rounds, which nothing else on the machine has disturbed. */
async function frameOf(model: readonly Body[]): Promise<number> {
  setDrawingRenderer(undefined);
  const scene = emptyWorkspace();
  setDrawingRenderer(blindRenderer());
  load(message(model));
  scene.updateMatrixWorld();
  scene.render(true);
  // What can be drawn together is put together as soon as the user rests.
  await new Promise(done => setTimeout(done, 2000));
  return Math.min(...Array.from({ length: 20 }, () => orbit(scene)));
}

export default async function (): Promise<Figure[]> {
  const many = bodies(1000);
  const whole = { patches: many.flatMap(body => body.patches), edges: many.flatMap(body => body.edges) };
  const [one, thousand] = [await frameOf([whole]), await frameOf(many)];
  if (process.env.VERBOSE) console.log(one, thousand);
  return [
    {
      name: 'script of an orbit frame with 1,000 plain bodies, in frames of one',
      figure: thousand / one,
      limit: 3,
    },
  ];
}
