import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { AssemblyDocument } from '../../../../service/model/assembly/AssemblyDocument.ts';
import { Kernel } from '../../../../service/model/kernel.ts';
import { sightGlass } from '../../../../service/model/samples/sightGlass.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { DocumentLoader } from '../../model/DocumentLoader.ts';
import { joinSession, sessionServices } from '../../model/sessionServices.ts';
import { emptyWorkspace, received } from '../../model/testPart.ts';
import { DocType, ElementType, EntityType, GeomType } from '../../scene/enums.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { ElementInfo } from '../elementInfo/ElementInfo.ts';
import { makeElementInfo } from '../elementInfo/elementInfoBuilder.ts';
import { runningCommand } from '../runningCommand.ts';
import { addAxisInfo, addInfo, compareParams, isAxis, isSameEntity } from './addInfo.ts';
import { axisSlot, filterElementInfo, filterEntityInfo, filterFeatureInfo } from './filterRules.ts';
import { placesOf } from './highlight.ts';
import { type FilterRule, PickSlots } from './PickSlots.ts';

beforeEach(() => {
  emptyWorkspace();
  DocumentLoader.parseModelData(received(new Kernel().document('fixture').load()));
});

const all = (type: ElementType) => elementManager.elementList.filter(element => element.type === type);

it('takes what was selected before and fits, and follows what the model loses', () => {
  const [edge, face, other] = [ElementType.EDGE, ElementType.FACE, ElementType.FACE].map(
    (type, i) => all(type)[i],
  ) as Element[];
  selectionManager.addMultipleSelectElements([edge, face, other]);
  runningCommand.begin('MoveFace');
  onTestFinished(() => runningCommand.end());
  const picks = new PickSlots({
    faces: { title: '移动的面', pickPriority: [ElementType.FACE], filterRules: [makeElementInfo] },
  });
  picks.takeSelection();
  const ids = () => picks.state.picked.faces.map(({ id }) => id);
  expect(ids()).toEqual([face?.id, other?.id]);
  expect(selectionManager.selectedElements).toEqual([face, other]);
  elementManager.removeElement(face?.id ?? '');
  eventBus.emit('modelChanged');
  expect(ids()).toEqual([other?.id]);
});

it('keeps one line or two points in an axis slot, and the latest pick in a full one', () => {
  const [a, b, c] = all(ElementType.VERTEX).map(makeElementInfo) as [ElementInfo, ElementInfo, ElementInfo];
  const edge = makeElementInfo(all(ElementType.EDGE)[0] as Element) as ElementInfo;
  const axisAfter = (...picked: ElementInfo[]) => picked.reduce(addAxisInfo, []);
  expect(axisAfter(a, b, b)).toEqual([a, b]);
  expect(axisAfter(a, b, c)).toEqual([a, c]);
  expect(axisAfter(a, b, edge, edge)).toEqual([edge]);
  expect(axisAfter(edge, a)).toEqual([a]);
  expect(addInfo([a, b], b, 2)).toEqual([a, b]);
  expect(addInfo([a, b], c, 2)).toEqual([a, c]);
});

it('knows what belongs to the same body', () => {
  const [body, other] = entityManager.entityList
    .filter(({ type }) => type === EntityType.SOLID)
    .map(({ id }) => elementManager.getElementsByEntity(id));
  const [first] = body ?? [];
  const isWithFirst = (element?: Element) =>
    isSameEntity([makeElementInfo(first as Element) as ElementInfo], {
      element: element as Element,
      instance: null,
    });
  expect([body?.at(-1), other?.[0]].map(isWithFirst)).toEqual([true, false]);
});

it('takes elements of instances where a slot wants them, all of one body, and none while it is locked', () => {
  const before = { ...sessionServices };
  joinSession({ ...before, documentType: () => DocType.ASSEMBLY });
  onTestFinished(() => joinSession(before));
  emptyWorkspace();
  DocumentLoader.parseModelData(received(new AssemblyDocument(sightGlass).load()));
  runningCommand.begin('Mate');
  onTestFinished(() => runningCommand.end());
  const face = { title: '面', pickPriority: [ElementType.FACE], filterRules: [makeElementInfo] };
  const picks = new PickSlots({
    own: face,
    any: { ...face, takesInstances: true, sameEntity: true },
    axis: { title: '轴', ...axisSlot },
  });
  const instances = assemblyManager.instances.filter(({ protoRef }) => protoRef);
  const takenBy = (slot: 'own' | 'any' | 'axis', type: ElementType) => {
    for (const instance of instances)
      for (const element of [...(instance.protoRef?.elementMap.values() ?? [])])
        if (element.type === type) selectionManager.addSelectInstanceElement(element, instance, null);
    picks.activate(slot);
    picks.takeSelection();
    return picks.state.picked[slot];
  };
  expect(takenBy('own', ElementType.FACE)).toEqual([]);
  picks.lock('any');
  expect(takenBy('any', ElementType.FACE)).toEqual([]);
  picks.lock('any', false);
  const faces = takenBy('any', ElementType.FACE);
  expect(new Set(faces.map(({ instanceId }) => instanceId))).toEqual(new Set([instances[0]?.id]));
  expect(faces[0]?.name).toBe(`${instances[0]?.name}的面[0]`);
  expect(selectionManager.selectedInstanceElements.length).toBe(faces.length);
  const axis = takenBy('axis', ElementType.EDGE);
  expect([axis.length, isAxis(axis), isAxis([])]).toEqual([1, true, false]);

  const { state } = picks;
  picks.activate('own');
  expect(compareParams(state, picks.state)).toBe(true);
  picks.changeInvert('axis');
  expect(compareParams(state, picks.state)).toBe(false);
  assemblyManager.deleteInstance(instances[0]?.id ?? '');
  eventBus.emit('modelChanged');
  expect(picks.state.picked.any).toEqual([]);
});

it('makes infos of bodies, features and faces of a kind', () => {
  const faces = all(ElementType.FACE);
  const taken = (rule: FilterRule) => new Set(faces.flatMap(face => rule(face)?.name ?? []));
  const [plane, cylinder] = [GeomType.PLANE, GeomType.CYLINDER].map(type => taken(filterElementInfo(type)));
  expect([plane?.size, cylinder?.size].every(Boolean)).toBe(true);
  expect((plane?.size ?? 0) + (cylinder?.size ?? 0)).toBeLessThanOrEqual(faces.length);
  expect([taken(filterEntityInfo(EntityType.SOLID)), taken(filterEntityInfo(EntityType.SHELL))]).toEqual([
    new Set(entityManager.entityList.filter(({ type }) => type === EntityType.SOLID).map(({ name }) => name)),
    new Set(),
  ]);
  const [sketched] = all(ElementType.CURVE).flatMap(
    curve => filterEntityInfo(EntityType.SKETCH)(curve) ?? [],
  );
  expect([sketched?.name, sketched && placesOf(sketched).length]).toEqual(['草图1', 10]);
  // An extrusion is no feature that a command can take.
  expect([taken(filterFeatureInfo()), taken(filterFeatureInfo('Fillet'))]).toEqual([
    new Set(['螺纹']),
    new Set(),
  ]);
});
