import type { Page } from 'playwright-core';

type Place = [x: number, y: number];

/** Plays steps of a touch: the places of all fingers that are down, none for the end. */
export async function fingers(page: Page) {
  const session = await page.context().newCDPSession(page);
  return async (...steps: (Place[] | 'cancelled')[]) => {
    let down = 0;
    for (const step of steps) {
      const places = step === 'cancelled' ? [] : step;
      const moved = places.length > down ? 'touchStart' : places.length < down ? 'touchEnd' : 'touchMove';
      await session.send('Input.dispatchTouchEvent', {
        type: step === 'cancelled' ? 'touchCancel' : moved,
        touchPoints: places.map(([x, y], id) => ({ x, y, id })),
      });
      await page.waitForTimeout(50);
      down = places.length;
    }
  };
}
