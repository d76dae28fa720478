import { randomBytes } from 'node:crypto';
import { strToU8, zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { WORLD } from '../model/geometry/vector.ts';
import { unpack } from './archive.ts';
import type { CadBody, CadContent, CadPart } from './CadModel.ts';
import { bestFirst, formatOf } from './formats.ts';
import { withRowsHidden } from './hiding.ts';
import { joined } from './joined.ts';
import { copiesAmong, lackedBy, sortOut, titleOf, unreadable } from './references.ts';

const zip = (files: Record<string, string>) =>
  Buffer.from(
    zipSync(Object.fromEntries(Object.entries(files).map(([name, text]) => [name, strToU8(text)]))),
  );

const read = (archive: Uint8Array) => sortOut(unpack(archive));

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
  const files = unpack(zip(Object.fromEntries(sides)));
  expect(sortOut(files)).toEqual({ tops: ['left/case.step', 'right/case.step'], missing: [] });
  expect(titleOf(files, 'left/case.step')).toBe('left/case');
});

test('copies in other formats count as one part, and what only another program reads is missing', () => {
  const unpacked = (...names: string[]) => unpack(zip(Object.fromEntries(names.map(name => [name, '']))));
  const saved = unpacked('上盖.stl', '上盖.STEP', '上盖.prt.2', '~$轴.sldprt', '轴.sldprt', '底座.igs');
  expect(copiesAmong([...saved.keys()].filter(formatOf)).map(bestFirst)).toEqual([
    ['上盖.STEP', '上盖.stl'],
    ['底座.igs'],
  ]);
  expect(copiesAmong(['Pin.step', 'STEP/Pin.step', 'STL/pin.stl'])).toEqual([
    ['Pin.step', 'STL/pin.stl'],
    ['STEP/Pin.step'],
  ]);
  expect(unreadable(saved)).toEqual(['轴.sldprt']);
  // The assembly holds the part.
  expect(unreadable(unpacked('夹具.sldasm', '轴.sldprt', '夹具.step'))).toEqual([]);
});

const mass = { area: 1, volume: 1, center: WORLD.origin };
const shape: CadPart = { name: '轴', bodies: [{ name: '', faces: [], mass }] };
const assembly: CadContent = {
  name: '夹具',
  parts: { shaft: shape },
  instances: [
    { id: '1', name: '组', frame: WORLD },
    { id: '2', name: '左轴', proto: 'shaft', parent: '1', frame: WORLD },
  ],
};

test('what only another program reads is not missing where a file of another name holds it', () => {
  expect(lackedBy(assembly, ['总装.sldasm', 'C/轴.SLDPRT'])).toEqual([]);
  expect(lackedBy(assembly, ['轴.sldprt', '螺钉.sldprt'])).toEqual(['螺钉.sldprt']);
  expect(lackedBy(assembly, ['总装.sldasm'])).toEqual(['总装.sldasm']);
  expect(lackedBy({ ...assembly, parts: {} }, ['轴.sldprt'])).toEqual(['轴.sldprt']);
});

test('files that come together are told apart by name, and all in them keep the numbers that comments know', () => {
  const part: CadContent = { name: '轴', title: 'GH-001', parts: { part: shape }, instances: [] };
  const { instances } = joined([{ ...assembly, title: '左夹具' }, part, { ...assembly, title: '右夹具' }]);
  expect(instances.map(({ id, name, parent }) => [id, name, parent])).toEqual([
    ['6', '左夹具', undefined],
    ['1', '组', '6'],
    ['2', '左轴', '1'],
    ['3', '轴', undefined],
    ['8', '右夹具', undefined],
    ['4', '组', '8'],
    ['5', '左轴', '4'],
  ]);
});

