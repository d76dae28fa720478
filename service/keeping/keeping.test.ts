import {
  mkdirSync,
  mkdtempSync,
  readdirSync,
  readFileSync,
  renameSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { conversionOf } from '../conversions.ts';
import { createData, type Data } from '../data.ts';
import { documentsOf, newDocument } from '../documents.ts';
import { filesOf } from '../keptFiles.ts';
import type { Task, User } from '../records.ts';
import { DataKeeper } from './DataKeeper.ts';
import { filesIn } from './filesIn.ts';
import { openFolder } from './folder.ts';
import { bringUpToDate } from './forms.ts';
import { Log } from './Log.ts';

let path = '';
beforeEach(() => {
  const folder = mkdtempSync(join(tmpdir(), 'keeping-'));
  path = join(folder, 'service.log');
  onTestFinished(() => rmSync(folder, { recursive: true }));
});

function opened(): Data {
  const data = createData();
  data.keeper = new DataKeeper(data, path);
  return data;
}

const tables = ({ files: _, keeper: __, memories: ___, ...data }: Data) => data;

it('finds everything again as it was, in its order', () => {
  const data = opened();
  const [first, second] = data.projects;
  const steps = [
    () => documentsOf(data, first?.id ?? ''),
    () => data.tasks.unshift({ id: 'b' } as never, { id: 'a' } as never),
    () => data.tasks.unshift({ id: 'c' } as never),
    () => data.projects.splice(5, 1),
    () => Object.assign(second ?? {}, { projectName: '新名称' }),
    () => data.projects.reverse(),
    () => data.folders.splice(0),
    () => data.sessions.set('one', 'demo'),
    // One value goes and the same comes under another key.
    () => data.sessions.delete('one') && data.sessions.set('two', 'demo'),
    () => data.smsCodes.add('login 1'),
    () => data.answers.push(undefined, ['x'], ['x']),
    () => data.savedChanges.push(Object.freeze({ id: '1' }) as never),
  ];
  for (const step of steps) {
    step();
    data.keeper.keep();
    expect(tables(opened())).toEqual(
      tables({ ...data, answers: data.answers.map(answer => answer ?? null) }),
    );
  }
});

it('loses only the record whose line is damaged, and sets the file aside', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const data = opened();
  const [first, second, ...others] = data.projects.map(({ id }) => id);
  writeFileSync(path, readFileSync(path, 'utf8').replace(`"id":"${second}"`, '"id":"0"'));
  expect(opened().projects.map(({ id }) => id)).toEqual([first, ...others]);
  expect(readdirSync(join(path, '..')).filter(name => name.includes('damaged'))).toHaveLength(1);
  expect(opened().users).toEqual(data.users);
});

it('goes on behind the last whole line of a file that was cut off, and sets that aside', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const data = opened();
  data.sessions.set('one', 'demo');
  data.keeper.keep();
  const whole = readFileSync(path, 'utf8');
  data.sessions.set('two', 'demo');
  data.keeper.keep();
  writeFileSync(path, readFileSync(path, 'utf8').slice(0, whole.length + 20));
  const again = opened();
  again.sessions.set('three', 'demo');
  again.keeper.keep();
  expect([...opened().sessions.keys()]).toEqual(['one', 'three']);
  expect(readdirSync(join(path, '..'))).toHaveLength(2);
});

it('still lets people in when most of its records are lost', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { users } = opened();
  writeFileSync(path, readFileSync(path, 'utf8').slice(0, 2000));
  for (let start = 0; start < 2; start += 1) expect(opened().users).toEqual(users);
});

it('refuses what the disk does not take, and is as it was before', () => {
  const data = opened();
  const before = structuredClone(tables(data));
  const { losses } = data.keeper;
  // Nobody can write into a folder as into a file.
  renameSync(path, `${path}.away`);
  mkdirSync(path);
  data.projects.splice(0, 3);
  data.users[0] && Object.assign(data.users[0], { nickname: '' });
  data.sessions.set('one', 'demo');
  expect(() => data.keeper.keep()).toThrow('更改未保存');
  expect(tables(data)).toEqual(before);
  rmSync(path, { recursive: true });
  renameSync(`${path}.away`, path);
  // This request began earlier, and what it has changed may have been taken back with the rest.
  expect(() => data.keeper.keep(losses)).toThrow('更改未保存');
  data.sessions.set('two', 'demo');
  data.keeper.keep();
  expect([...opened().sessions.keys()]).toEqual(['two']);
});

it('stays short, however often the same is changed', () => {
  const data = opened();
  const [project] = data.projects;
  for (let turn = 0; turn < 30; turn += 1) {
    Object.assign(project ?? {}, { projectName: `${turn}`.repeat(250_000) });
    data.keeper.keep();
  }
  expect(statSync(path).size).toBeLessThan(7_000_000);
  expect(opened().projects).toEqual(data.projects);
});

