import { tweens } from './camera/tweens.ts';
import { scene } from './currentScene.ts';

/** Moves camera and tweens on in every frame until the function that it returns is called. It draws nothing. */
export function startFrameLoop(): () => void {
  let request = 0;
  const step = (time: number) => {
    request = requestAnimationFrame(step);
    scene?.update(time);
    tweens.update();
  };
  step(performance.now());
  return () => cancelAnimationFrame(request);
}
