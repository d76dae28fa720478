import type { Locator, Page } from 'playwright-core';

type Place = [x: number, y: number];

/** The places of all fingers that are down, none for the end. */
export type Step = Place[] | 'cancelled';

/** A user touches only what he has seen. A panel that has just opened makes the view smaller with the next picture. */
export const nextPicture = (page: Page) =>
  page.evaluate(() => new Promise(done => requestAnimationFrame(() => requestAnimationFrame(done))));

/** Plays steps of a touch. The next call goes on with the fingers that are down. */
export async function fingers(page: Page) {
  const session = await page.context().newCDPSession(page);
  let down = 0;
  return async (...steps: Step[]) => {
    // The click of a tap before may still be on its way. A real finger never overtakes it.
    await nextPicture(page);
    const start = Date.now() / 1000;
    for (const [place, step] of steps.entries()) {
      const places = step === 'cancelled' ? [] : step;
      const moved = places.length > down ? 'touchStart' : places.length < down ? 'touchEnd' : 'touchMove';
      await session.send('Input.dispatchTouchEvent', {
        type: step === 'cancelled' ? 'touchCancel' : moved,
        touchPoints: places.map(([x, y], id) => ({ x, y, id })),
        // However late a busy machine is, the page sees a double tap as one.
        timestamp: start + place / 20,
      });
      await page.waitForTimeout(50);
      down = places.length;
    }
  };
}

/** A finger that is still moving when it lifts. */
export async function flick(page: Page, ...way: Place[]): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const start = Date.now() / 1000;
  for (const [step, place] of [...way, undefined].entries())
    await session.send('Input.dispatchTouchEvent', {
      type: place === undefined ? 'touchEnd' : step > 0 ? 'touchMove' : 'touchStart',
      touchPoints: place ? [{ x: place[0], y: place[1] }] : [],
      timestamp: start + step / 50,
    });
}

/** On the middle of `target`, wherever that is by the time of the second tap. */
export const doubleTap = async (page: Page, target: Locator) => doubleTapAt(page, await middleOf(target));

export const doubleTapAt = (page: Page, place: Place) => taps(page, 130, place, place);

/** One after the other, so many ms apart on any machine. */
export async function taps(page: Page, pause: number, ...places: Place[]): Promise<void> {
  const session = await page.context().newCDPSession(page);
  const start = Date.now() / 1000;
  for (const [i, [x, y]] of places.entries()) {
    const touchPoints = [{ x, y }];
    const timestamp = start + (i * pause) / 1000;
    await session.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp });
    await session.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [], timestamp });
    await page.waitForTimeout(Math.max(200, pause));
  }
}

/** A long press on the middle of `target`. */
export async function hold(page: Page, target: Locator): Promise<void> {
  const place = await middleOf(target);
  const touch = await fingers(page);
  await touch(...Array.from({ length: 9 }, () => [place]), []);
}

/** The button that lies where `row` was, as soon as the rows beside it have changed. */
export function pressedAfterChange(row: Element): Promise<string | undefined> {
  const { x, y, width, height } = row.getBoundingClientRect();
  const middle = [x + width / 2, y + height / 2] as const;
  return new Promise(resolve => {
    const look = () => resolve(document.elementFromPoint(...middle)?.closest('button')?.textContent);
    const changes = new MutationObserver(() => requestAnimationFrame(look));
    changes.observe(row.parentElement ?? row, { childList: true });
  });
}

async function middleOf(target: Locator): Promise<Place> {
  const box = await target.boundingBox();
  if (!box) throw new Error('nothing to touch');
  return [box.x + box.width / 2, box.y + box.height / 2];
}
