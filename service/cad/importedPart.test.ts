import { expect, it } from 'vitest';
import { Kernel } from '../model/kernel.ts';
import type { Plain } from '../model/records.ts';
import type { CadBody } from './CadModel.ts';
import { asModel } from './kept.ts';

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
