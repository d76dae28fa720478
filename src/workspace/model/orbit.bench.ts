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

/** The best of many rounds, because that one was disturbed least. */
function frameOf(model: readonly Body[]): { time: number; firstCalls: number } {
  setDrawingRenderer(undefined);
  const scene = emptyWorkspace();
  const renderer = blindRenderer();
  setDrawingRenderer(renderer);
  load(message(model));
  scene.updateMatrixWorld();
  scene.render(true);
  const firstCalls = renderer.info.render.calls;
  return { time: Math.min(...Array.from({ length: 20 }, () => orbit(scene))), firstCalls };
}

export default async function (): Promise<Figure[]> {
  const many = bodies(1000);
  const whole = { patches: many.flatMap(body => body.patches), edges: many.flatMap(body => body.edges) };
  const [one, thousand] = [frameOf([whole]), frameOf(many)];
  if (process.env.VERBOSE) console.log(one, thousand);
  return [
    {
      name: 'script of an orbit frame with 1,000 plain bodies, in frames of one',
      figure: thousand.time / one.time,
      limit: 3,
    },
    { name: 'draw calls of 1,000 plain bodies in the first frame', figure: thousand.firstCalls, limit: 10 },
  ];
}
