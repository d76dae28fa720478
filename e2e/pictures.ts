// Pictures that only the eye could judge once: they are kept under e2e/pictures/ and compared with tolerance.
// A picture that has changed for a good reason is deleted; the next run draws it anew.
import { existsSync, mkdirSync, readFileSync, writeFileSync } from 'node:fs';
import pixelmatch from 'pixelmatch';
import { PNG } from 'pngjs';
import { expect } from 'vitest';

/** Up to one pixel in `tolerance` may differ: edges fall a little differently on another machine. */
export function expectPicture(bytes: Buffer, name: string, tolerance = 200): void {
  const kept = `e2e/pictures/${name}.png`;
  if (!existsSync(kept)) {
    writeFileSync(kept, bytes);
    return;
  }
  const [now, before] = [PNG.sync.read(bytes), PNG.sync.read(readFileSync(kept))];
  expect([now.width, now.height]).toEqual([before.width, before.height]);
  const difference = new PNG({ width: now.width, height: now.height });
  const count = pixelmatch(now.data, before.data, difference.data, now.width, now.height, {
    threshold: 0.15,
  });
  if (count > (now.width * now.height) / tolerance) {
    mkdirSync('e2e/failures', { recursive: true });
    writeFileSync(`e2e/failures/${name}-now.png`, bytes);
    writeFileSync(`e2e/failures/${name}-difference.png`, PNG.sync.write(difference));
    expect.fail(`${name} differs in ${count} pixels: see e2e/failures/`);
  }
}
