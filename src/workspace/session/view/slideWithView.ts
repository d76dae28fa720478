import { stillness } from '../../../common/motion.ts';
import { scene } from '../../scene/currentScene.ts';
import { canvasGestures } from '../../scene/gestures/canvasGestures.ts';
import { canMean } from '../../scene/picking/canMean.ts';
import { pixelSize } from '../../scene/viewportLayout.ts';

/**
 * Gives the function that changes the view's size by `resize` whenever a panel beside it has come or gone. The model
 * then slides from its old place on the screen to the new one, so that the eye can follow.
 */
export function slideWithView(view: HTMLElement): (resize: () => void) => void {
  let frame = frameOf(view);
  return resize => {
    const before = modelIn(frame);
    const { screen } = frame;
    resize();
    frame = frameOf(view);
    // When the phone is turned or the keyboard opens, everything moves anyway.
    if (frame.screen !== screen) return;
    const now = modelIn(frame);
    const { left, top } = frame;
    const growth = now.size / before.size;
    const since = performance.now();
    canvasGestures.aimAt = ({ time, clientX: x, clientY: y }) => {
      if (canMean(since, time)) return undefined;
      return {
        locationX: now.x - left + (x - before.x) * growth,
        locationY: now.y - top + (y - before.y) * growth,
      };
    };
    if (stillness.matches) return;
    const transform = `translate(${before.x - now.x}px, ${before.y - now.y}px) scale(${before.size / now.size})`;
    const transformOrigin = `${now.x - frame.left}px ${now.y - frame.top}px`;
    for (const layer of view.children)
      layer.animate(
        [
          { transform, transformOrigin },
          { transform: 'none', transformOrigin },
        ],
        { duration: 300, easing: 'ease-out' },
      );
  };
}

type Frame = { left: number; top: number; screen: string };

function frameOf(view: HTMLElement): Frame {
  const { left, top } = view.getBoundingClientRect();
  return { left, top, screen: `${innerWidth} ${innerHeight}` };
}

/** Where the point about which the model turns is on the screen, and how large the model looks. */
function modelIn({ left, top }: Frame) {
  if (!scene) return { x: left, y: top, size: 1 };
  const { x, y } = scene.worldToScreen(scene.cameraControl.target);
  return { x: x + left, y: y + top, size: 1 / pixelSize(scene.camera) };
}
