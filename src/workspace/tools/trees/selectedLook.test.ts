import { Matrix4, type Object3D } from 'three';
import { beforeEach, expect, it } from 'vitest';
import { runOnPart } from '../../../../service/model/part/commands.ts';
import { PartDocument } from '../../../../service/model/part/PartDocument.ts';
import { parts } from '../../../../service/model/samples/index.ts';
import { DocumentLoader } from '../../model/DocumentLoader.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import { emptyWorkspace, received } from '../../model/testPart.ts';
import { clippingManager, makeSectionPlane } from '../../scene/effects/ClippingManager.ts';
import { drawnOf } from '../../scene/effects/CutChoice.ts';
import { ElementType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import { partRows } from './partRows.ts';

const isCut = (object: Object3D) =>
  drawnOf(object).every(({ material }) => [material].flat().every(({ clippingPlanes }) => clippingPlanes));

let document: PartDocument;
let looks: readonly Object3D[];

beforeEach(() => {
  const scene = emptyWorkspace();
  looks = scene.selectGroup.children;
  document = new PartDocument(parts.flange ?? { features: [], build() {} });
  DocumentLoader.parseModelData(received(document.load()));
  clippingManager.change({ isShown: true, planes: [makeSectionPlane(1, new Matrix4())] });
});

const run = (Type: string, Hid = 0) =>
  ModelDataParser.parseModelData(
    received(runOnPart(document, [{ Type, Hid, Config: null, FeatureUUID: '' }])),
  );
const body = () =>
  partRows({ toggled: new Set(['part']), marked: new Set() }).find(({ key }) => key.startsWith('entity'));
const faces = () => elementManager.elementList.filter(({ type }) => type === ElementType.FACE);

it.each<[string, () => void, (faces: number) => number]>([
  ['body', () => body()?.piece().select?.(), () => 1],
  ['set of faces', () => selectionManager.addMultipleSelectElements(faces()), count => count],
])('a selected %s that is made anew shows as before, cut by the section', (_, select, looksFor) => {
  run('suppressFeature', document.state.features.at(-1)?.id);
  select();
  const before = [looksFor(faces().length), true];
  expect([looks.length, looks.every(isCut)]).toEqual(before);
  run('undo');
  expect([looks.length, looks.every(isCut)]).toEqual(before);
  const { selectedElements } = selectionManager;
  expect(selectedElements.length).toBeGreaterThan(1);
  expect(selectedElements.map(({ id }) => elementManager.getElement(id))).toEqual(selectedElements);
});

it('a selected face that is pointed out is cut by the section, also afterwards', () => {
  const [face] = faces();
  selectionManager.addSelectElement(face);
  viewEffectManager.addHighlightElement(face);
  expect([looks.length, face?.viewObj && isCut(face.viewObj)]).toEqual([0, true]);
  viewEffectManager.clearHighlights();
  expect([looks.length, looks.every(isCut)]).toEqual([1, true]);
});
