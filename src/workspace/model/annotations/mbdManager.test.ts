/*
 * Tests annotations from the helpers for a panel up to whole assemblies. Each test starts in an
 * empty workspace, which `beforeEach` makes anew. Small records from `dimension` are either turned
 * into single elements or put into the data of a sample document before it is loaded. The checks
 * then read what the managers return and what hangs in the scene.
 */
import { Vector3 } from 'three';
import { beforeEach, expect, it, test } from 'vitest';
import { AssemblyDocument } from '../../../../service/model/assembly/AssemblyDocument.ts';
import type { Plain } from '../../../../service/model/messages/records.ts';
import { PartDocument } from '../../../../service/model/part/PartDocument.ts';
import { legend } from '../../../../service/model/samples/legend.ts';
import { sightGlass } from '../../../../service/model/samples/sightGlass.ts';
import { ElementType } from '../../scene/enums.ts';
import { PaintGeometry } from '../../scene/text/PaintGeometry.ts';
import type { WorkspaceScene } from '../../scene/WorkspaceScene.ts';
import { assemblyManager } from '../assembly/assemblyManager.ts';
import { renderGroupController } from '../assembly/renderGroupController.ts';
import { DocumentLoader } from '../DocumentLoader.ts';
import { ModelDataParser } from '../ModelDataParser.ts';
import { elementOf, emptyWorkspace, received } from '../testPart.ts';
import { AnnotationObj } from './AnnotationObj.ts';
import { getColorIndex } from './annotationColors.ts';
import type { DimensionElement } from './DimensionElement.ts';
import { floorAngle, getFlagByKnifeWorkType, getKnifeWorkTypeByFlag, threePntOnLine } from './mbdDataUtil.ts';
import { mbdManager } from './mbdManager.ts';
import { viewManager } from './viewManager.ts';

let scene: WorkspaceScene;
beforeEach(() => {
  scene = emptyWorkspace();
});

/**
 * The points lie on y = 2x, so any three of them are in line, whatever their order.
 */
const line = (...xs: readonly number[]) => xs.map(x => new Vector3(x, 2 * x, 0));

// The edges matter here: an unknown flag gives 0, a number past the end of the list gives an empty
// text, and 2.12389 is cut to 0.123, not rounded to 0.124. The points 1, 5, 3 count as straight
// although the first lies outside the stretch between the other two.
test.each([
  [getColorIndex('#FF1E00'), '2'],
  [getColorIndex('#ff1e00'), '29'],
  [getKnifeWorkTypeByFlag('='), 6],
  [getKnifeWorkTypeByFlag('Z'), 0],
  [getFlagByKnifeWorkType({ knifeType: 7 }), '⊥'],
  [getFlagByKnifeWorkType({ knifeType: 8 }), ''],
  [floorAngle(2.12389), 0.123],
  [threePntOnLine(line(1, 5)), false],
  [threePntOnLine(line(1, 5, 3)), true],
  [threePntOnLine([...line(1, 5), new Vector3(0, 1, 0)]), false],
])('a panel for annotations reads %j', (value, expected) => expect(value).toEqual(expected));

/**
 * `more` is spread last, so a test can replace the type, value or points as well as add fields.
 */
const dimension = (ID: number, FID: number, more: Plain<'DimensionDataMessage'> = {}) => ({
  ID,
  FID,
  T: ElementType.DRIVEDIMENSION,
  DimensionData: { Type: 'Vertical', Value: 14, GeomPnts: [0, 0, 0, 0, 14, 0], ...more },
});
const annotationOf = (...record: Parameters<typeof dimension>) =>
  elementOf(dimension(...record)) as DimensionElement;

it('shows what drives a feature until a sketch opens', () => {
  mbdManager.addDriveDimEle(annotationOf(1, 7));
  mbdManager.addDriveDimEle(annotationOf(2, 8));
  const shown = () => scene.handleGroup.children.map(({ elementRef }) => elementRef?.id);
  // Feature 8 owns annotation 2 and nothing belongs to 9, so annotation 1 of feature 7 must stay
  // out of the scene.
  mbdManager.createDriveDimObjs([8, 9]);
  expect(shown()).toEqual([2]);
  mbdManager.removeDriveDimObjs();
  expect(shown()).toEqual([]);
});

