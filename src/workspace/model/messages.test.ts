import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { Vector3 } from 'three';
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { AssemblyDocument } from '../../../service/model/assembly/AssemblyDocument.ts';
import type { Plain, PlainMessage } from '../../../service/model/messages/records.ts';
import { PartDocument } from '../../../service/model/part/PartDocument.ts';
import { fixture } from '../../../service/model/samples/fixture.ts';
import { sightGlass } from '../../../service/model/samples/sightGlass.ts';
import { until } from '../../../service/until.ts';
import { DataModeType } from '../../common/dataMode.ts';
import { eventBus } from '../../common/eventBus.ts';
import { ElementType, EntityType, StatusTipCategory } from '../scene/enums.ts';
import { materialStore } from '../scene/materials/materialStore.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { entityManager } from '../scene/registry/entityManager.ts';
import { sketchManager } from '../scene/registry/sketchManager.ts';
import type { WorkspaceScene } from '../scene/WorkspaceScene.ts';
import { DocumentLoader } from './DocumentLoader.ts';
import type { DatumPlaneElement } from './datum/DatumPlaneElement.ts';
import { getViewDatumPlaneAxisByDirection } from './datum/datumAxes.ts';
import { BodyMesh } from './entities/buildBody.ts';
import type { Entity } from './entities/Entity.ts';
import { featureManager } from './features/featureManager.ts';
import { ModelDataParser } from './ModelDataParser.ts';
import { drawn, emptyWorkspace, received } from './testPart.ts';

let scene: WorkspaceScene;
const notices = vi.fn();
const heard = ['showRefreshTip', 'setStatusTip', 'loadFinishDoc', 'parseFinish'] as const;
beforeEach(() => {
  scene = emptyWorkspace();
  notices.mockClear();
  for (const name of heard) onTestFinished(eventBus.on(name, (...args) => notices(name, ...args)));
});

const open = () => {
  const document = new PartDocument(fixture);
  DocumentLoader.parseModelData(received(document.load()));
  return document;
};
const change = (message: PlainMessage) =>
  ModelDataParser.parseModelData(
    received({ EntityType: EntityType.PART, Mode: 'create', Status: 0, ...message }),
  );
const entityNamed = (name: string) =>
  [...entityManager.entityMap.values()].find(entity => entity.name === name) as Entity;

describe('a load that fails', () => {
  it('offers to load anew when the service has lost the part', () => {
    const lost = received({}, DataModeType.JSON);
    Object.assign(lost, { connectionLost: true });
    DocumentLoader.parseModelData(lost);
    expect(notices).toHaveBeenCalledWith('showRefreshTip');
    expect(notices).not.toHaveBeenCalledWith('loadFinishDoc');
  });

  it('says why', () => {
    DocumentLoader.parseModelData(received({ Status: 1, Error: { Description: '文档已损坏' } }));
    expect(notices).toHaveBeenCalledWith('setStatusTip', '文档已损坏', StatusTipCategory.error);
    expect(scene.entityGroup.children).toEqual([]);
  });
});

it.each([
  ['part', () => new PartDocument(fixture)],
  ['assembly', () => new AssemblyDocument(sightGlass)],
])('lets the message go once the %s stands', async (_, make) => {
  setFlagsFromString('--expose-gc');
  const collect = runInNewContext('gc') as () => void;
  const bytes = (() => {
    const message = received(make().load()) as unknown as {
      message: { bytes: Uint8Array };
    };
    DocumentLoader.parseModelData(message as never);
    return new WeakRef(message.message.bytes.buffer);
  })();
  await until(() => {
    collect();
    // An error that contained the bytes would keep them in memory.
    expect(bytes.deref() === undefined).toBe(true);
  });
  expect(scene.entityGroup.children.length).toBeGreaterThan(5);
});

it('leaves what others use when a body goes', () => {
  open();
  const shared = vi.fn();
  const body = entityNamed('底板');
  const edges = materialStore.getMaterial('EdgeMaterials', 'outwork');
  const point = drawn(elementManager.getElement(0))[0]?.geometry;
  for (const used of [body.material, edges, point]) used?.addEventListener('dispose', shared);
  const own = vi.fn();
  const meshes = drawn(body);
  for (const { geometry } of meshes) geometry.addEventListener('dispose', own);

  const { id, elementList } = body;
  const [vertex] = elementManager.elementList.filter(({ type }) => type === ElementType.VERTEX);
  vertex?.getViewObj();
  change({
    Data: { kind: 'IncrementalData', DelElements: elementList.map(Number), DelEntities: [Number(id)] },
  });
  expect(shared).not.toHaveBeenCalled();
  expect(own).toHaveBeenCalledTimes(meshes.length);
});

