import { mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { createData, type Data } from '../data.ts';
import { documentsOf } from '../documents.ts';
import { DataKeeper } from './DataKeeper.ts';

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

const tables = ({ files: _, keeper: __, ...data }: Data) => data;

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

it('forgets the line that a stop has cut, and goes on behind the one before', () => {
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
  expect(readdirSync(join(path, '..'))).toEqual(['service.log']);
});
