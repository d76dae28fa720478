import { Vector3 } from 'three';
import { beforeEach, expect, it } from 'vitest';
import { Kernel } from '../../../../service/model/kernel.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { DocumentLoader } from '../DocumentLoader.ts';
import { emptyWorkspace, received } from '../testPart.ts';
import {
  checkClosedLoop,
  checkSamePoint,
  getElementByEntity,
  getElementByFeature,
  getRelateFaces,
} from './geometryChecks.ts';

beforeEach(() => {
  emptyWorkspace();
  DocumentLoader.parseModelData(received(new Kernel().document('fixture').load()));
});

it.each([
  [1e-11, 0, true],
  [-1e-12, 0, true],
  [0.500_000_000_1, 0.5, false],
])('%d and %d are one place: %s', (a, b, isSame) => {
  expect(checkSamePoint(new Vector3(a), new Vector3(b))).toBe(isSame);
});

it('knows what belongs to a body', () => {
  const [body] = entityManager.entityList.filter(({ type }) => type === EntityType.SOLID);
  const elements = elementManager.getElementsByEntity(body?.id ?? '');
  const faces = elements.filter(({ type }) => type === ElementType.FACE);
  const sides = faces.map(face => (face.topoRelations[0] ?? []) as readonly Element[]);
  const loop = sides.find(({ length }) => length > 2) ?? [];
  expect(checkClosedLoop(loop)).toBe(true);
  expect(checkClosedLoop(loop.slice(1))).toBe(false);
  expect(getRelateFaces(loop[0] as Element)).toHaveLength(2);

  const first = getElementByEntity(body) as Element;
  expect(elements).toContain(first);
  expect(getElementByFeature({ id: first.hi ?? 0 })?.hi).toBe(first.hi);
});

it('finds what stands for a sketch or a datum, and sees that a full circle is closed', () => {
  const typeOf = (type: EntityType) =>
    getElementByEntity(entityManager.entityList.find(entity => entity.type === type))?.type;
  const { SKETCH, DATUMPLANE, SHELL } = EntityType;
  expect([SKETCH, DATUMPLANE, SHELL].map(typeOf)).toEqual([
    ElementType.CURVE,
    ElementType.DATUMPLANE,
    undefined,
  ]);
  const point = [4, 0, 0] as const;
  expect(checkClosedLoop([{ params: { startPoint: point, endPoint: point } }])).toBe(true);
});