it('tries another look on a body, but for faces that have their own', () => {
  open();
  const looks = (body: Entity) =>
    drawn(body)
      .filter(mesh => mesh instanceof BodyMesh)
      .map(({ colored, material: { color, opacity, map } }) => [
        colored,
        color.getHexString(),
        opacity,
        map?.name,
      ]);
  const body = entityManager.entityList.find(entity => {
    const own = looks(entity as Entity).map(([colored]) => colored);
    return own.includes(true) && own.includes(false);
  }) as Entity;
  const own = looks(body).filter(([colored]) => colored);
  body.setEntityColor({ hex: '#ff0000', a: '0.5' });
  expect(looks(body)).toEqual(expect.arrayContaining([...own, [false, 'ff0000', 0.5, undefined]]));
  body.setEntitiesMaterial({ name: 'oak' });
  expect(looks(body)).toEqual(expect.arrayContaining([...own, [false, 'ff0000', 0.5, 'oak']]));
  body.setEntitiesMaterial(null);
  expect(looks(body)).toEqual(expect.arrayContaining([...own, [false, 'ff0000', 0.5, undefined]]));
});

it('keeps the bodies of one feature in their order when one of them changes', () => {
  open();
  const bodies = [1001, 1002].map(ID => ({ ID, Type: EntityType.SOLID, OFID: 90, Name: `镜像${ID}` }));
  change({ Data: { kind: 'IncrementalData', AddEntities: bodies } });
  change({ Data: { kind: 'IncrementalData', ModEntities: [{ ...bodies[0], Name: '镜像' }] } });
  expect(entityManager.entityInfoList.slice(-2).map(({ name }) => name)).toEqual(['镜像', '镜像1002']);
});

it('shows only the wanted kinds of entities, also of what is made later', () => {
  open();
  scene.visibleHelper.enable(true);
  scene.visibleHelper.setDisplayTypes(['solid'], false);
  change({ Data: { kind: 'IncrementalData', AddEntities: [{ ID: 1001, Type: EntityType.SOLID }] } });
  const bodies = () => entityManager.entityList.filter(({ type }) => type === EntityType.SOLID);
  expect(new Set(bodies().map(({ visible }) => visible))).toEqual(new Set([false]));
  scene.visibleHelper.displayAll();
  expect(new Set(bodies().map(({ visible }) => visible))).toEqual(new Set([true]));
});

it('moves the origin of an open sketch with its plane', () => {
  open();
  const feature = { ID: 90, Type: 'Sketch', Opt: 'Add' };
  const sketchAt = (z: number) => ({
    ...{ ID: 900, Type: EntityType.SKETCH, FID: 90 },
    Matrix: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 0, z],
  });
  const work = (data: Plain<'IncrementalData'>) =>
    change({ Mode: 'work', CurrentFeature: [feature], Data: { kind: 'IncrementalData', ...data } });
  work({ FeatureDatas: [feature], AddEntities: [sketchAt(0)] });
  work({ ModEntities: [sketchAt(7)] });
  const origin = sketchManager.getElementById(0);
  expect(origin?.params.position).toEqual(new Vector3(0, 0, 7));
  expect(drawn(origin ?? undefined)[0]?.position.z).toBe(7);
});

describe('datum planes', () => {
  const plane = (definition: Plain<'DefDataMessage'>): PlainMessage => ({
    Data: {
      kind: 'IncrementalData',
      AddEntities: [{ ID: 900, Type: EntityType.DATUMPLANE, FID: 90, Visible: true, DefData: definition }],
    },
  });

  it('lie where their borders say', () => {
    open();
    change(plane({ O: [1, 0, 0], N: [0, 0, 1], X: [1, 0, 0], Top: 50, Bottom: -50, Left: -30, Right: 70 }));
    const element = elementManager.getElement(900) as DatumPlaneElement;
    expect(element.getCenter()).toEqual(new Vector3(21, 0, 0));
    expect(element.datumPoints.map(({ params }) => params.position.toArray())).toEqual([
      [71, 50, 0],
      [71, -50, 0],
      [-29, -50, 0],
      [-29, 50, 0],
    ]);
    expect([element.plane?.width, element.plane?.height]).toEqual([50, 50]);
  });

  it('are left out when their directions span no plane', () => {
    open();
    const error = vi.spyOn(console, 'error').mockImplementation(() => {});
    change(plane({ O: [0, 0, 0], N: [1, 0, 0], X: [1, 0, 0], Top: 50 }));
    expect(error).toHaveBeenCalledWith('Datumplane: Normal cant be equal with X-axis.');
    expect([elementManager.getElement(900), entityManager.getEntity(900)]).toEqual([undefined, undefined]);
    error.mockRestore();
  });

  it('bound the axes, which shrink to nothing with a hidden plane', () => {
    open();
    for (const plane of ['XY', 'YZ', 'XZ']) featureManager.getFeatureFromInitByUUId(plane)?.setVisible(true);
    const lengths = () =>
      ['X', 'Y', 'Z'].map(id => {
        const [line] = drawn(elementManager.getElement(id));
        line?.geometry.computeBoundingBox();
        return line?.geometry.boundingBox?.getSize(new Vector3()).length() ?? 0;
      });
    const before = lengths();
    expect(Math.min(...before)).toBeGreaterThan(10);
    const front = featureManager.getFeatureFromInitByUUId('XY');
    front?.setVisible(false);
    expect(lengths()).toEqual([0, 0, before[2]]);
    front?.setVisible(true);
    expect(lengths()).toEqual(before);
    expect(getViewDatumPlaneAxisByDirection(new Vector3(0, 0, -5))?.id).toBe('Z');
    expect(getViewDatumPlaneAxisByDirection(new Vector3(1, 1, 0))).toBeNull();
  });
});