it('brings records of an older form up to date, and leaves those of a newer one alone', async () => {
  const data = opened();
  const { lines } = new Log(path);
  const withForm = (form: number) =>
    new Log(path).restart(lines.map((line, at) => JSON.stringify(at ? line : { ...(line as object), form })));
  withForm(1);
  const older = new DataKeeper(data, path);
  expect(older.form).toBe(1);
  withForm(99);
  expect(() => new DataKeeper(createData(), path)).toThrow('newer version');

  const places = { projectId: 'p', documentName: 'a', documentType: 'PartDocument' };
  const document = newDocument('p', { ...places, imported: 'i', thumbnail: 'data:image/png;base64,aGk=' });
  const folder = newDocument('p', { documentName: 'b', documentType: 'FolderDocument', inTrash: true });
  const inside = newDocument('p', { ...places, folderCode: folder.id, inTrash: true });
  const sheets = ['doc_drawing', ''].map(thumbnail =>
    newDocument('p', { documentName: 'c', documentType: 'DrawingDocument', thumbnail }),
  );
  data.documents.set('p', [document, folder, inside, ...sheets]);
  // What two of one name were made for has been deleted. A version of the first is left, and a copy of the second.
  const left = [
    newDocument('p', { ...places, documentName: '上盖 V1', imported: 'j', createTime: 3 }),
    newDocument('p', { ...places, documentName: '上盖', imported: 'k', createTime: 9 }),
  ];
  data.documents.get('p')?.push(...left);
  const conversions = [
    { documentId: document.id },
    { documentId: 'second', name: '上盖.stl', createTime: 9 },
    { documentId: 'first', name: '上盖.step', createTime: 1 },
  ];
  for (const conversion of conversions)
    data.tasks.push({ type: 'CONVERTING', status: 'SUCCESS', ...conversion } as Task);
  data.sessions.set('one', 'demo');
  const [share] = data.shares;
  if (share) share.userId = '';
  const [{ id: projectId = '', ownerId: userId = '' } = {}] = data.projects;
  data.accessCodes.set('link', projectId as never);
  const [sample, pictured] = data.projects;
  Object.assign(pictured ?? {}, { thumbnail: crypto.randomUUID() });
  await bringUpToDate(data, 1);
  expect([data.sessions.get('one'), share?.userId]).toEqual(['1', '1']);
  expect([folder.inTrash, inside.inTrash]).toEqual([true, false]);
  expect(sheets.map(({ imported }) => imported)).toEqual(['drawing', undefined]);
  expect(data.accessCodes.get('link')).toEqual({ projectId, userId });
  expect(Buffer.from(data.files.read(filesOf(document.thumbnail).picture) ?? []).toString()).toBe('hi');
  expect([sample?.thumbnail, pictured?.thumbnail]).toEqual(['planetary', '']);
  expect([...data.outdated]).toEqual(['i', 'j', 'k']);
  expect(left.map(({ id }) => conversionOf(data, id)?.name)).toEqual(['上盖.step', '上盖.stl']);
});

it('calls a user by his new nickname where older services have kept his former one', async () => {
  const data = opened();
  const [user] = data.users;
  const project = data.projects.find(({ ownerId }) => ownerId === user?.id);
  const documents = documentsOf(data, project?.id ?? '');
  for (const document of documents) Reflect.deleteProperty(document, 'createUserId');
  // Somebody else has that nickname, too.
  data.users.unshift({ ...(user as User), id: 'other' });
  Object.assign(user ?? {}, { nickname: '王工' });
  await bringUpToDate(data, 1);
  const names = new Set([project, ...documents].map(made => made?.createUserName));
  expect([project?.ownerName, ...names]).toEqual(['王工', '王工']);
});

it('says in words why it can’t keep anything in a folder', async () => {
  writeFileSync(path, '');
  await expect(openFolder(join(path, 'data'))).rejects.toThrow('not a directory. Start it with another');
});

it('gives out no damaged file, and leaves half a file of a stop to nobody', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const folder = join(path, '..', 'files');
  const files = filesIn(folder);
  await files.write('../a', Buffer.from('content'));
  await files.write('b', Buffer.alloc(0));
  const [name = ''] = readdirSync(folder).filter(known => known.includes('a'));
  writeFileSync(join(folder, 'new', '1'), 'half');
  const again = filesIn(folder);
  expect([again.read('../a'), again.read('b'), again.read('c')]).toEqual([
    Buffer.from('content'),
    Buffer.alloc(0),
    undefined,
  ]);
  expect(readdirSync(join(folder, 'new'))).toEqual([]);
  writeFileSync(join(folder, name), readFileSync(join(folder, name)).fill(0, 0, 2));
  expect(again.read('../a')).toBeUndefined();
  expect(readdirSync(folder).filter(known => known.includes('damaged'))).toHaveLength(1);
});