it('an annotation that a command adds belongs to its view and goes with all that points at it', () => {
  DocumentLoader.parseModelData(received(new PartDocument(legend).load()));
  const [view] = viewManager.customViews;
  // Adding must leave this list as it was. If it were the same array and grew in place, the next
  // check would expect 9999 twice.
  const before = view?.relPMIList;
  const element = annotationOf(9999, 0, { RelView: view?.id });
  mbdManager.addDim3dEle(element);
  expect(view?.relPMIList).toEqual([...(before ?? []), 9999]);
  expect(mbdManager.removeDim3dEle(9999)).toBe(element);
  expect(view?.relPMIList).toEqual(before);
  expect(scene.entityGroup.children.some(({ elementRef }) => elementRef === element)).toBe(false);
});

it('what an assembly says of one instance alone is hidden with it, and moves along', () => {
  const message = new AssemblyDocument(sightGlass).load();
  const Data = message.Data as Plain<'AssemblyPartData'>;
  // Adds an annotation in two parts that must match: the element, and an entity whose `TopoData`
  // names the element's ID. The entity's own ID is 100 higher, so that the two differ.
  const annotate = (ID: number, ...instances: string[]) => {
    const Geometries = instances.map(InstanceId => ({ GeomId: 1, InstanceId }));
    Data.Elements = [
      ...(Data.Elements ?? []),
      { ...dimension(ID, 0, { Geometries }), T: ElementType.DDIMENSION },
    ];
    const TopoData = { Elements: [{ ID }] };
    Data.Entities = [
      ...(Data.Entities ?? []),
      { ID: ID + 100, Type: ElementType.DDIMENSION, Visible: true, TopoData },
    ];
  };
  // The three cases: both references name one instance, they name two different ones, or there is
  // no reference. Only the first ties the annotation to a single instance.
  annotate(9001, '14', '14');
  annotate(9002, '14', '12');
  annotate(9003);
  DocumentLoader.parseModelData(received(message));
  expect(mbdManager.getInstanceRelatedMBD('14').map(({ id }) => id)).toEqual([9001]);
  const holder = (id: number) => mbdManager.get3dElementById(id)?.drawing?.parent;
  // The test moves and hides instance 10, while the annotation refers to 14. It therefore also
  // checks that a change to the outer instance reaches what belongs to the inner one.
  const outer = assemblyManager.getInstance('10');
  if (!outer) throw new Error('no such instance');
  outer.setMatrix(outer.matrix.clone().setPosition(0, 0, 50));
  renderGroupController.modifyInstance(outer);
  // Elements 12 to 14 of a three.js matrix hold the translation. Rounding keeps tiny errors of the
  // arithmetic out of the comparison.
  const places = [9001, 9002, 9003].map(id => holder(id)?.matrixWorld.elements.slice(12, 15).map(Math.round));
  expect(places).toEqual([
    [0, 0, 50],
    [0, 0, 0],
    [0, 0, 0],
  ]);
  outer.setVisible(false);
  renderGroupController.modifyInstance(outer);
  expect([9001, 9002, 9003].map(id => holder(id)?.visible)).toEqual([false, true, true]);
});

it('adds lines below the note of a part at its instances, each once and the latest at the end', () => {
  DocumentLoader.parseModelData(received(new AssemblyDocument(sightGlass).load()));
  const proto = assemblyManager.getProto('wheel');
  const note = proto?.entityList.find(({ type }) => type === ElementType.LABEL);
  /** Corners of the letters that the wheel shows. */
  const drawn = () => {
    // Gathers the paint of all shown annotations into one geometry, so that its draw range gives a
    // single number to compare.
    const paint = new PaintGeometry().begin();
    for (const details of renderGroupController.shownDetails)
      details.traverse(object => {
        if (object instanceof AnnotationObj) paint.add(object.ink.paint, object.matrixWorld);
      });
    paint.end();
    return paint.drawRange.count;
  };
  // The letters present from the start are subtracted, so `add` returns only what the added lines
  // contribute.
  const before = drawn();
  const add = (content: string) => {
    ModelDataParser.parseAssemblyReplenishLabel({ protoId: 'wheel', pmiId: note?.id ?? 0, content });
    return drawn() - before;
  };
  // The size of one added line is measured, not written down. Two different lines must then give
  // twice as much, and repeating '12' must leave the total unchanged.
  const one = add('12');
  expect(one).toBeGreaterThan(0);
  expect(add('34')).toBe(2 * one);
  expect(add('12')).toBe(2 * one);
});
