import { useState } from 'react';
import { useDelay } from '../../../common/useDelay.ts';
import { runningCommand } from '../../commands/runningCommand.ts';
import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import { letThrough } from '../../scene/picking/canMean.ts';

/** In milliseconds. Whoever goes on sooner has taken aim before the button moved. */
const aimTime = 800;

/**
 * Tells whether the buttons stand raised. They follow what is wanted only when nobody has just pressed one: a finger that
 * is still on it, or goes on counting there, would miss it. The function is to be called with each press.
 */
export function useStillButtons(isWantedRaised: boolean): [isRaised: boolean, press: () => void] {
  const [isRaised, setRaised] = useState(isWantedRaised);
  const [isPressed, setPressed] = useState(false);
  const later = useDelay();
  if (!isPressed && isRaised !== isWantedRaised) setRaised(isWantedRaised);
  const press = () => {
    setPressed(true);
    later(aimTime, () => setPressed(false));
  };
  return [isRaised, press];
}

/** For the buttons beside the prompt, which begin anew where they move. */
export function keepAim(element: HTMLElement): () => void {
  letThrough(element);
  const isRunning = runningCommand.watch();
  let isPressed = false;
  element.onclick = () => {
    isPressed = true;
    setTimeout(() => {
      isPressed = false;
    });
  };
  return () => {
    // Nobody can mean what he hasn't seen, and whoever has just pressed a button goes on to something else.
    if (element.inert || isPressed || !isRunning()) return;
    const places = Array.from(element.querySelectorAll('button'), button => button.getBoundingClientRect());
    pressFrom(places, element.parentElement);
  };
}

/**
 * A finger that soon comes down where one of the buttons stood presses it, or nothing if it has gone for good: it never
 * meant to draw there.
 */
function pressFrom(places: readonly DOMRect[], prompt: HTMLElement | null): void {
  let aimed = -1;
  let timer: ReturnType<typeof setTimeout>;
  const forgetLater = () => {
    clearTimeout(timer);
    timer = setTimeout(forget, aimTime);
  };
  const forget = runningCommand.whileRunning(
    claimGestures('handle', {
      press({ clientX: x, clientY: y }) {
        aimed = places.findIndex(
          ({ left, right, top, bottom }) => x > left && x < right && y > top && y < bottom,
        );
        // Whoever counts goes on where he began.
        if (aimed >= 0) forgetLater();
        return aimed >= 0;
      },
      lift({ isTap }) {
        if (isTap) prompt?.querySelectorAll('button')[aimed]?.click();
      },
    }),
  );
  forgetLater();
}
