export type Order = { field: string; ascending: boolean };

/** Sorts folders and projects, each among themselves. The greatest stands first unless `ascending` is set. */
export function sortList<Folder extends object, Project extends object>(
  folders: readonly Folder[],
  projects: readonly Project[],
  { field, ascending }: Order,
): [Folder[], Project[]] {
  const read = (row: object) => (row as Record<string, unknown>)[field];
  const sorted = <Row extends object>(rows: readonly Row[]) =>
    [...rows].sort((a, b) => (ascending ? compare(read(a), read(b)) : compare(read(b), read(a))));
  return [sorted(folders), sorted(projects)];
}

/** Compares with plain < and >. A missing value counts as equal to every other, so such rows keep their order. */
function compare(a: unknown, b: unknown): number {
  const [left, right] = [a as number, b as number];
  return left > right ? 1 : left < right ? -1 : 0;
}
