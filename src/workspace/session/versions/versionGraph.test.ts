import { expect, it } from 'vitest';
import { VersionNode } from './VersionNode.ts';
import { orderVersionNodes } from './versionGraph.ts';

const node = (id: string, createTime: number, parentId?: string) =>
  VersionNode.build({ id, createTime, parentId });

it.each([
  ['newest first', [node('a', 1), node('b', 3, 'a'), node('c', 2, 'a')], 'b', 'b c a'],
  ['a parent that is newer than its child', [node('a', 9), node('b', 3, 'a'), node('c', 5)], 'b', 'c b a'],
  ['nodes that are each their own ancestor', [node('a', 1, 'b'), node('b', 2, 'a')], 'b', 'a b'],
  ['a head that is not listed', [node('a', 1), node('b', 2, 'gone')], 'other', 'b a'],
])('orders %s', (_, nodes, head, order) => {
  const ordered = orderVersionNodes(nodes, [node(head, 0)]);
  expect(ordered.map(({ id }) => id).join(' ')).toBe(order);
});
