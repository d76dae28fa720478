import { expect, it } from 'vitest';
import { Recent } from './Recent.ts';

it('drops what nobody has wanted for the longest time, and holds even what is larger than its room', () => {
  const made: string[] = [];
  const recent = new Recent<string, string>(10, thing => thing.length);
  const want = (...things: string[]) => {
    made.length = 0;
    for (const thing of things)
      recent.of(thing, () => {
        made.push(thing);
        return thing;
      });
    return made.join(' ');
  };
  expect(want('aaaa', 'bbbb', 'aaaa', 'cccc')).toBe('aaaa bbbb cccc');
  expect(want('cccc', 'aaaa', 'bbbb')).toBe('bbbb');
  expect(want('a thing of any size', 'a thing of any size', 'aaaa', 'bbbb')).toBe(
    'a thing of any size aaaa bbbb',
  );
  expect(want('aaaa', 'bbbb')).toBe('');
});
