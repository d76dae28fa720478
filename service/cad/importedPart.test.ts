import { expect, it } from 'vitest';
import { Kernel } from '../model/kernel.ts';
import { massesOf } from '../model/measuring/mass.ts';
import type { Plain } from '../model/messages/records.ts';
import { runOnPart } from '../model/part/commands.ts';
import { PartDocument } from '../model/part/PartDocument.ts';
import type { CadBody } from './CadModel.ts';
import { importedPart } from './importedPart.ts';
import { asModel } from './kept.ts';
import { openLibrary } from './library.ts';
import { readBodies } from './readBodies.ts';

const { PI } = Math;
const mass = { area: 0, volume: 0, center: [0, 0, 0] } as const;
const empty: CadBody = { name: '', faces: [], edges: [], vertices: [], mass };
const wire: CadBody = {
  name: '',
  faces: [],
  edges: [{ points: [0, 0, 0, 10, 0, 0], length: 10, ends: [0, 1], kind: 'line' }],
};

function opened(bodies: readonly CadBody[]) {
  const model = { parts: { part: { name: '支架', bodies } }, instances: [], missing: [] };
  const { Entities = [] } = new Kernel(() => asModel(model)).document('imported').load()
    .Data as Plain<'AssemblyPartData'>;
  return Entities.filter(({ TopoData }) => TopoData).map(({ ID, Name }) => ({ ID, Name }));
}

it('leaves out a body that has nothing to show, but not its id', () => {
  const [first, other] = opened([wire, empty, wire]);
  expect(other?.ID).toBe((first?.ID ?? 0) + 2);
  expect(opened([empty, wire])).toMatchObject([{ Name: '支架' }]);
});

it('tells the true area of an open shell, not that of its triangles', () => {
  const mesh = { V: [0, 0, 0, 6, 0, 0, 0, 4, 0], N: [0, 0, 1, 0, 0, 1, 0, 0, 1], I: [0, 1, 2] };
  const patch: CadBody = { name: '', faces: [{ mesh, area: 12.5 }] };
  const model = { parts: { part: { name: '', bodies: [patch, patch] } }, instances: [], missing: [] };
  const Config = JSON.stringify({ EntityIds: [], InstanceIds: [] });
  const question = { Type: 'QueryMassProperties', Hid: 0, Config, FeatureUUID: '' };
  const { Data } = new Kernel(() => asModel(model)).document('imported').run([question], '');
  expect(Data).toMatchObject({ Area: 25, Volume: 0 });
});

it.each([
  [
    'rod whose wall was moved aside',
    5,
    'CylSurfaceData',
    [4, 0, 0],
    { volume: 750 * PI, center: [4, 0, 15] },
  ],
  ['rod whose end was moved', 5, 'PlaneSurfaceData', [0, 0, -6], { volume: 600 * PI, center: [0, 0, 12] }],
  [
    'cone whose end was moved',
    20,
    'PlaneSurfaceData',
    [0, 0, -6],
    { volume: 3192 * PI, center: [0, 0, (24 * 1062) / (4 * 399)] },
  ],
  [
    'cone of which little is left',
    8,
    'PlaneSurfaceData',
    [0, 0, -26],
    { volume: ((4 * 81.16) / 3) * PI, center: [0, 0, 166.48 / 81.16] },
  ],
] as const)('weighs a %s', async (_, radius, kind, shift, { volume, center }) => {
  const occ = await openLibrary();
  const shape =
    radius === 5 ? new occ.BRepPrimAPI_MakeCylinder_1(5, 30) : new occ.BRepPrimAPI_MakeCone_1(5, radius, 30);
  const document = new PartDocument(importedPart({ name: '', bodies: readBodies(occ, shape.Shape()) }));
  const face = [...document.content.elements.values()].find(({ A }) => A?.Surface?.kind === kind);
  const TransformMatrix = [1, 0, 0, 0, 1, 0, 0, 0, 1, ...shift];
  const Config = JSON.stringify({ MoveFaces: [face?.ID], TransformMatrix });
  runOnPart(document, [{ Type: 'createMoveFace', Hid: 0, Config, FeatureUUID: '' }]);
  const [mass] = massesOf(document.twice, [], true);
  expect((mass?.volume ?? 0) / volume).toBeCloseTo(1, 5);
  expect(mass?.center).toEqual(center.map(value => expect.closeTo(value, 3)));
});

/** What lies beyond a plane at this distance from the axis of a shaft that is 30 thick. */
const beyond = (way: number) => 225 * Math.acos(way / 15) - way * Math.sqrt(225 - way ** 2);

it.each([
  ['flat', [0, -1, 0], 20 * (beyond(12) - beyond(11))],
  ['hole', [4, 0, 0], 0],
] as const)('lets the edge of a %s go around a shaft', async (kind, shift, change) => {
  const occ = await openLibrary();
  const at = (x: number, y: number, z: number) => new occ.gp_Pnt_3(x, y, z);
  const across = new occ.gp_Ax2_3(at(-2, -20, 50), new occ.gp_Dir_4(0, 1, 0));
  const removed =
    kind === 'hole'
      ? new occ.BRepPrimAPI_MakeCylinder_3(across, 3, 40)
      : new occ.BRepPrimAPI_MakeBox_4(at(-20, 12, 40), at(20, 20, 60));
  const shaft = new occ.BRepPrimAPI_MakeCylinder_1(15, 100).Shape();
  const shape = new occ.BRepAlgoAPI_Cut_3(shaft, removed.Shape(), new occ.Message_ProgressRange_1()).Shape();
  const document = new PartDocument(importedPart({ name: '', bodies: readBodies(occ, shape) }));
  const volume = () => massesOf(document.twice, [], true)[0]?.volume ?? 0;
  const before = volume();
  const face = [...document.content.elements.values()].find(({ A }) => {
    const { Norm, Radius } = (A?.Surface ?? {}) as Plain<'PlaneSurfaceData'> & Plain<'CylSurfaceData'>;
    return Norm?.[1] === 1 || Radius === 3;
  });
  const TransformMatrix = [1, 0, 0, 0, 1, 0, 0, 0, 1, ...shift];
  const Config = JSON.stringify({ MoveFaces: [face?.ID], TransformMatrix });
  const { Error: refusal } = runOnPart(document, [
    { Type: 'createMoveFace', Hid: 0, Config, FeatureUUID: '' },
  ]);
  expect([refusal, volume() - before]).toEqual([undefined, expect.closeTo(change, 1)]);
});