describe('a running command', () => {
  const triangle = { T: 't', V: [0, 0, 0, 9, 0, 0, 0, 9, 0], I: [0, 1, 2] };

  it('shows its last preview only, with the points that can be skipped', () => {
    open();
    const before = scene.entityGroup.children.length;
    for (const size of [1, 2])
      change({
        Mode: 'preview',
        EntityType: EntityType.SOLID,
        Data: {
          kind: 'SpecialPreviewInforData',
          PreviewData: Array.from({ length: size }, () => ({ Type: 4, D: [triangle] })),
        },
      });
    expect(scene.entityGroup.children).toHaveLength(before + 1);
    expect(elementManager.previewElement?.obj3d?.children).toHaveLength(2);

    change({
      Mode: 'preview',
      EntityType: EntityType.SOLID,
      Data: {
        kind: 'SpecialPreviewInforData',
        MiddleData: [
          { T: ElementType.FACE, D: [triangle] },
          { T: ElementType.SURFACE, D: [triangle] },
        ],
        NewSrfData: [0, 71],
        ParamData: { Data: [{ SkipPoint: { Pnt: { x: 1, y: 2, z: 3 } }, Direction1: 2, Direction2: 3 }] },
      },
    });
    expect(elementManager.middleElements.map(({ id, type }) => [id, type])).toEqual([
      ['', ElementType.FACE],
      [71, ElementType.SURFACE],
      ['(2,3)', ElementType.POINT],
    ]);
    elementManager.removeMiddleElements();
    elementManager.disposePreviewElement();
    expect(scene.entityGroup.children).toHaveLength(before);
  });

  it('replaces what an edited feature made until the edit ends', () => {
    const document = open();
    const { id } = entityNamed('底板');
    const data = document.content.entities.get(Number(id));
    const pieces = [...document.content.elements.values()].filter(({ ID }) =>
      entityNamed('底板').elementList.includes(ID ?? 0),
    );
    const feature = document.idOfFeature('plate');
    const before = elementManager.getElementsByEntity(id);
    change({
      Mode: 'init',
      Data: {
        kind: 'InitCmdData',
        FeatureId: feature,
        InitData: {
          UndoData: [Number(id)],
          RedoData: { AddElements: pieces, AddEntities: data ? [data] : [] },
        },
      },
    });
    const shown = () => scene.entityGroup.children.filter(child => child.entityId === id && child.visible);
    expect(shown()).toHaveLength(1);
    expect(shown()[0]).not.toBe(entityManager.entityMap.get(id)?.obj3d);
    // A tap reaches the result, not what it replaces.
    expect(before.filter(({ active }) => active)).toEqual([]);
    expect(elementManager.tempObj3dList).not.toEqual([]);
    expect(featureManager.featureList.filter(({ cover }) => cover)).toHaveLength(
      featureManager.featureList.length - 1,
    );

    // A co-editor gives the body another name meanwhile: it stays with its own pieces.
    change({
      Mode: 'edit',
      Data: { kind: 'IncrementalData', ModEntities: data ? [{ ...data, Name: '板' }] : [] },
    });
    expect(shown()).toHaveLength(1);
    const provisional = new Set(elementManager.redoElementMap.values());
    const { elementList } = entityNamed('板');
    const bound = elementList.map(piece => elementManager.elementMap.get(piece));
    expect(bound.every(piece => piece?.entityRef === entityNamed('板'))).toBe(true);
    expect(
      bound.flatMap(piece => piece?.topoRelations.flat()).filter(piece => piece && provisional.has(piece)),
    ).toEqual([]);

    entityManager.updateEntityInfoListForExit();
    entityManager.activateUndoEntities();
    entityManager.disposeRedoEntities();
    elementManager.disposeRedoElements();
    featureManager.undoUpdateFeatureListForEdit();
    expect(shown()).toEqual([entityManager.entityMap.get(id)?.obj3d]);
  });
});
