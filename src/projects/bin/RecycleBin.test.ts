import { expect, test, vi } from 'vitest';
import { signedInService } from '../../../service/testing.ts';
import { until } from '../../../service/until.ts';
import { openRecycleBin } from './RecycleBin.ts';

// The requests for pictures outlive the tests, and their failures would fill the output.
vi.spyOn(console, 'warn').mockReturnValue();

// How many folders lie in the bin, and how many folders and projects the list shows after each further page.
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
])('with $folders folders the bin is read in the right order, also anew', async ({ folders, pages }) => {
  const { data } = await signedInService();
  const binned = data.folders.filter(({ inTrash }) => inTrash);
  for (const folder of binned.slice(folders)) folder.inTrash = false;
  const list = openRecycleBin();
  await list.open();
  const read = () => [list.state.folders.length, list.state.rows.length];
  for (const page of pages) {
    expect(read()).toEqual(page);
    await list.refresh();
    expect(read()).toEqual(page);
    await list.loadMore();
  }
});

test('what is restored hides nothing that comes after it, though its picture came meanwhile', async () => {
  const { data } = await signedInService();
  const list = openRecycleBin();
  await list.open();
  await list.loadMore();
  const chosen = [...list.state.folders.slice(0, 3), ...list.state.rows.slice(0, 4)];
  await until(() => expect(list.state.rows).not.toContain(chosen.at(-1)));
  for (const row of chosen) {
    for (const item of [...data.folders, ...data.projects]) if (item.id === row.id) item.inTrash = false;
    list.remove(row);
  }
  for (let page = 0; page < 4; page += 1) await list.loadMore();
  expect([list.state.folders.length, list.state.rows.length]).toEqual([16, 27]);
});

test('rows below many folders keep their pictures while these load anew', async () => {
  const { server } = await signedInService();
  const list = openRecycleBin();
  await list.open();
  await list.loadMore();
  const pictures = () => list.state.rows.map(({ thumbnail }) => thumbnail);
  await until(() => expect(pictures()).not.toContain(undefined));
  const before = pictures();
  server.faults.push({ path: '/projectsthumbnails', cut: true });
  await list.refresh();
  expect(pictures()).toEqual(before);
});
