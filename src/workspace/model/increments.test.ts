import type { BufferGeometry, Object3D } from 'three';
import { afterAll, beforeAll, expect, it } from 'vitest';
import type { KernelCommand } from '../../../service/model/commands/command.ts';
import { runOnPart } from '../../../service/model/part/commands.ts';
import { PartDocument } from '../../../service/model/part/PartDocument.ts';
import { fixture } from '../../../service/model/samples/fixture.ts';
import { DataModeType } from '../../common/dataMode.ts';
import { scene } from '../scene/currentScene.ts';
import { DocType } from '../scene/enums.ts';
import { resolvePicking } from '../scene/picking/PickResolver.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { entityManager } from '../scene/registry/entityManager.ts';
import { selectionManager } from '../scene/registry/selectionManager.ts';
import { sketchManager } from '../scene/registry/sketchManager.ts';
import { sketchMode } from '../scene/sketchMode.ts';
import { DocumentLoader } from './DocumentLoader.ts';
import { CurveElement } from './elements/CurveElement.ts';
import { BodyMesh } from './entities/buildBody.ts';
import { featureManager } from './features/featureManager.ts';
import { ModelDataParser } from './ModelDataParser.ts';
import { sessionServices } from './sessionServices.ts';
import { emptyWorkspace, received } from './testPart.ts';

const before = { ...sessionServices };
beforeAll(() => Object.assign(sessionServices, { documentType: () => DocType.PART }));
afterAll(() => Object.assign(sessionServices, before));

const command = (Type: string, Hid = 0, config?: object): KernelCommand => ({
  Type,
  Hid,
  Config: config ? JSON.stringify(config) : null,
  FeatureUUID: '',
});
const at = (x: number, y: number) => ({ x, y, z: 0 });

type Step = readonly [title: string, list: (document: PartDocument) => readonly KernelCommand[]];

const entity = (document: PartDocument, key: string) => document.content.entities.get(document.idOf(key));
const last = (document: PartDocument) => document.state.features.at(-1)?.id;
const show = (EntityIds: string[], IsVisible: 0 | 1) => [
  command('setEntityVisible', 0, { EntityIds, IsVisible }),
];
const redrawn = command('getSketchData', 0, { Type: 2 });

const steps: readonly Step[] = [
  ['suppress the thread', document => [command('suppressFeature', document.idOfFeature('thread'))]],
  ['hide the plate', () => show(['plate'], 0)],
  ['show the washer', () => show(['washer'], 1)],
  ['roll back behind the axis', document => [command('rollBack', document.idOfFeature('axis'))]],
  ['undo that', () => [command('undo')]],
  ['undo showing the washer', () => [command('undo')]],
  ['redo it', () => [command('redo')]],
  [
    'open a sketch',
    document => [
      command('setWorkPlane', 0, { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: entity(document, 'XY')?.ID }),
      command('newSketch'),
      command('getSketchData', 0, { Type: 0 }),
    ],
  ],
  [
    'draw a circle',
    () => [command('createCircle', 0, { CenterPnt: at(0, 0), CirclePnt: at(5, 0) }), redrawn],
  ],
  ['draw a line', () => [command('createLine', 0, { StartPnt: at(0, 0), EndPnt: at(9, 9) }), redrawn]],
  ['undo the line', () => [command('undo')]],
  ['close the sketch', () => [command('exitSketch')]],
  ['undo opens it again', () => [command('undo')]],
  ['redo closes it', () => [command('redo')]],
  ['edit the sketch', document => [command('initSketch', last(document))]],
  ['ask for its curves', () => [command('getSketchData', 0, { Type: 0 })]],
  ['draw another line', () => [command('createLine', 0, { StartPnt: at(0, 9), EndPnt: at(9, 0) }), redrawn]],
  ['close it', document => [command('editSketch', last(document))]],
  [
    'move the top of the stud',
    document => [
      command('createMoveFace', 0, {
        MoveFaces: [entity(document, 'stud')?.TopoData?.Faces?.at(-1)?.ID],
        TransformMatrix: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, 7],
      }),
    ],
  ],
  [
    'add a plane',
    document => [command('createDatumPlane', 0, { FaceId: entity(document, 'XY')?.ID, Distance: 30 })],
  ],
  [
    'shift it',
    document => [
      command('editDatumPlane', last(document), { FaceId: entity(document, 'XY')?.ID, Distance: 35 }),
    ],
  ],
  ['hide a default plane', () => show(['YZ'], 0)],
  ['delete the cover', document => [command('deleteFeature', document.idOfFeature('cover'))]],
  ['bring the thread back', document => [command('unsuppressFeature', document.idOfFeature('thread'))]],
];

const opening = new Set(['newSketch', 'initSketch']);

const rounded = (geometry: BufferGeometry) => {
  if (!geometry.boundingBox) geometry.computeBoundingBox();
  return geometry.boundingBox?.min.toArray().concat(geometry.boundingBox.max.toArray()).map(Math.fround);
};

/** What the user sees of a display object. */
function drawn(
  object: Object3D & { geometry?: BufferGeometry; material?: { name: string; opacity: number } },
): unknown {
  return {
    kind: object.type,
    visible: object.visible,
    box: object.geometry?.getAttribute('position') && rounded(object.geometry),
    corners: object.geometry?.index?.count,
    look: object instanceof BodyMesh && [
      object.material.color.getHexString(),
      object.material.opacity,
      object.colored,
    ],
    children: object.children.map(drawn),
  };
}

