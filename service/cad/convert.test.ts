import { readFileSync } from 'node:fs';
import { basename } from 'node:path';
import { expect, it } from 'vitest';
import { volumeOf } from '../model/geometry/mesh.ts';
import { Kernel } from '../model/kernel.ts';
import type { Plain } from '../model/messages/records.ts';
import { type CadModel, Unreadable } from './CadModel.ts';
import { convert } from './convert.ts';
import { fakeReader } from './fakeReader.ts';
import { asModel } from './kept.ts';

const read = (path: string, content: Uint8Array = readFileSync(`service/cad/${path}`)) =>
  convert(new Map([[basename(path), content]]), basename(path));

/** Asks the kernel as a client does that has the model open. */
function opened(model: CadModel) {
  const document = new Kernel(() => asModel(model)).document('imported');
  const ask = (Type: string, config: object) =>
    document.run([{ Type, Hid: 0, Config: JSON.stringify(config), FeatureUUID: '' }], 'user').Data;
  return { loaded: document.load().Data as Plain<'AssemblyPartData'>, ask };
}

it('reads a part that lies metres from its origin, with its colours and exact figures', async () => {
  const { model } = await read('farPlate.step');
  const [part] = Object.values(model.parts);
  const [body] = part?.bodies ?? [];
  const volume = 40 * 30 * 10 - Math.PI * 5 ** 2 * 10;
  expect(model.instances).toEqual([]);
  expect(body).toMatchObject({
    name: 'plate',
    color: '#3366cc',
    mass: { volume: expect.closeTo(volume, 6) },
  });
  expect(body?.mass?.center).toEqual([3320, 15, 805].map(value => expect.closeTo(value, 6)));
  expect(body?.faces).toHaveLength(7);
  expect(body?.faces.filter(({ color }) => color === '#ff8000')).toHaveLength(1);
  const drawn = body?.faces.reduce((sum, { mesh }) => sum + volumeOf(mesh), 0) ?? 0;
  expect(Math.abs(drawn / volume - 1)).toBeLessThan(0.005);

  const { loaded, ask } = opened(model);
  const bore = loaded.Elements?.find(({ G }) => G === 51)?.ID;
  expect(ask('getMeasureInfo', { GeomIds: [bore] })).toMatchObject({
    Value: { Area: expect.closeTo(2 * Math.PI * 5 * 10, 6), Radius: 5 },
  });
  const mass = () => ask('QueryMassProperties', { EntityIds: [], InstanceIds: [] });
  expect(mass()).toMatchObject({ Volume: expect.closeTo(volume, 6) });

  // The bore grows with the plate.
  const top = loaded.Elements?.find(({ A }) => A?.Geometry?.Box?.MinCorner?.[2] === 810)?.ID;
  const up = [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 5];
  ask('createMoveFace', { MoveFaces: [top], TransformMatrix: up });
  const { Volume = 0 } = mass() as Plain<'MassPropertyData'>;
  expect(Volume).toBeCloseTo(1.5 * volume, 6);
  // Tilted about its own middle, the top leaves the volume as it was.
  const [sine, cosine] = [Math.sin(0.1), Math.cos(0.1)];
  const [x, z] = [3320 - cosine * 3320 - sine * 815, 815 + sine * 3320 - cosine * 815];
  const turned = [cosine, 0, -sine, 0, 1, 0, sine, 0, cosine, x, 0, z];
  ask('createMoveFace', { MoveFaces: [top], TransformMatrix: turned });
  expect((mass() as Plain<'MassPropertyData'>).Volume).toBeCloseTo(Volume, 3);
  // The plate is so far from the axis that its top would end below its bottom.
  const tilted = [0.995, 0, -0.0998, 0, 1, 0, 0.0998, 0, 0.995, 0, 0, 0];
  expect(ask('createMoveFace', { MoveFaces: [top], TransformMatrix: tilted })).toBeUndefined();
});

it('reads an assembly with Chinese names and numbers as names, whose instances share a part', async () => {
  const pins = readFileSync('service/cad/pins.step', 'utf8')
    .replaceAll("'\\X2\\9500\\X0\\'", "'6208'")
    .replace("OCCURRENCE('3',''", "OCCURRENCE('3','\\X2\\53F39500\\X0\\'");
  // The part of the pin is blue, its only body isn't.
  const yellow = pins.slice(pins.indexOf('#341='), pins.indexOf('#349='));
  const blue = yellow.replaceAll('#34', '#35').replace('0.8,0.8,0.2', '0.,0.,1.').replace('#259', '#258');
  const colored = pins.replace('(#348)', '(#348,#358)').replace('#349=', `${blue}#349=`);
  const { model } = await read('pins.step', Buffer.from(colored));
  expect(model.instances).toMatchObject([
    { id: '1', name: '底板' },
    { id: '2', name: '销组', frame: { origin: [20, 15, -5] } },
    { id: '3', name: '6208', parent: '2' },
    { id: '4', name: '右销', parent: '2', frame: { origin: [0, 0, 40] } },
  ]);
  expect(Object.values(model.parts).map(({ name }) => name)).toEqual(['底板', '6208']);
  expect(Object.values(model.parts)[1]?.bodies).toMatchObject([{ color: '#cccc33' }]);
  const { loaded, ask } = opened(model);
  expect(loaded.ProtoDatas).toHaveLength(2);
  const volume = 12_000 - 250 * Math.PI + 2 * 625 * Math.PI;
  expect(ask('QueryMassProperties', { EntityIds: [], InstanceIds: [] })).toMatchObject({
    Volume: expect.closeTo(volume, 6),
  });
});

