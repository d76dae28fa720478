import { randomBytes } from 'node:crypto';
import { strToU8, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { unpack } from './archive.ts';
import { bestFirst, formatOf, isUseful } from './formats.ts';
import { copiesAmong, sortOut, titleOf, unreadable } from './references.ts';

const zip = (files: Record<string, string>) =>
  Buffer.from(
    zipSync(Object.fromEntries(Object.entries(files).map(([name, text]) => [name, strToU8(text)]))),
  );

const read = (archive: Uint8Array) => sortOut(unpack(archive, isUseful));

test('an assembly is found by the files that it refers to, in whatever folders they are', () => {
  const assembly = `#1=DOCUMENT_FILE('底板.step','');#2=DOCUMENT_FILE('\\X2\\4E0A76D6\\X0\\.STEP','');`;
  const archive = zip({
    'parts/上盖.step': '',
    '总装.step': assembly,
    'old/底板.step': '',
    'readme.txt': '',
  });
  expect(read(archive)).toEqual({ tops: ['总装.step'], missing: [] });
  expect(read(zip({ '总装.step': assembly, '底板.step': '' })).missing).toEqual(['上盖.step']);
});

test('files of the same name stay apart, and an assembly means those in its own folder', () => {
  const assembly = "#1=DOCUMENT_FILE('C:\\\\old\\\\Cover.STEP','');";
  const sides = ['left', 'right'].flatMap(side => [
    [`${side}/cover.step`, ''],
    [`${side}/case.step`, assembly],
    [`__MACOSX/${side}/._cover.step`, 'where macOS keeps the icon'],
  ]);
  const files = unpack(zip(Object.fromEntries(sides)), isUseful);
  expect(sortOut(files)).toEqual({ tops: ['left/case.step', 'right/case.step'], missing: [] });
  expect(titleOf(files, 'left/case.step')).toBe('left/case');
});

test('copies in other formats count as one part, and what only another program reads is missing', () => {
  const unpacked = (...names: string[]) =>
    unpack(zip(Object.fromEntries(names.map(name => [name, '']))), isUseful);
  const saved = unpacked('上盖.stl', '上盖.STEP', '上盖.prt.2', '~$轴.sldprt', '轴.sldprt', '底座.igs');
  expect(copiesAmong([...saved.keys()].filter(formatOf)).map(bestFirst)).toEqual([
    ['上盖.STEP', '上盖.stl'],
    ['底座.igs'],
  ]);
  expect(copiesAmong(['STEP/轴.step', '轴.step', 'STL/轴.stl'])).toEqual([
    ['STEP/轴.step', 'STL/轴.stl'],
    ['轴.step'],
  ]);
  expect(unreadable(saved)).toEqual(['轴.sldprt']);
  // The assembly holds the part.
  expect(unreadable(unpacked('夹具.sldasm', '轴.sldprt', '夹具.step'))).toEqual([]);
});

test.each([
  ['Chinese', '\xc9\xcf\xb8\xc7', '上盖'],
  ['Western', 'Geh\xe4use', 'Gehäuse'],
])('an archive of an old %s program has readable names', (_, written, name) => {
  const plain = 'A'.repeat(written.length);
  const archive = zip({ [`${plain}.step`]: '' })
    .toString('latin1')
    .replaceAll(plain, written);
  expect(read(Buffer.from(archive, 'latin1')).tops).toEqual([`${name}.step`]);
});

test('a damaged archive and one that would fill the memory are refused, unless nobody reads what is large', () => {
  expect(() => read(Buffer.from('no archive'))).toThrow();
  const withLarge = (name: string) => {
    const archive = Buffer.from(zipSync({ [name]: randomBytes(600_000) }));
    // In the list at the end of the archive stands how large each file will be.
    archive.writeUInt32LE(2 ** 29, archive.indexOf('PK\x01\x02') + 24);
    return archive;
  };
  expect(() => read(withLarge('a.step'))).toThrow('TASK_OUT_OF_LIMIT');
  expect(unreadable(unpack(withLarge('a.sldprt'), isUseful))).toEqual(['a.sldprt']);
});
