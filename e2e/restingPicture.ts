// A model that moved on a slow machine gets its smooth edges only when it has rested for some frames. So pictures wait
// until nothing is drawn any more.
import type { Page } from 'playwright-core';

declare global {
  interface Window {
    drawings?: number;
  }
}

/** In frames. */
const rest = 15;

/** To be run in the page before its own scripts. */
export function countDrawings(): void {
  const { prototype } = WebGL2RenderingContext;
  const { clear } = prototype;
  // Every drawing of the model begins with it.
  prototype.clear = function (mask) {
    window.drawings = (window.drawings ?? 0) + 1;
    clear.call(this, mask);
  };
}

export function picturesWaitForRest(page: Page): void {
  const take = page.screenshot.bind(page);
  page.screenshot = async options => {
    await untilAtRest(page);
    return take(options);
  };
}

export const untilAtRest = (page: Page) => page.evaluate(framesWithoutDrawing, rest);

function framesWithoutDrawing(frames: number): Promise<void> {
  return new Promise(done => {
    let before = window.drawings;
    let still = 0;
    const look = () => {
      still = window.drawings === before ? still + 1 : 0;
      before = window.drawings;
      if (still < frames) requestAnimationFrame(look);
      else done();
    };
    requestAnimationFrame(look);
  });
}
