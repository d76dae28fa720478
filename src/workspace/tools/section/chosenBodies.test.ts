import { Matrix4, type Object3D } from 'three';
import { expect, it } from 'vitest';
import { AssemblyDocument } from '../../../../service/model/assembly/AssemblyDocument.ts';
import { runOnAssembly } from '../../../../service/model/assembly/commands.ts';
import { sightGlass } from '../../../../service/model/samples/sightGlass.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { renderGroupController } from '../../model/assembly/renderGroupController.ts';
import { DocumentLoader } from '../../model/DocumentLoader.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import { emptyWorkspace, received } from '../../model/testPart.ts';
import { clippingManager, makeSectionPlane } from '../../scene/effects/ClippingManager.ts';
import { CutChoice, drawnOf } from '../../scene/effects/CutChoice.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { selectedLook } from '../trees/selectedLook.ts';
import { chooseSelected, release } from './chosenBodies.ts';

const [rods, rod, flange] = ['20', '21', '1'];

const isCut = (object: Object3D) =>
  drawnOf(object).some(({ material }) => [material].flat().some(({ clippingPlanes }) => clippingPlanes));

it('leaves a selected sub-assembly whole, with what shows its selection, until it is released', () => {
  const scene = emptyWorkspace();
  DocumentLoader.parseModelData(received(new AssemblyDocument(sightGlass).load()));
  const select = (id: string) => {
    for (const instance of assemblyManager.getInstance(id)?.subtree() ?? [])
      if (instance.protoRef)
        selectionManager.addSelectInstance(
          instance,
          instance.protoRef.elementMap.values(),
          selectedLook(instance.protoRef.obj3d),
          () => {},
        );
  };
  const areCut = () => scene.selectGroup.children.map(isCut);

  const planes = [makeSectionPlane(1, new Matrix4())];
  clippingManager.change({ isShown: true, planes, choice: new CutChoice('exclude') });
  select(rod);
  chooseSelected();
  expect(clippingManager.state.choice.ids).toEqual([rod]);
  select(rods);
  expect(areCut()).toContain(true);
  chooseSelected();
  expect(clippingManager.state.choice.ids).toEqual([rods]);
  expect(areCut()).not.toContain(true);

  select(flange);
  expect(areCut().filter(Boolean)).toHaveLength(1);
  release(rods);
  expect(areCut()).toEqual([true]);
  expect(clippingManager.state.choice.ids).toEqual([]);
});

it.each([
  ['exclude', [false]],
  ['include', [true]],
] as const)('knows a chosen sub-assembly (%s) again, with what is new in it', (kind, cut) => {
  const scene = emptyWorkspace();
  const document = new AssemblyDocument(sightGlass);
  DocumentLoader.parseModelData(received(document.load()));
  const run = (Type: string, config: object) => {
    const command = { Type, Hid: 0, Config: JSON.stringify(config), FeatureUUID: '' };
    ModelDataParser.parseModelData(received(runOnAssembly(document, [command])));
    eventBus.emit('beforeFrame');
  };
  const planes = [makeSectionPlane(1, new Matrix4())];
  clippingManager.change({ isShown: true, planes, choice: new CutChoice(kind, [rods]) });
  run('deleteInstance', { InstanceId: rods });
  run('undo', {});
  const frame = [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 0];
  run('insertInstance', { ProtoId: 'nut', Name: '螺母', Parent: rod, Matrix: frame });
  const apart = scene.entityGroup.children.filter(({ isolate }) => isolate);
  expect(apart.map(isCut)).toEqual(cut);
  const others = scene.entityGroup.children.filter(
    ({ isolate, children }) => !isolate && children.length > 0,
  );
  expect(others.some(isCut)).toBe(!cut[0]);
  const inside = [...(assemblyManager.getInstance(rods)?.subtree() ?? [])];
  expect(new Set(inside.map(instance => clippingManager.state.choice.cutsInstance(instance)))).toEqual(
    new Set(cut),
  );
});

it.each([
  ['exclude', [true, false]],
  ['include', [false, true]],
] as const)('tells a chosen instance (%s) from the see-through sub-assembly that it sits in', (kind, cut) => {
  const scene = emptyWorkspace();
  DocumentLoader.parseModelData(received(new AssemblyDocument(sightGlass).load()));
  const outer = assemblyManager.getInstance(rods);
  if (!outer) throw new Error('The sample has no sub-assembly');
  outer.setTransparent(true);
  renderGroupController.modifyInstance(outer);
  const planes = [makeSectionPlane(1, new Matrix4())];
  clippingManager.change({ isShown: true, planes, choice: new CutChoice(kind, [rod]) });
  const apart = scene.entityGroup.children.filter(({ isolate }) => isolate);
  expect(apart.map(isCut)).toEqual(cut);
});
