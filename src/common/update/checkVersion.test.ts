import { expect, test } from 'vitest';
import { compareVersions } from './checkVersion.ts';

test.each([
  ['1.2.3', '1.2.3', undefined],
  ['1.2.3', '1.2.7', undefined],
  ['1.2.3', '1.2.8', 'second'],
  ['1.2.3', '1.3.0', 'second'],
  ['1.9.9', '2.0.0', 'main'],
  ['2.0.0', '1.9.9', undefined],
  ['1.2', '1.2.9', undefined],
  ['1.2', '1.3.0', 'second'],
])('installed %s, newest %s: %s', (installed, latest, offer) => {
  expect(compareVersions(installed, latest)).toBe(offer);
});
