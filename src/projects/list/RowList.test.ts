import { expect, onTestFinished, test, vi } from 'vitest';
import type { Data } from '../../../service/data.ts';
import { latestFirst } from '../../../service/records.ts';
import { signedInService } from '../../../service/testing.ts';
import { until } from '../../../service/until.ts';
import { httpClient } from '../../common/httpClient.ts';
import { ProjectSearch } from '../home/ProjectSearch.ts';
import { copyWith } from '../records/copyWith.ts';
import { Pages } from '../records/Pages.ts';
import { ProjectRecord } from '../records/ProjectRecord.ts';
import { type FolderRecord, getFolders } from '../records/projectRequests.ts';
import { loadOwn, loadShared } from './levels.ts';
import { RowList } from './RowList.ts';

/** The demo user's projects at one level, in the service's order. */
const inside = ({ projects }: Data, code = '0') =>
  projects.filter(({ ownerId, folderCode, inTrash }) => ownerId === '1' && folderCode === code && !inTrash);

const newList = (code = '0') => new RowList<ProjectRecord, FolderRecord>(loadOwn(code));
const lateAnswers = () => new Promise(resolve => setTimeout(resolve, 100));
const ids = (list: { state: { rows: readonly { id: unknown }[] } }) => list.state.rows.map(({ id }) => id);

test('a level comes page by page until nothing is left, and an empty page allows the next question', async () => {
  const { server, data } = await signedInService();
  const list = newList();
  await list.open();
  expect(list.state.folders).toHaveLength(7);
  for (let page = 1; page < 6; page += 1) await list.loadMore();
  expect(ids(list)).toEqual(inside(data).map(({ id }) => id));
  expect(server.log.filter(path => path.includes('/myprojects/'))).toHaveLength(6);
});

test('a refresh brings as many rows as there were, and none of a folder that somebody has deleted', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { server, data } = await signedInService();
  const [folder] = data.folders.filter(({ ownerId }) => ownerId === '1');
  const [sample] = inside(data);
  if (!folder || !sample) throw new Error('no samples');
  const many = Array.from({ length: 25 }, (_, at) => ({
    ...sample,
    id: `many ${at}`,
    folderCode: folder.id,
  }));
  data.projects = many;
  const list = newList(folder.id);
  await list.open();
  await list.loadMore();
  const before = ids(list);
  data.projects = many.slice(1);
  const asked = server.log.length;
  await list.refresh();
  expect(server.log.slice(asked).filter(path => path.includes('/myprojects/'))).toHaveLength(1);
  expect([before.length, ids(list)]).toEqual([20, many.slice(1, 21).map(({ id }) => id)]);
  await list.refresh('fromTop');
  expect(ids(list)).toHaveLength(10);

  data.folders = [];
  await list.refresh();
  expect(list.state).toMatchObject({ folders: [], rows: [], failed: 'all', reason: '文件夹不存在' });
});

test('answers for a folder that was left, or from before a refresh, never reach the rows', async () => {
  const { server, data } = await signedInService();
  const folder = '1001';
  const list = newList();
  await list.open();
  server.faults.push({ path: '/myprojects/0', delay: 60 });
  await Promise.all([list.loadMore(), list.open(loadOwn(folder))]);
  await lateAnswers();
  expect(ids(list)).toEqual(
    inside(data, folder)
      .slice(0, 10)
      .map(({ id }) => id),
  );
  expect(list.state.activity).toBe('none');

  server.faults.splice(0, 1, { path: '/myprojects', delay: 40, times: 1 });
  await Promise.all([list.loadMore(), list.refresh()]);
  await lateAnswers();
  expect(ids(list)).toHaveLength(10);
});