test('what came along once more, alone or as triangles, is hidden', () => {
  const body = (volume: number) => ({ name: '', faces: [], mass: { area: 1, volume, center: WORLD.origin } });
  const holder = { ...assembly, parts: { shaft: { name: 'Shaft', bodies: [body(100)] } } };
  const alone = (volume: number, mesh?: CadBody['mesh']): CadContent => ({
    title: 'SHAFT',
    parts: { SHAFT: { name: 'SHAFT', bodies: [{ ...body(volume), mesh }] } },
    instances: [],
  });
  const printed = (volume: number) => alone(volume, { V: [], N: [], I: [] });
  const isHidden = (model: CadContent) => joined([model, holder]).instances[0]?.hidden ?? false;
  // Another part, or a newer form of this one, has the same name.
  expect([printed(99.5), printed(80), alone(100), alone(99.9)].map(isHidden)).toEqual([
    true,
    false,
    true,
    false,
  ]);
  const shaft: CadContent = { name: 'SHAFT', title: 'GH-001', parts: holder.parts, instances: [] };
  expect(joined([shaft, { ...printed(100), name: 'SHAFT' }]).instances[0]?.name).toBe('SHAFT');
});

test('what a file hides stays hidden only where it can be shown again', () => {
  const hidden: CadPart = { name: '罩', bodies: [{ name: '', faces: [], hidden: true }] };
  const both: CadPart = { name: '座', bodies: [...shape.bodies, ...hidden.bodies] };
  const place = (id: string, proto: string, parent?: string) => ({
    id,
    name: id,
    proto,
    frame: WORLD,
    ...(parent && { parent }),
  });
  const placed = (...instances: CadContent['instances']) =>
    withRowsHidden({ parts: { shape, hidden, both }, instances })
      .instances.filter(row => row.hidden)
      .map(({ id }) => id);
  const group = { id: 'group', name: '', frame: WORLD };
  expect(placed(place('a', 'hidden'), place('b', 'both'))).toEqual(['a']);
  expect(placed(group, place('a', 'hidden', 'group'), place('b', 'shape', 'group'))).toEqual([]);
  expect(placed(group, place('a', 'hidden', 'group'), place('b', 'shape'))).toEqual(['group']);
  expect(placed(place('a', 'hidden'))).toEqual([]);
  const alone = (part: CadPart) =>
    withRowsHidden({ parts: { part }, instances: [] }).parts.part?.bodies.map(body => body.hidden);
  expect([both, hidden].map(alone)).toEqual([[undefined, true], [undefined]]);
});

test('an archive in another one is a folder of what is not beside it, and a damaged one keeps nothing back', () => {
  const pin = zip({ '销.step': 'as beside it', '轴.STEP': 'as beside it' });
  const packed = {
    'STEP.zip': pin,
    // Some archives hold themselves, and would never end.
    'STL.zip': Buffer.from(zipSync({ '轴.step': strToU8('another'), 'STL.zip': pin })),
    'old.zip': pin.subarray(9),
    '轴.step': strToU8('as beside it'),
  };
  const files = unpack(Buffer.from(zipSync(packed)));
  expect([...files.keys()]).toEqual(['轴.step', 'STEP/销.step', 'STL/轴.step']);
});

test.each([
  ['an old Chinese program', '\xc9\xcf\xb8\xc7', '上盖'],
  ['an old Western program', 'Geh\xe4use', 'Gehäuse'],
  ['an old German program', 'Gr\xf6\xdfe', 'Größe'],
  [
    'a program that cuts names',
    Buffer.from('左上盖加厚型').toString('latin1').slice(0, -1),
    '左上盖加厚\ufffd',
  ],
])('an archive of %s has readable names', (_, written, name) => {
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
  const packedTwice = zipSync({ 'all.zip': withLarge('a.step'), 'b.step': strToU8('') });
  expect(() => read(packedTwice)).toThrow('TASK_OUT_OF_LIMIT');
  expect(unreadable(unpack(withLarge('a.sldprt')))).toEqual(['a.sldprt']);
});
