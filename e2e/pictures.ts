// Compares pictures with earlier ones that somebody has looked at. Those are kept under e2e/pictures/. Delete one
// that has changed for a good reason: the next run draws it anew.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import pixelmatch from 'pixelmatch';
import { PNG } from 'pngjs';
import { expect } from 'vitest';

/** One pixel in `tolerance` may differ, since edges fall a little differently on another machine. */
export function expectPicture(bytes: Buffer, name: string, tolerance = 200): void {
  const kept = `e2e/pictures/${name}.png`;
  if (!existsSync(kept)) {
    writeFileSync(kept, bytes);
    return;
  }
  const { count, picture } = difference(bytes, readFileSync(kept));
  if (count > (picture.width * picture.height) / tolerance) {
    mkdirSync('e2e/failures', { recursive: true });
    writeFileSync(`e2e/failures/${name}-now.png`, bytes);
    writeFileSync(`e2e/failures/${name}-difference.png`, PNG.sync.write(picture));
    expect.fail(`${name} differs in ${count} pixels: see e2e/failures/`);
  }
}

/** How many pixels differ, and where. */
export function difference(a: Buffer, b: Buffer): { count: number; picture: PNG } {
  const [now, before] = [PNG.sync.read(a), PNG.sync.read(b)];
  const { width, height } = now;
  expect([width, height]).toEqual([before.width, before.height]);
  const picture = new PNG({ width, height });
  const count = pixelmatch(now.data, before.data, picture.data, width, height, { threshold: 0.15 });
  return { count, picture };
}