test('a slow refresh brings back nothing that was renamed or deleted meanwhile', async () => {
  const { server, data } = await signedInService();
  const list = newList();
  await list.open();
  const [renamed, deleted] = list.state.rows;
  const stored = (id?: string) => data.projects.find(project => project.id === id);
  if (!renamed || !deleted) throw new Error('the list is empty');
  const old = await httpClient.post('/myprojects/0?pageNum=0&pageSize=10');
  server.faults.push({ path: '/myprojects', delay: 60, reply: old, times: 1 });
  const refreshed = list.refresh();
  await until(() => expect(server.faults[0]?.times).toBe(0));
  Object.assign(stored(renamed.id) ?? {}, { projectName: '新名称' });
  Object.assign(stored(deleted.id) ?? {}, { inTrash: true });
  list.change(list.state.rows.map(row => (row === renamed ? copyWith(row, 'projectName', '新名称') : row)));
  list.remove(deleted);
  await refreshed;
  expect(list.state.rows.some(({ projectName }) => projectName === '新名称')).toBe(true);
  expect(ids(list)).not.toContain(deleted.id);
});

test('a lost or refused answer keeps the rows, ends the spinner and leaves a way to try again', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { server } = await signedInService();
  const list = newList();
  await list.open();
  const before = list.state.rows;
  for (const fault of [{ cut: true }, { reply: { code: 401 } }]) {
    server.faults = [{ path: '/myprojects', ...fault }];
    await list.refresh();
    expect(list.state).toMatchObject({ activity: 'none', failed: 'refresh' });
    await list.loadMore();
    expect(list.state).toMatchObject({ activity: 'none', failed: 'more' });
  }
  expect(list.state.rows).toHaveLength(before.length);

  const empty = newList();
  for (const [fault, reason] of [
    [{ cut: true }, '加载失败，请检查网络'],
    [{ reply: { code: 401, message: '请先登录' } }, '请先登录'],
    [{ reply: { code: 403 } }, '加载失败，请稍后再试！'],
  ] as const) {
    server.faults = [{ path: '/myprojects', ...fault }];
    await empty.open();
    expect(empty.state).toMatchObject({ rows: [], failed: 'all', reason });
  }
  server.faults = [];
  await empty.refresh();
  expect(empty.state.failed).toBeUndefined();
  await list.loadMore();
  expect([ids(empty).length, ids(list).length]).toEqual([10, 20]);
});

test('rows come before their pictures, and keep them when newer ones are lost', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { server } = await signedInService();
  const list = newList();
  await list.open();
  const first = () => list.state.rows[0]?.thumbnail;
  expect(first()).toBe('unset');
  await expect.poll(first).toMatch(/thumbnails/);
  const picture = first();
  server.faults.push({ path: '/projectsthumbnails', cut: true });
  await list.refresh();
  await expect.poll(first).toBe(picture);
});

test('lost pictures are asked for no longer than their rows are shown', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { server } = await signedInService();
  server.faults.push({ path: '/projectsthumbnails', cut: true });
  const { rows, later } = await loadOwn('0')().more();
  await later?.(() => false);
  expect(server.log.filter(path => path.includes('thumbnails'))).toHaveLength(1);

  const questions: (() => boolean)[] = [];
  const ask = async (isShown: () => boolean) => {
    questions.push(isShown);
    return (row: ProjectRecord) => row;
  };
  const list = new RowList(() => ({ more: async () => ({ rows, last: true, later: ask }) }));
  await list.open();
  await list.refresh();
  expect(questions.map(isShown => isShown())).toEqual([false, true]);
  list.clear();
  expect(questions.map(isShown => isShown())).toEqual([false, false]);
});

test('no row is doubled or skipped when the pages move on the service', async () => {
  const { data } = await signedInService();
  const list = newList();
  await list.open();
  const [first, second] = inside(data);
  if (!first || !second) throw new Error('no projects');

  const shown = ids(list);
  data.projects.unshift({ ...first, id: 'new' });
  await list.loadMore();
  expect(ids(list).slice(0, shown.length)).toEqual(shown);
  expect(new Set(ids(list)).size).toBe(ids(list).length);

  second.inTrash = true;
  list.change(list.state.rows.filter(({ id }) => id !== second.id));
  for (let page = 0; page < 4; page += 1) await list.loadMore();
  expect(new Set(ids(list))).toEqual(new Set(inside(data).map(({ id }) => id)));
});

