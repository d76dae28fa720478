import { Matrix4 } from 'three';
import { expect, it } from 'vitest';
import { AssemblyDocument } from '../../../../service/model/assembly/AssemblyDocument.ts';
import { sightGlass } from '../../../../service/model/samples/sightGlass.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { DocumentLoader } from '../../model/DocumentLoader.ts';
import { emptyWorkspace, received } from '../../model/testPart.ts';
import { clippingManager, makeSectionPlane } from '../../scene/effects/ClippingManager.ts';
import { CutChoice, drawnOf } from '../../scene/effects/CutChoice.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { selectedLook } from '../trees/selectedLook.ts';
import { chooseSelected, release } from './chosenBodies.ts';

const [rods, rod, flange] = ['20', '21', '1'];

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
        );
  };
  const isCut = () =>
    scene.selectGroup.children.map(look =>
      drawnOf(look).some(({ material }) => [material].flat().some(({ clippingPlanes }) => clippingPlanes)),
    );

  const planes = [makeSectionPlane(1, new Matrix4())];
  clippingManager.change({ isShown: true, planes, choice: new CutChoice('exclude') });
  select(rod);
  chooseSelected();
  expect(clippingManager.state.choice.ids).toEqual([rod]);
  select(rods);
  expect(isCut()).toContain(true);
  chooseSelected();
  expect(clippingManager.state.choice.ids).toEqual([rods]);
  expect(isCut()).not.toContain(true);

  select(flange);
  expect(isCut().filter(Boolean)).toHaveLength(1);
  release(rods);
  expect(isCut()).toEqual([true]);
  expect(clippingManager.state.choice.ids).toEqual([]);
});
