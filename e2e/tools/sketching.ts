// A finger that sketches.
import type { Page } from 'playwright-core';
import { type App, button } from '../app.ts';
import { fingers } from '../fingers.ts';
import { openWith, untilStill } from './openWith.ts';

export type Place = [x: number, y: number];

export const bar = (page: Page) => page.getByRole('navigation', { name: '草图' });

/** On the plane that is seen from above, its origin in the middle of the view. */
export async function sketchWith(app: App): Promise<Page> {
  const page = await openWith(app);
  await button(page, '草图').tap();
  await button(page, '上视基准面').tap();
  await bar(page).waitFor();
  // The camera turns to the plane.
  await untilStill(page);
  return page;
}

/** A finger comes down, moves in steps and lifts. */
export async function slide(page: Page, ...way: Place[]): Promise<void> {
  await (await fingers(page))(...way.map(place => [place]), []);
}
