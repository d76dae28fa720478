import type { VersionNode } from './VersionNode.ts';

const palette = ['#0000ff', '#ff8800', '#00ff00', '#ff0000', '#00ffff', '#ff00ff'] as const;

export function branchColorsOf(heads: readonly VersionNode[]): ReadonlyMap<string, string> {
  return new Map(heads.map(({ branchName }, place) => [branchName, palette[place % palette.length] ?? '']));
}

/** Newest first, but along the ancestors of each branch's head every node stands above its parent. */
export function orderVersionNodes(
  nodes: readonly VersionNode[],
  heads: readonly VersionNode[],
): VersionNode[] {
  const ordered = [...nodes].sort((one, other) => timeOf(other) - timeOf(one));
  const byId = new Map(nodes.map(node => [node.id, node]));
  let places = placesIn(ordered);
  const placeOf = (node: VersionNode) => places.get(node) ?? -1;
  for (const head of heads) {
    let node = byId.get(head.id);
    // Damaged data may hold a node that is its own ancestor.
    const walked = new Set<VersionNode>();
    while (node && !walked.has(node)) {
      walked.add(node);
      const parent = byId.get(node.parentId ?? '');
      if (parent && placeOf(parent) < placeOf(node)) {
        // Puts the parent right below its child.
        ordered.splice(placeOf(parent), 1);
        ordered.splice(placeOf(node), 0, parent);
        places = placesIn(ordered);
      }
      node = parent;
    }
  }
  return ordered;
}

const placesIn = (nodes: readonly VersionNode[]) => new Map(nodes.map((node, place) => [node, place]));
const timeOf = ({ createTime }: VersionNode) => createTime?.getTime() ?? 0;
