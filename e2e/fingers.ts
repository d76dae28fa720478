import type { Locator, Page } from 'playwright-core';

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

/** Two quick taps on the middle of `target`, wherever it is by the time of the second. */
export async function doubleTap(page: Page, target: Locator): Promise<void> {
  const { x, y, width, height } = (await target.boundingBox()) ?? { x: 0, y: 0, width: 0, height: 0 };
  const session = await page.context().newCDPSession(page);
  const touchPoints = [{ x: x + width / 2, y: y + height / 2 }];
  const tap = () =>
    Promise.all([
      session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints }),
      session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] }),
    ]);
  await tap();
  await page.waitForTimeout(80);
  await tap();
  await page.waitForTimeout(400);
}
