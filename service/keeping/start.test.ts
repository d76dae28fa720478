// `npm start` itself, with a folder of its own.
import { spawn } from 'node:child_process';
import { cpSync, mkdirSync, mkdtempSync, readdirSync, rmSync, symlinkSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join, resolve } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { openFolder } from './folder.ts';

/** A clone in a folder that people really have, with the packages of this one. */
function cloneInto(project: string): void {
  const packages = join(project, 'node_modules');
  mkdirSync(packages, { recursive: true });
  for (const name of readdirSync('node_modules'))
    if (name !== '.vite') symlinkSync(resolve('node_modules', name), join(packages, name));
  const own = ['.env', 'biome.json', 'index.html', 'package-lock.json', 'package.json', 'vite.config.ts'];
  for (const path of [...own, 'e2e', 'public', 'scripts', 'service', 'src'])
    cpSync(path, join(project, path), { recursive: true });
}

it('hands pages their own code and nothing else, and leaves its folder to no second service', async () => {
  const place = mkdtempSync(join(tmpdir(), 'start-'));
  const project = join(place, '我的 项目');
  const folder = join(place, 'data');
  cloneInto(project);
  const child = spawn(process.execPath, [join(project, 'scripts/start.mjs'), '0', folder], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  onTestFinished(() => {
    child.kill('SIGKILL');
    rmSync(place, { recursive: true });
  });
  const told = await new Promise<string>(resolve => {
    let text = '';
    child.stdout.on('data', more => {
      text += more;
      if (text.includes('Ctrl-C')) resolve(text);
    });
  });
  const [address] = /http:\S+(?=\/phone)/.exec(told) ?? [''];
  expect(told).toContain(folder);
  await expect(openFolder(folder)).rejects.toThrow('Another service');

  const page = await fetch(`${address}/src/main.tsx`);
  expect([page.status, await page.text()]).toEqual([200, expect.stringContaining('AppRoot')]);
  const secrets = {
    [`${project}/service/passwords.ts`]: 'scryptSync',
    [`${project}/biome.json`]: 'noImportCycles',
    [`${folder}/service.log`]: 'planetary',
  };
  for (const [path, word] of Object.entries(secrets))
    for (const start of ['/@fs', '/@fs/src/..%2f..', '/@id/', `/src/..%2f..${'/..%2f'.repeat(9)}`])
      for (const query of ['', '?raw', '?import', '?import&raw', '?inline', '?url', '?raw??', '?worker']) {
        const reply = await fetch(address + start + path + query);
        expect(`${start}${path}${query} ${await reply.text()}`).not.toContain(word);
      }
});
