import { Vector3 } from 'three';
import { expect, it } from 'vitest';
import { Kernel } from '../../../../service/model/kernel.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import type { Triple } from '../../scene/types.ts';
import { DocumentLoader } from '../DocumentLoader.ts';
import { emptyWorkspace, received } from '../testPart.ts';
import {
  checkClosedLoop,
  checkSamePoint,
  getElementByEntity,
  getElementByFeature,
  getRelateFaces,
} from './geometryChecks.ts';

it.each([
  [1e-11, 0, true],
  [-1e-12, 0, true],
  [0.5, 0.5000000001, false],
])('compares points to ten decimals: %d and %d', (a, b, isSame) => {
  expect(checkSamePoint(new Vector3(a), new Vector3(b))).toBe(isSame);
});

it('tells closed profiles from open ones', () => {
  const corners: Triple[] = [
    [0, 0, 0],
    [4, 0, 0],
    [4, 3, 0],
    [0, 3, 0],
  ];
  const sides = corners.map((startPoint, i) => ({
    params: { startPoint, endPoint: corners[(i + 1) % 4] as Triple },
  }));
  const circle = { params: { startPoint: corners[1], endPoint: corners[1] } };
  expect([sides, sides.slice(1), [circle], []].map(checkClosedLoop)).toEqual([true, false, true, true]);
});

it('finds what stands for a body, a sketch or a feature, and the faces beside an edge', () => {
  emptyWorkspace();
  DocumentLoader.parseModelData(received(new Kernel().document('fixture').load()));
  const typeOf = (type: EntityType) =>
    getElementByEntity(entityManager.entityList.find(entity => entity.type === type))?.type;
  const { SOLID, SKETCH, DATUMPLANE, SHELL } = EntityType;
  expect([SOLID, SKETCH, DATUMPLANE, SHELL].map(typeOf)).toEqual([
    expect.toBeOneOf([ElementType.EDGE, ElementType.FACE]),
    ElementType.CURVE,
    ElementType.DATUMPLANE,
    undefined,
  ]);
  const edge = elementManager.elementList.find(({ type }) => type === ElementType.EDGE);
  expect(edge && getRelateFaces(edge).length).toBe(2);
  expect(getElementByFeature({ id: edge?.hi ?? 0 }, [ElementType.EDGE])).toBe(edge);
});
