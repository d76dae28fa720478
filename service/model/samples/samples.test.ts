import { expect, it } from 'vitest';
import { type Mesh, volumeOf } from '../geometry/mesh.ts';
import { PartDocument } from '../part/PartDocument.ts';
import { assemblies, parts } from './index.ts';

const placed = Object.values(assemblies).flatMap(({ protos }) => Object.values(protos));
const samples = { ...parts, ...Object.fromEntries(placed.map(({ name, part }) => [name, part])) };
const bodies = Object.entries(samples).flatMap(([name, sample]) => {
  const { elements, entities } = new PartDocument(sample).content;
  return [...entities.values()]
    .filter(({ Type }) => Type === 4)
    .map(entity => ({ title: `${name}: ${entity.Name}`, entity, elements }));
});

it.each(bodies)('$title is a closed body that looks outward', ({ entity, elements }) => {
  const { Faces = [], Edges = [], Vertices = [] } = entity.TopoData ?? {};
  const uses = new Map<number, number>();
  for (const edge of Faces.flatMap(face => face.Loops ?? []).flatMap(loop => Array.from(loop.Coedges ?? [])))
    uses.set(edge, (uses.get(edge) ?? 0) + 1);
  expect([...uses.values()].filter(count => count !== 2)).toEqual([]);
  expect([...uses.keys()].sort()).toEqual(Edges.map(({ ID }) => ID).sort());
  const named = [...Faces, ...Edges, ...Vertices].map(({ ID = 0 }) => elements.get(ID));
  expect(named).not.toContain(undefined);

  const meshes = Faces.flatMap(({ ID = 0 }) => elements.get(ID)?.D ?? []) as Mesh[];
  const volume = meshes.reduce((sum, mesh) => sum + volumeOf(mesh), 0);
  expect(volume).toBeGreaterThan(100);
});

it('names every piece, so that a comment can be about it', () => {
  const pieces = Object.values(samples).flatMap(sample => [
    ...new PartDocument(sample).content.elements.values(),
  ]);
  expect(pieces.filter(({ TID }) => !TID)).toEqual([]);
});