it('keeps the names of bodies and small numbers as names, and hides what the file hides', async () => {
  const pins = readFileSync('service/cad/pins.step', 'utf8')
    .replaceAll("'\\X2\\9500\\X0\\'", "'7'")
    .replace('HEADER;', 'HEADER;/* of a workshop */')
    .replace('END-ISO', `${'/* * */\n'.repeat(40)}END-ISO`)
    .replace('(#11,#259)', '(#11,#259,#350)')
    .replace(
      "#259=MANIFOLD_SOLID_BREP(''",
      "/**/#350=MANIFOLD_SOLID_BREP('#30',#31);\n#259=MANIFOLD_SOLID_BREP('\\X2\\51F853F0\\X0\\-\\X\\D85'",
    )
    .replace('#349=', "#351=STYLED_ITEM('',(#347),#30);\n#352=INVISIBILITY((#351));\n#349=")
    .replace('(#348)', '(#348,#351)');
  const { model } = await read('pins.step', Buffer.from(pins));
  expect(model.instances).toMatchObject([
    { name: '底板', hidden: true },
    { name: '销组' },
    { name: '7' },
    { name: '7' },
  ]);
  expect(model.instances.filter(({ hidden }) => hidden)).toHaveLength(1);
  const { loaded } = opened(model);
  const bodies = loaded.ProtoDatas?.map(({ Entities }) => Entities?.filter(({ TopoData }) => TopoData));
  expect(bodies?.[1]).toMatchObject([{ Name: '凸台-Ø5' }, { Name: '实体2' }]);
});

