/** Finds for each thing all that hang together with it, itself among them. */
export function groupsOf<T>(links: Iterable<readonly [T, T]>): Map<T, Set<T>> {
  const groups = new Map<T, Set<T>>();
  const groupOf = (thing: T) => {
    const group = groups.get(thing) ?? new Set([thing]);
    groups.set(thing, group);
    return group;
  };
  for (const [one, other] of links) {
    const [a, b] = [groupOf(one), groupOf(other)];
    const [small, large] = a.size < b.size ? [a, b] : [b, a];
    if (small !== large) for (const thing of small) groups.set(thing, large.add(thing));
  }
  return groups;
}
