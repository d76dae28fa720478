import { stillness } from '../../../common/motion.ts';
import { scene } from '../../scene/currentScene.ts';
import { canvasGestures } from '../../scene/gestures/canvasGestures.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { canMean } from '../../scene/picking/canMean.ts';
import type { ViewTouch } from '../../scene/types.ts';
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
    canvasGestures.aimAt = undefined;
    // When the phone is turned or the keyboard opens, everything moves anyway.
    if (frame.screen !== screen) return;
    const now = modelIn(frame);
    canvasGestures.aimAt = aimAfterMove(before, now, frame);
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

/** A finger that was on its way by now is aimed at what showed `before`. Gives the place in the view where that is `now`. */
function aimAfterMove(before: Place, now: Place, { left, top }: Frame) {
  const since = performance.now();
  const growth = now.size / before.size;
  return ({ time, clientX: x, clientY: y }: GestureEvent): ViewTouch | undefined => {
    if (canMean(since, time)) return undefined;
    return {
      locationX: now.x - left + (x - before.x) * growth,
      locationY: now.y - top + (y - before.y) * growth,
    };
  };
}

type Frame = { left: number; top: number; screen: string };
type Place = { x: number; y: number; size: number };

function frameOf(view: HTMLElement): Frame {
  const { left, top } = view.getBoundingClientRect();
  return { left, top, screen: `${innerWidth} ${innerHeight}` };
}

/** Where the point about which the model turns is on the screen, and how large the model looks. */
function modelIn({ left, top }: Frame): Place {
  if (!scene) return { x: left, y: top, size: 1 };
  const { x, y } = scene.worldToScreen(scene.cameraControl.target);
  return { x: x + left, y: y + top, size: 1 / pixelSize(scene.camera) };
}
