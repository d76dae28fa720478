import { expect, test } from 'vitest';
import { accessRightsText, grantedRights } from './sharing.ts';

test('readers are given neither export nor sharing on, whatever is ticked', () => {
  const all = { Copy: true, Export: true, Comment: true, Share: true };
  expect(grantedRights('Write', all)).toEqual(['Copy', 'Export', 'Comment', 'Share']);
  expect(grantedRights('Read', all)).toEqual(['Copy', 'Comment']);
  expect(accessRightsText(['Share', 'Embed', 'Copy'])).toBe('复制,分享');
});