test.each(['change', 'remove'] as const)(
  'pages that are read while a row above them is deleted leave no other out: %s',
  async way => {
    const { data } = await signedInService();
    const list = newList();
    await list.open();
    const [project, ...others] = inside(data);
    const [row] = list.state.rows;
    if (!project || !row) throw new Error('no projects');
    const since = performance.now();
    project.inTrash = true;
    await list.loadMore();
    if (way === 'change') list.change(list.state.rows.slice(1), since);
    else list.remove(row, since);
    await until(() => expect(ids(list)).toEqual(others.slice(0, 20).map(({ id }) => id)));
  },
);

test('what is deleted or renamed while its page is read again stays so', async () => {
  const [first, second] = [{ id: 1 }, { id: 2 }];
  const folder = { id: 1, folderName: '泵' };
  const more = async () => ({ folders: [folder], rows: [first, second] });
  const list = new RowList<{ id: number }, typeof folder>(() => ({ more }));
  await list.open();
  const again = list.loadMore();
  list.rename(folder, 'folderName', '阀');
  list.change([second]);
  await again;
  expect(list.state).toMatchObject({ folders: [{ folderName: '阀' }], rows: [second] });
});

test('shared rows come at once, the latest first, and end there', async () => {
  const { server, data } = await signedInService();
  const list = new RowList<ProjectRecord, FolderRecord>(loadShared('0'));
  await list.open();
  const shared = data.shares.filter(({ kind }) => kind === 'p').map(({ itemId }) => itemId);
  expect(ids(list)).toEqual(shared.reverse());
  const asked = server.log.length;
  await list.loadMore();
  expect(server.log).toHaveLength(asked);
});

test('a search stays with its text and tab until the next one begins, and nothing asks without a text', async () => {
  const { server, data } = await signedInService();
  const search = new ProjectSearch();
  const { results } = search;
  const answered = () => expect.poll(() => results.state.activity).toBe('none');
  await results.refresh();
  search.search();
  expect(server.log).toEqual([]);

  search.projectName = '器';
  search.search();
  await answered();
  search.projectName = '阀';
  await results.loadMore();
  const own = latestFirst(data.projects).filter(({ ownerId, inTrash }) => ownerId === '1' && !inTrash);
  const named = (part: string) => own.filter(({ projectName }) => projectName.includes(part));
  expect(ids(results)).toEqual(
    named('器')
      .slice(0, 20)
      .map(({ id }) => id),
  );
  search.projectType = 'public';
  // As phones write it.
  search.projectName = 'Px-90 ';
  search.search();
  await answered();
  expect(results.state.rows[0]?.projectName).toContain('PX-90');
  const pages = server.log.filter(path => path.includes('/search/')).map(path => path.split('/').at(-2));
  expect(pages).toEqual(['0', '1', '0']);

  server.faults.push({ path: '/search/', delay: 50, times: 1 });
  search.search();
  search.projectName = '';
  search.search();
  await lateAnswers();
  await results.loadMore();
  expect(results.state).toMatchObject({ rows: [], activity: 'none' });
});

test('a search among shared projects goes on to the last of them', async () => {
  await signedInService();
  const search = new ProjectSearch();
  Object.assign(search, { projectName: '协作', projectType: 'share' });
  search.search();
  const count = () => search.results.state.rows.length;
  for (const found of [10, 20, 26]) {
    await expect.poll(count).toBe(found);
    await search.results.loadMore();
  }
});

test('the chosen order holds for other levels and after a refresh', async () => {
  await signedInService();
  const list = newList();
  await list.open();
  list.sort('lastEditTime', true);
  const times = () => list.state.rows.map(({ lastEditTime }) => Number(lastEditTime));
  for (const load of [() => list.open(loadOwn('1001')), () => list.refresh()]) {
    await load();
    expect(times().length).toBeGreaterThan(1);
    expect(times()).toEqual(times().sort((a, b) => a - b));
  }
});

test('sorting puts the greatest first unless it ascends, and folders keep their order without the field', async () => {
  const { data } = await signedInService();
  const list = newList();
  await list.open();
  const folders = list.state.folders;
  list.sort('lastEditTime', false);
  const times = list.state.rows.map(({ lastEditTime }) => Number(lastEditTime));
  expect(times).toEqual([...times].sort((a, b) => b - a));
  list.sort('projectName', true);
  expect(list.state.folders).toEqual(folders);
  // Those that were not loaded belong between the others.
  await until(() => expect(list.state.rows).toHaveLength(inside(data).length));
  const names = list.state.rows.map(({ projectName }) => projectName);
  expect(names).toEqual([...names].sort());
});