it('finds the single part of an assembly whose other components have no shape', async () => {
  const pins = readFileSync('service/cad/pins.step', 'utf8');
  // The plate has its colour from its instance, and can be seen through.
  const plateAlone = pins
    .replace("ADVANCED_BREP_SHAPE_REPRESENTATION('',(#11,#259)", "SHAPE_REPRESENTATION('',(#11)")
    .replace(
      '(#348),#312);',
      `(#350),#312);
#350=STYLED_ITEM('',(#351),#30);
#351=PRESENTATION_STYLE_BY_CONTEXT((#346),#352);
#352=SHAPE_REPRESENTATION('',(#11),#23);
#353=SHAPE_DEFINITION_REPRESENTATION(#234,#352);
#354=SURFACE_STYLE_RENDERING_WITH_PROPERTIES($,#341,(#355));
#355=SURFACE_STYLE_TRANSPARENT(0.75);`,
    )
    .replace('(#344)', '(#344,#354)');
  const { model } = await read('pins.step', Buffer.from(plateAlone));
  const [plate] = model.single?.bodies ?? [];
  expect([model.single?.name, plate]).toMatchObject([
    '夹具',
    { name: '底板', color: '#cccc33', opacity: 0.25 },
  ]);
  // A face with a colour of its own would hide what lies behind it.
  expect(plate?.faces.filter(({ color }) => color)).toEqual([]);
  // Neither the plate nor the second pin is placed any more.
  const pinInGroup = pins.replace(/^#(22[4-9]|23[0-6]|33[0-4])=.*\n/gm, '');
  const { model: group } = await read('pins.step', Buffer.from(pinInGroup));
  expect(group.instances.map(({ name }) => name)).toEqual(['销组', '销']);
  expect(group.single).toBeUndefined();
});

it('keeps the colour of a body whose faces do not hold together', async () => {
  const pins = readFileSync('service/cad/pins.step', 'utf8');
  // The pin has two faces of the plate, too, and a whole plate beside it.
  const apart = pins
    .replace('(#261,#304,#308)', '(#261,#304,#308,#32,#200)')
    .replace('(#11,#259)', '(#11,#259,#350)')
    .replace('#259=', "#350=MANIFOLD_SOLID_BREP('',#31);\n#259=");
  const { model } = await read('pins.step', Buffer.from(apart));
  const colors = Object.values(model.parts)[1]?.bodies.map(({ color }) => color);
  expect(colors).toEqual(['#cccc33', undefined, '#cccc33', '#cccc33']);
});

it('shows the part of a sphere that belongs to the body where the file describes the rest of it', async () => {
  const { model } = await read('halfBall.step');
  const [body] = Object.values(model.parts).flatMap(({ bodies }) => bodies);
  const round = body?.faces.filter(({ surface }) => surface?.kind === 'sphere') ?? [];
  expect(round.map(({ area }) => area)).toEqual(
    [100 * Math.PI, 100 * Math.PI].map(area => expect.closeTo(area, 6)),
  );
  expect(body?.mass).toMatchObject({
    volume: expect.closeTo((2000 * Math.PI) / 3, 6),
    area: expect.closeTo(300 * Math.PI, 6),
    center: [0, 3.75, 0].map(value => expect.closeTo(value, 6)),
  });
  const drawn = body?.faces.reduce((sum, { mesh }) => sum + volumeOf(mesh), 0) ?? 0;
  expect(drawn / ((2000 * Math.PI) / 3)).toBeCloseTo(1, 2);
  const { loaded, ask } = opened(model);
  const ball = loaded.Elements?.find(({ G }) => G === 64)?.ID;
  expect(ask('getMeasureInfo', { GeomIds: [ball] })).toMatchObject({ Value: { Radius: 10 } });
});

it('covers the whole of a thin coil', async () => {
  const { model } = await read('coil.step');
  const [body] = Object.values(model.parts).flatMap(({ bodies }) => bodies);
  const volume = Math.PI * 0.3 ** 2 * Math.hypot(2 * Math.PI * 11, 1.7);
  expect(body?.mass?.volume).toBeCloseTo(volume, 2);
  const drawn = body?.faces.reduce((sum, { mesh }) => sum + volumeOf(mesh), 0) ?? 0;
  expect(Math.abs(drawn / volume - 1)).toBeLessThan(0.05);
});

it('knows simple surfaces that a file describes as pieces of larger ones', async () => {
  const plate = readFileSync('service/cad/farPlate.step', 'utf8');
  const whole = /=(PLANE|CYLINDRICAL_SURFACE)(.*);/g;
  let id = 9000;
  const pieces = plate.replace(whole, (_, kind, rest) => {
    id += 1;
    const [width, height] = kind === 'PLANE' ? [-900, 900] : [0, 2 * Math.PI];
    const limits = `${width.toFixed(9)},${height.toFixed(9)},-900.,900.`;
    return `=RECTANGULAR_TRIMMED_SURFACE('',#${id},${limits},.T.,.T.);\n#${id}=${kind}${rest};`;
  });
  const surfaces = async (content: string) => {
    const { model } = await read('plate.step', Buffer.from(content));
    return Object.values(model.parts)[0]?.bodies[0]?.faces.map(({ surface }) => surface);
  };
  const expected = (await surfaces(plate))?.map(surface =>
    surface?.kind === 'cylinder' ? { ...surface, origin: [3320, 15, expect.any(Number)] } : surface,
  );
  expect(await surfaces(pieces)).toEqual(expected);
});

it.each([
  ['after its file where that tells no name', "'',''", '支架'],
  [
    'by its Chinese name and not its number, also where a line ends within it',
    "'40011','\\X2\\5B89\n88C5677F\\X0\\'",
    '安装板',
  ],
])('names a part %s', async (_, written, name) => {
  const plate = readFileSync('service/cad/plate.step', 'utf8');
  const content = plate.replace(/(?<=PRODUCT\()'.*?','.*?'/, () => written);
  const { model } = await read('支架.step', Buffer.from(content));
  expect(Object.values(model.parts)).toMatchObject([{ name }]);
});

it('ends a damaged, empty or greedy file as a failure, and reads the next one', async () => {
  const content = readFileSync('service/cad/pins.step');
  const shapeless = `${content}`.replace(/ADVANCED_BREP_(SHAPE_REPRESENTATION\('',\(#\d+),#\d+/g, '$1');
  const files = new Map([['pins.step', content]]);
  const ends = await Promise.allSettled([
    read('cut.step', content.subarray(0, content.length / 2)),
    read('shapeless.step', Buffer.from(shapeless)),
    read(
      'noise.igs',
      content.map(byte => byte ^ 85),
    ),
    convert(files, 'pins.step', undefined, { seconds: 0.2, megabytes: 3000 }),
    convert(files, 'pins.step', undefined, { seconds: 300, megabytes: 90 }),
    read('pins.step'),
  ]);
  expect(ends.map(end => end.status === 'fulfilled' || end.reason)).toEqual([
    ...Array.from({ length: 5 }, () => new Unreadable('FAILURE')),
    true,
  ]);
});

it.each([
  ['can not start, as after an update of Node', '', 'ENOENT'],
  ['the system ends for want of memory', 'kill -KILL $$', 'SIGKILL'],
  ['lacks a module, as while they are installed', 'exit 1', 'ended by 1'],
])('outlives a reader that %s, and does not blame the file', async (_, program, reason) => {
  fakeReader(program);
  const failure = await read('pins.step').catch(error => error);
  expect(failure).not.toBeInstanceOf(Unreadable);
  expect(failure.message).toContain(reason);
});
