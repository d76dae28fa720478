import { Matrix4, Ray, Vector3 } from 'three';
import { beforeEach, expect, it, vi } from 'vitest';
import { Kernel } from '../../../../service/model/kernel.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { DocumentLoader } from '../../model/DocumentLoader.ts';
import { emptyWorkspace, received } from '../../model/testPart.ts';
import { clippingManager, makeSectionPlane } from '../../scene/effects/ClippingManager.ts';
import { CutChoice } from '../../scene/effects/CutChoice.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';

beforeEach(() => {
  emptyWorkspace();
  DocumentLoader.parseModelData(received(new Kernel().document('fixture').load()));
});

/** Two planes through the origin cut away what has a positive x, and what has a positive y. */
const frames = [new Matrix4(), new Matrix4().makeRotationZ(Math.PI / 2)];
const planes = frames.map((frame, id) => makeSectionPlane(id, frame));

it.each<[string, boolean, 'exclude' | 'include' | null, [number, number][]]>([
  ['what no plane cuts away', false, null, [[-1, -1]]],
  [
    'what one of two planes leaves, in an intersection',
    true,
    null,
    [
      [-1, -1],
      [1, -1],
      [-1, 1],
    ],
  ],
  [
    'all of a body that is left out',
    false,
    'exclude',
    [
      [-1, -1],
      [1, -1],
      [-1, 1],
      [1, 1],
    ],
  ],
  ['less of a body that alone is cut', false, 'include', [[-1, -1]]],
])('a tap hits %s', (_, intersection, kind, hit) => {
  const face = elementManager.elementList.find(({ type }) => type === ElementType.FACE);
  const choice = new CutChoice(kind, kind ? [face?.entityId ?? ''] : []);
  clippingManager.change({ isShown: true, planes, intersection, choice });
  const corners = [-1, 1].flatMap(y => [-1, 1].map(x => [x, y] as const));
  const object = face?.obj3d;
  expect(object).toBeTruthy();
  const seen = corners.filter(([x, y]) => {
    const point = new Vector3(x, y);
    const hits = object ? [{ object, point, distance: 0, face: null }] : [];
    return clippingManager.hitsOf(hits, new Ray(point)).length > 0;
  });
  expect(seen).toEqual(hit);
});

it('a finger hits what a cut takes away until the screen has shown the cut for a while', () => {
  const object = elementManager.elementList.find(({ type }) => type === ElementType.FACE)?.obj3d;
  const point = new Vector3(1, -1);
  const hits = object ? [{ object, point, distance: 0, face: null }] : [];
  const isHit = (time: number) => clippingManager.hitsOf(hits, new Ray(point), time).length > 0;
  clippingManager.change({ isShown: true, planes });
  const later = performance.now() + 5000;
  expect(isHit(later)).toBe(true);
  vi.stubGlobal('requestAnimationFrame', (next: () => void) => next());
  eventBus.emit('afterFrame');
  expect([isHit(performance.now()), isHit(later)]).toEqual([true, false]);
});

it('cuts all again when the only body to be cut has left the model', () => {
  const [left, chosen] = entityManager.entityList.filter(({ type }) => type === EntityType.SOLID);
  const choice = new CutChoice('include', [chosen?.id ?? '']);
  const isCut = () => choice.cutsEntity(left?.id ?? '');
  expect(isCut()).toBe(false);
  entityManager.removeEntity(chosen?.id ?? '');
  expect(isCut()).toBe(true);
});

it('leaves an instance out only while the section is shown', () => {
  emptyWorkspace();
  DocumentLoader.parseModelData(received(new Kernel().document('joint').load()));
  const [instance] = assemblyManager.instances;
  const choice = new CutChoice('exclude', [instance?.id ?? '']);
  clippingManager.change({ isShown: true, planes, choice });
  expect(instance?.aloneClip).toBe(true);
  // Hidden, it is drawn with the others of its part again, in every render mode.
  clippingManager.change({ isShown: false });
  expect(instance?.aloneClip).toBe(false);
  clippingManager.change({ isShown: true });
  expect(instance?.aloneClip).toBe(true);
});