test.each([10, 25, 100])('no row is missing when the service gives at most %i at once', async most => {
  const all = Array.from({ length: 57 }, (_, id) => ({ id, projectName: String(id % 7) }));
  const giveOut = async (page: number, size: number) => ({
    rows: all.slice(page * size, page * size + Math.min(size, most)),
  });
  const list = new RowList(() => new Pages(10, giveOut, true));
  await list.open();
  for (let page = 1; page < 4; page += 1) await list.loadMore();
  await list.refresh();
  expect(ids(list)).toEqual(all.slice(0, 40).map(({ id }) => id));
  list.sort('projectName', true);
  await until(() => expect(list.state.rows).toHaveLength(all.length));
  const names = list.state.rows.map(({ projectName }) => projectName);
  expect(names).toEqual([...names].sort());
});

test('a record reads both spellings of the service', () => {
  expect(
    ProjectRecord.parseProject({ Id: '1', ProjectName: 'A', IsPrivate: false, privateOwned: true }),
  ).toMatchObject({
    id: '1',
    projectName: 'A',
    isPrivate: true,
    accessRights: [],
    shareTime: '',
    likeCount: 0,
  });
});

test('nobody waits for a silent answer once something else is asked for', async () => {
  const { server } = await signedInService();
  const list = newList();
  await list.open();
  server.faults.push({ path: '/myprojects', delay: 1500, times: 1 });
  const refresh = list.refresh();
  await list.open(loadOwn('1001'));
  const began = Date.now();
  await refresh;
  expect(Date.now() - began).toBeLessThan(500);
});

test('a lost list of folders leaves the page under way alone', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { server } = await signedInService();
  const list = newList();
  await list.open();
  server.faults.push({ path: '/getfolders', delay: 60, reply: null });
  await Promise.all([list.loadMore(), list.reloadFolders(() => getFolders('0'))]);
  expect(list.state.activity).toBe('none');
  expect([list.state.folders.length, list.state.rows.length]).toEqual([7, 20]);
});

test('a deleted folder leaves at once, and stays away when the new list is lost', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { server } = await signedInService();
  const list = newList();
  await list.open();
  const [deleted, ...others] = list.state.folders;
  server.faults.push({ path: '/getfolders', delay: 60, reply: null });
  const reloaded = list.reloadFolders(() => getFolders('0'), deleted);
  expect(list.state.folders).toEqual(others);
  await reloaded;
  expect(list.state.folders).toEqual(others);
  expect(list.state.failed).toBe('refresh');
  const again = list.reloadFolders(() => getFolders('0'));
  expect(list.state.failed).toBeUndefined();
  await again;
  expect(list.state.failed).toBe('refresh');
});

test('a list that failed to load asks until it has an answer, but only while it is shown', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const { server, data } = await signedInService();
  const list = newList();
  await list.open();
  const endShowing = list.subscribe(() => {});
  const [first] = inside(data);
  if (first) data.projects.push({ ...first, id: 'new', lastEditTime: Date.now() });
  server.faults = [{ path: '/myprojects', reply: { code: 500, message: '服务异常' } }];
  await list.showNew();
  expect(list.state).toMatchObject({ failed: 'refresh', reason: '服务异常' });
  const asked = () => server.log.filter(path => path.includes('/myprojects')).length;
  for (const wait of [3000, 6000]) {
    const before = asked();
    vi.advanceTimersByTime(wait);
    await until(() => expect([asked(), list.state.activity]).toEqual([before + 1, 'none']));
  }
  server.faults = [];
  vi.advanceTimersByTime(12_000);
  await until(() => expect(list.state.failed).toBeUndefined());
  expect(list.keys[list.state.sought?.place ?? -1]).toBe('new');

  endShowing();
  server.faults = [{ path: '/myprojects', cut: true }];
  await list.refresh();
  const before = asked();
  vi.advanceTimersByTime(60_000);
  await new Promise(setImmediate);
  expect(asked()).toBe(before);
});
