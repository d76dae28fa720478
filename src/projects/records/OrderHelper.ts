import { compare } from './ProjectRecord.ts';

export type Order = { field: string; ascending: boolean };

/** Sorts folders and projects, each among themselves. The greatest stands first unless `ascending` is set. */
export const OrderHelper = {
  sortList<Folder extends object, Project extends object>(
    folders: readonly Folder[],
    projects: readonly Project[],
    field = 'name',
    ascending = false,
  ): [Folder[], Project[]] {
    const read = (row: object) => (row as Record<string, unknown>)[field];
    const sorted = <Row extends object>(rows: readonly Row[]) =>
      [...rows].sort((a, b) => (ascending ? compare(read(a), read(b)) : compare(read(b), read(a))));
    return [sorted(folders), sorted(projects)];
  },
};
