import { tweens } from './camera/tweens.ts';
import { scene } from './currentScene.ts';

/** Moves camera and tweens on in every frame until the function that it returns is called. It draws nothing. */
export function startFrameLoop(): () => void {
  let request = 0;
  const step = () => {
    request = requestAnimationFrame(step);
    scene?.cameraControl.update();
    tweens.update();
  };
  step();
  return () => cancelAnimationFrame(request);
}
