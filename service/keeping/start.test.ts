// `npm start` itself, with a folder of its own.
import { spawn } from 'node:child_process';
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it, onTestFinished } from 'vitest';
import { openFolder } from './folder.ts';

it('hands pages their own code and nothing else, and leaves its folder to no second service', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'start-'));
  const child = spawn(process.execPath, ['scripts/start.mjs', '0', folder], {
    stdio: ['ignore', 'pipe', 'ignore'],
  });
  onTestFinished(() => {
    child.kill('SIGKILL');
    rmSync(folder, { recursive: true });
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
    [`${process.cwd()}/service/passwords.ts`]: 'scryptSync',
    [`${process.cwd()}/biome.json`]: 'noImportCycles',
    [`${folder}/service.log`]: 'planetary',
  };
  for (const [path, word] of Object.entries(secrets))
    for (const start of ['/@fs', '/@fs/src/..%2f..', '/@id/', `/src/..%2f..${'/..%2f'.repeat(9)}`])
      for (const query of ['', '?raw', '?import', '?import&raw', '?inline', '?url', '?raw??', '?worker']) {
        const reply = await fetch(address + start + path + query);
        expect(`${start}${path}${query} ${await reply.text()}`).not.toContain(word);
      }
});