/** What taps all over the view pick. */
function tapped(): unknown[] {
  if (!scene) return [];
  scene.camera.zoom = 4;
  scene.camera.updateProjectionMatrix();
  scene.camera.lookAt(0, 0, 30);
  scene.camera.updateMatrixWorld();
  return Array.from({ length: 144 }, (_, i) => {
    const touch = { locationX: 150 + 60 * (i % 12), locationY: 150 + 60 * Math.floor(i / 12) };
    const hits =
      scene?.calcIntersections(elementManager.elementObj3dList, { ...touch, touches: [touch] }) ?? [];
    return resolvePicking(hits)?.id;
  });
}

function shownPart() {
  const byId = <T extends { id: unknown }>(list: Iterable<T>) =>
    [...list].sort((a, b) => String(a.id).localeCompare(String(b.id)));
  return {
    entities: byId(entityManager.entityMap.values()).map(
      ({ id, type, name, visible, elementList, obj3d }) => ({
        id,
        type,
        name,
        visible,
        elements: [...elementList].sort(),
        object: obj3d && drawn(obj3d),
        inScene: obj3d?.parent === scene?.entityGroup,
      }),
    ),
    elements: byId(elementManager.elementList).map(({ id, type, hi, entityId, active }) => [
      id,
      type,
      hi,
      entityId,
      active,
    ]),
    sceneObjects: scene?.entityGroup.children.length,
    taps: tapped(),
    rows: entityManager.entityInfoList.map(({ id, name, visible }) => [id, name, visible]),
    features: featureManager.featureList.map(({ id, name, suppressed, rolledOff, visible, parent }) => [
      id,
      name,
      suppressed,
      rolledOff,
      visible,
      parent,
    ]),
    rollIndex: featureManager.rollIndex,
  };
}

it.each([DataModeType.FlatBuffer, DataModeType.JSON])(
  'changes lead to what a fresh load shows, in data mode %i',
  mode => {
    const { sketchService } = sessionServices;
    const [followed, loaded] = [new PartDocument(fixture), new PartDocument(fixture)];
    emptyWorkspace();
    DocumentLoader.parseModelData(received(followed.load(), mode));
    const shown = new Map<string, unknown>();
    for (const [title, list] of steps) {
      const commands = list(followed);
      const open = commands.find(({ Type }) => opening.has(Type));
      if (open) {
        featureManager.featureInEdit = featureManager.getFeature(open.Hid) ?? null;
        sketchService.initSketchOption();
      }
      const answer = runOnPart(followed, commands);
      if (!answer.SketchWorkState && answer.Mode !== 'undo' && answer.Mode !== 'redo' && sketchMode.active)
        sketchService.exitSketchOption();
      ModelDataParser.parseModelData(received(answer, mode));
      expect([title, sketchMode.active]).toEqual([title, followed.state.open !== undefined]);
      if (!followed.state.open) shown.set(title, shownPart());
    }
    for (const [title, list] of steps) {
      runOnPart(loaded, list(loaded));
      if (loaded.state.open) continue;
      emptyWorkspace();
      DocumentLoader.parseModelData(received(loaded.load(), mode));
      expect({ title, ...(shown.get(title) as object) }).toEqual({ title, ...shownPart() });
    }
  },
);

it('shows what the user draws in a sketch that a co-editor has deleted meanwhile', () => {
  const document = new PartDocument(fixture);
  emptyWorkspace();
  DocumentLoader.parseModelData(received(document.load()));
  const id = document.idOfFeature('outline');
  const draw = (...list: KernelCommand[]) =>
    ModelDataParser.parseModelData(received(runOnPart(document, list, 'own')));
  draw(command('initSketch', id));
  draw(command('getSketchData', 0, { Type: 0 }));
  const deleted = document.told(runOnPart(document, [command('deleteFeature', id)], 'other'), 'own');
  ModelDataParser.parseModelData(deleted && received(deleted));
  const [line] = sketchManager.elementList.filter(element => element instanceof CurveElement);
  const drag = { CurveId: line?.id, SnapType: 0, PickPnt: at(0, 0), DragToPnt: at(9, 3) };
  draw(command('dragCurve', 0, drag), redrawn);
  expect(sketchManager.getElementById(line?.id ?? 0) === line).toBe(false);
});

it('keeps the end of a line selected when a co-editor leaves the sketch', () => {
  const document = new PartDocument(fixture);
  emptyWorkspace();
  DocumentLoader.parseModelData(received(document.load()));
  const id = document.idOfFeature('outline');
  const ends = () =>
    elementManager.getElementsByFeature({ id }).find(element => element instanceof CurveElement)?.curvePoints;
  selectionManager.addSelectElement(ends()?.[0]);
  runOnPart(document, [command('initSketch', id)], 'other');
  const left = document.told(runOnPart(document, [command('editSketch', id)], 'other'), 'own');
  ModelDataParser.parseModelData(left && received(left));
  expect(selectionManager.selectedElements.map(({ id }) => id)).toEqual([ends()?.[0]?.id]);
});
