import { expect, test } from 'vitest';
import { signedInService } from '../../../service/testing.ts';
import { openRecycleBin } from './RecycleBin.ts';

// Folders in the bin, and what each further page then shows: [folders, projects].
test.each([
  {
    folders: 0,
    pages: [
      [0, 15],
      [0, 30],
      [0, 31],
    ],
  },
  {
    folders: 9,
    pages: [
      [9, 15],
      [9, 30],
      [9, 31],
    ],
  },
  {
    folders: 10,
    pages: [
      [10, 0],
      [10, 15],
      [10, 30],
    ],
  },
  {
    folders: 15,
    pages: [
      [15, 0],
      [15, 15],
      [15, 30],
    ],
  },
  {
    folders: 19,
    pages: [
      [15, 0],
      [19, 15],
      [19, 30],
    ],
  },
])('with $folders folders the bin is read in the right order', async ({ folders, pages }) => {
  const { data } = await signedInService();
  const binned = data.folders.filter(({ inTrash }) => inTrash);
  for (const folder of binned.slice(folders)) folder.inTrash = false;
  const list = openRecycleBin();
  await list.open();
  for (const page of pages) {
    expect([list.state.folders.length, list.state.rows.length]).toEqual(page);
    await list.loadMore();
  }
});
