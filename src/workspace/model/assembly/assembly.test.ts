import {
  Frustum,
  type InstancedMesh,
  type LineSegments,
  Matrix4,
  Mesh,
  type Object3D,
  Raycaster,
  Vector2,
  Vector3,
} from 'three';
import { afterAll, beforeAll, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { AssemblyDocument } from '../../../../service/model/assembly/AssemblyDocument.ts';
import { runOnAssembly } from '../../../../service/model/assembly/commands.ts';
import type { Plain } from '../../../../service/model/messages/records.ts';
import { sightGlass } from '../../../../service/model/samples/sightGlass.ts';
import { DataModeType } from '../../../common/dataMode.ts';
import { tweens } from '../../scene/camera/tweens.ts';
import { clippingManager, makeSectionPlane, type Section } from '../../scene/effects/ClippingManager.ts';
import { DocType, ElementType } from '../../scene/enums.ts';
import { setDrawingRenderer } from '../../scene/frames.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { RayHit } from '../../scene/types.ts';
import type { WorkspaceScene } from '../../scene/WorkspaceScene.ts';
import { DocumentLoader } from '../DocumentLoader.ts';
import { ModelDataParser } from '../ModelDataParser.ts';
import { pickBody, pickElement } from '../pickElement.ts';
import { joinSession, sessionServices } from '../sessionServices.ts';
import { emptyWorkspace, received } from '../testPart.ts';
import { assemblyManager } from './assemblyManager.ts';
import { instanceTreeView } from './instanceTreeView.ts';
import { mateAnimationHelper } from './mateAnimation.ts';
import { activeRedefineTempHideInstances } from './redefinition.ts';
import { renderGroupController } from './renderGroupController.ts';
import { viewOptions } from './viewOptions.ts';

const before = { ...sessionServices };
beforeAll(() => joinSession({ ...sessionServices, documentType: () => DocType.ASSEMBLY }));
afterAll(() => joinSession(before));

let scene: WorkspaceScene;
beforeEach(() => {
  scene = emptyWorkspace();
});

const command = (Type: string, config: object = {}, Hid = 0) => ({
  Type,
  Hid,
  Config: JSON.stringify(config),
  FeatureUUID: '',
});
const place = (x: number, y: number, z: number) => [0, 1, 0, -1, 0, 0, 0, 0, 1, x, y, z];

/** Looks down from a corner, so that a tap hits something of nearly every part. */
function aim(): void {
  const { camera } = scene;
  camera.zoom = 3;
  camera.updateProjectionMatrix();
  camera.position.set(300, 200, 260);
  camera.lookAt(0, 0, 60);
  camera.updateMatrixWorld();
}

const touch = (x: number, y: number) => ({ locationX: x, locationY: y, touches: [] });

function tapped(): unknown[] {
  aim();
  return Array.from({ length: 144 }, (_, i) => {
    const picked = pickElement(touch(225 + 50 * (i % 12), 225 + 50 * Math.floor(i / 12)));
    return picked && [picked.instance?.id, picked.element.id, picked.element.type];
  });
}

/** Each drawn object with the places at which it is drawn. */
function drawn(object: Object3D): unknown {
  const { count, instanceMatrix, geometry } = object as Partial<InstancedMesh>;
  const places = Array.from({ length: count ?? 0 }, (_, i) =>
    [...(instanceMatrix?.array.slice(16 * i, 16 * i + 16) ?? [])].map(n => Math.round(n * 1000) / 1000 + 0),
  );
  return {
    kind: object.type,
    corners: geometry?.index?.count,
    places: places.map(String).sort(),
    children: object.children.map(drawn),
  };
}

function shownAssembly() {
  const shown = scene.entityGroup.children.filter(child => child.visible && child.children.length > 0);
  return {
    objects: shown
      .map(drawn)
      .map(object => JSON.stringify(object))
      .sort(),
    parts: assemblyManager.protos.map(({ id, elementMap }) => [id, elementMap.size]).sort(),
    rows: instanceTreeView.state.instanceTree,
    mates: instanceTreeView.state.mateFeatures,
    taps: tapped(),
  };
}

const hide = (config: object) =>
  command('setEntityVisible', { EntityType: 'instance', IsVisible: 0, ...config });
const featureOf = (document: AssemblyDocument, type: string) =>
  document.state.own.features.findLast(feature => feature.type === type)?.id;

type Step = readonly [title: string, entry: (document: AssemblyDocument) => ReturnType<typeof command>];
const steps: readonly Step[] = [
  ['load the plug', () => command('replaceInstance', { InstanceId: '61', ProtoId: 'plug' })],
  [
    'insert a nut into a sub-assembly',
    () => command('insertInstance', { ProtoId: 'nut', Name: '螺母', Parent: '10', Matrix: place(0, 90, 0) }),
  ],
  [
    'insert a guard',
    () => command('insertInstance', { ProtoId: 'guard', Name: '护罩', Matrix: place(0, 200, 0) }),
  ],
  ['move a flange', () => command('moveInstance', { InstanceId: '2', Matrix: place(0, 0, 180) })],
  [
    'move a sub-assembly in a sub-assembly',
    () => command('moveInstance', { InstanceId: '25', Matrix: place(60, 0, 20) }),
  ],
  ['turn the wheel into a nut', () => command('replaceInstance', { InstanceId: '14', ProtoId: 'nut' })],
  [
    'give a sub-assembly a part of its own',
    () => command('replaceInstance', { InstanceId: '21', ProtoId: 'nut' }),
  ],
  [
    'change that part',
    document => {
      const { id } = document.state.definitions.get('nut')?.part.features.at(-1) ?? {};
      return command('suppressInPart', { ProtoId: 'nut', Suppressed: true }, id);
    },
  ],
  ['undo the change', () => command('undo')],
  [
    'mate the guard',
    () =>
      command('createSingleMating', {
        Type: 'distance',
        Name: '距离1',
        MIns: '60',
        MEle: 1,
        RIns: '1',
        REle: 1,
        Offset: 5,
        Matrix: place(0, 0, 5),
      }),
  ],
  ['shift the mate', document => command('editSingleMating', { Offset: 8 }, featureOf(document, 'Mate'))],
  ['hide the rods', () => hide({ EntityIds: ['instance20'] })],
  ['leave only the tube', () => hide({ EntityIds: ['instance12'], IsExcept: 1 })],
  [
    'show all',
    () => command('setEntityVisible', { EntityType: 'instance', EntityIds: [], IsAll: 1, IsVisible: 1 }),
  ],
  ['delete one rod', () => command('deleteInstance', { InstanceId: '25' })],
  ['delete all rods', () => command('deleteInstance', { InstanceId: '20' })],
  ['undo that', () => command('undo')],
  ['undo the first rod', () => command('undo')],
  ['redo it', () => command('redo')],
  ['change all flanges', () => command('suppressInPart', { ProtoId: 'flange', Suppressed: true }, 7)],
  ['delete a mated flange', () => command('deleteInstance', { InstanceId: '1' })],
  ['undo that too', () => command('undo')],
  ['undo the change of the flanges', () => command('undo')],
];

it.each([DataModeType.FlatBuffer, DataModeType.JSON])(
  'changes lead to what a fresh load shows, in data mode %i',
  mode => {
    const [followed, loaded] = [new AssemblyDocument(sightGlass), new AssemblyDocument(sightGlass)];
    DocumentLoader.parseModelData(received(followed.load(), mode));
    const shown = new Map<string, unknown>();
    for (const [title, entry] of steps) {
      ModelDataParser.parseModelData(received(runOnAssembly(followed, [entry(followed)]), mode));
      shown.set(title, shownAssembly());
    }
    for (const [title, entry] of steps) {
      runOnAssembly(loaded, [entry(loaded)]);
      scene = emptyWorkspace();
      DocumentLoader.parseModelData(received(loaded.load(), mode));
      expect({ title, ...(shown.get(title) as object) }).toEqual({ title, ...shownAssembly() });
    }
  },
  60_000,
);

const run = (document: AssemblyDocument, type: string, config: object = {}, id?: number) =>
  ModelDataParser.parseModelData(received(runOnAssembly(document, [command(type, config, id)])));

function open(): AssemblyDocument {
  const document = new AssemblyDocument(sightGlass);
  DocumentLoader.parseModelData(received(document.load()));
  return document;
}

const instanceOf = (id: string) => {
  const instance = assemblyManager.getInstance(id);
  if (!instance) throw new Error(`no instance ${id}`);
  return instance;
};

/** The places of taps all over the view, with what they pick. */
function taps() {
  aim();
  return Array.from({ length: 400 }, (_, i) => {
    const at = touch(200 + 30 * (i % 20), 200 + 30 * Math.floor(i / 20));
    return { at, picked: pickElement(at) };
  });
}

/** What a ray meets in a model in which each instance is an object of its own, the nearest first. */
function seenSurfaces() {
  const placed = assemblyManager.instances.flatMap(instance => {
    if (!instance.visible || !instance.protoRef) return [];
    const copies = instance.protoRef.obj3d.children.filter(child => child instanceof Mesh);
    return copies.map(child => {
      const copy = new Mesh(child.geometry, child.material);
      instance.applyTransform(copy);
      return Object.assign(copy, { name: instance.id });
    });
  });
  const raycaster = new Raycaster();
  return ({ locationX, locationY }: ReturnType<typeof touch>) => {
    raycaster.setFromCamera(new Vector2(locationX / 500 - 1, 1 - locationY / 500), scene.camera);
    raycaster.ray.recast(-1000);
    return raycaster.intersectObjects(placed);
  };
}

/** Cuts away what lies beyond x. */
function cut(x: number, section: Partial<Section> = {}): void {
  setDrawingRenderer({} as never);
  onTestFinished(() => {
    clippingManager.dispose();
    setDrawingRenderer(undefined);
  });
  const planes = [makeSectionPlane(1, new Matrix4().setPosition(x, 0, 0))];
  clippingManager.change({ isShown: true, planes, ...section });
}

it.each([
  ['', () => true],
  [' in what a section leaves', ({ point }: Pick<RayHit, 'point'>) => point.x < -1.1],
])('picks the instance that the user sees, at its own place%s', (title, isLeft) => {
  open();
  if (title) cut(-1, { hasCaps: false });
  const surfaceAt = seenSurfaces();
  const faces = taps().filter(({ picked }) => picked?.element.type === ElementType.FACE);
  for (const { at, picked } of faces) {
    const nearest = surfaceAt(at).find(isLeft);
    expect(picked?.instance?.id).toBe(nearest?.object.name);
    expect(picked?.intersect.point.distanceTo(nearest?.point ?? new Vector3())).toBeLessThan(1e-3);
  }
  expect(new Set(faces.map(({ picked }) => picked?.instance?.id)).size).toBeGreaterThan(5);
});

it('gives a tool that asks for a face the one under the finger, whatever lies beside or behind it', () => {
  open();
  const surfaceAt = seenSurfaces();
  const wrong = taps().filter(({ at }) => {
    const [nearest] = surfaceAt(at);
    const picked = pickElement({ ...at, pointerType: 'touch' }, [ElementType.FACE]);
    return picked?.instance?.id !== nearest?.object.name;
  });
  expect(wrong).toEqual([]);
});

it('shows an assembly that comes in pieces as if it had come whole', () => {
  const message = new AssemblyDocument(sightGlass).load();
  const whole = message.Data as Plain<'AssemblyPartData'> & { kind: 'AssemblyPartData' };
  const piece = (data: Plain<'AssemblyPartData'>) =>
    received({ ...message, Data: { kind: 'AssemblyPartData', ...data } });
  DocumentLoader.parseModelData(received(message));
  const { objects, rows, taps } = shownAssembly();

  scene = emptyWorkspace();
  const { ProtoDatas = [], Instances, Matings, InstanceTree, ...own } = whole;
  DocumentLoader.loadPartDoc(piece(own));
  DocumentLoader.parseAssemblyTree(piece({ Instances, Matings, InstanceTree }));
  expect(instanceTreeView.state.instanceTree).toEqual(rows);
  for (const part of [ProtoDatas.slice(0, 3), ProtoDatas.slice(3)])
    DocumentLoader.parseProtos(piece({ ProtoDatas: part }));
  expect(shownAssembly()).toMatchObject({ objects, rows, taps });
});

it.each([[[true]], [[false, true]]])('draws all segments of curves in a part, construction %j', kinds => {
  const message = new AssemblyDocument(sightGlass).load();
  const whole = message.Data as Plain<'AssemblyPartData'> & { kind: 'AssemblyPartData' };
  const curves = kinds.map((Reference, i) => ({
    ID: 9001 + i,
    T: ElementType.CURVE,
    Visible: true,
    A: { Message: { Reference } },
    D: [{ T: 'c', V: [0, 0, i, 1, 0, i, 1, 1, i, 2, 1, i] }],
  }));
  const entity = {
    ID: 9000,
    Type: 8,
    Visible: true,
    TopoData: { Elements: curves.map(({ ID }) => ({ ID })) },
  };
  const [part, ...others] = whole.ProtoDatas ?? [];
  const withCurves = {
    ...part,
    Elements: [...(part?.Elements ?? []), ...curves],
    Entities: [...(part?.Entities ?? []), entity],
  };
  DocumentLoader.parseModelData(
    received({ ...message, Data: { ...whole, ProtoDatas: [withCurves, ...others] } }),
  );
  const lines = assemblyManager.protos[0]?.obj3d.children.at(-1) as LineSegments;
  expect(lines.geometry.index?.count).toBe(6 * kinds.length);
});

it('calls the file that an assembly came from by its name, without the path', () => {
  const Instances = [{ Id: 'Origin1', Name: '1', ProtoId: '', Status: 'Normal', Visible: true }];
  const InstanceTree = [{ Id: 'Origin1', Name: 'pumps/2026.07/镜筒.v2.asm' }];
  const Data = { kind: 'AssemblyPartData' as const, Instances, InstanceTree };
  DocumentLoader.parseAssemblyTree(received({ EntityType: 2, Mode: 'loadDoc', Status: 0, Data }));
  expect(instanceTreeView.state.instanceTree.map(({ name }) => name)).toEqual(['镜筒']);
});

it('takes the face under a finger or the nearest piece where a part is smaller than the finger', () => {
  open();
  for (const instance of assemblyManager.instances) {
    instance.setVisible(instance.id === '2');
    renderGroupController.modifyInstance(instance);
  }
  const { camera } = scene;
  camera.zoom = 0.05;
  camera.position.set(0, 500, 0);
  camera.lookAt(0, 0, 0);
  camera.updateProjectionMatrix();
  camera.updateMatrixWorld();
  const picked = [3, 9, 40].map(aside => {
    const { instance, element } = pickElement({ ...touch(500 + aside, 500), pointerType: 'touch' }) ?? {};
    return [instance?.id, element?.type];
  });
  expect(picked).toEqual([
    ['2', ElementType.FACE],
    ['2', ElementType.EDGE],
    [undefined, undefined],
  ]);
});

it('shows what a part has besides its bodies where an instance stands, and taps reach it', () => {
  open();
  const wheel = instanceOf('14');
  expect(wheel.protoRef).toMatchObject({ docId: 'wheel', versionId: '1', name: '指示叶轮' });
  for (const instance of assemblyManager.instances) {
    instance.setVisible([wheel, wheel.parent].includes(instance));
    renderGroupController.modifyInstance(instance);
  }
  /** The types that taps all around the wheel select. */
  const reached = (work = () => {}) => {
    work();
    renderGroupController.modifyInstance(wheel);
    const { camera } = scene;
    camera.zoom = 8;
    camera.updateProjectionMatrix();
    camera.position.set(300, 200, 260);
    camera.lookAt(0, 65, 0);
    camera.updateMatrixWorld();
    const picks = Array.from({ length: 3600 }, (_, i) =>
      pickElement(touch(50 + 15 * (i % 60), 50 + 15 * Math.floor(i / 60))),
    );
    return new Set(picks.flatMap(picked => (picked?.instance === wheel && picked.element.type) || []));
  };
  const { LABEL, _3DDIMENSION, CURVE, DATUMPLANE, DATUMLINE, FACE } = ElementType;
  const details = [LABEL, _3DDIMENSION, CURVE, DATUMPLANE, DATUMLINE];
  const shown = (types: ReadonlySet<ElementType>) => details.filter(type => types.has(type));
  expect(shown(reached())).toEqual([LABEL, _3DDIMENSION]);
  const all = reached(() => {
    for (const option of viewOptions) wheel.setViewOption(option, true);
  });
  expect(shown(all)).toEqual(details);
  expect(all).toContain(FACE);
  expect(shown(reached(() => wheel.setViewOption('showDimension', false)))).toEqual(details.slice(2));
  expect(reached(() => wheel.setMatrix(new Matrix4().setPosition(0, 9000, 0)))).toEqual(new Set());
  reached(() => wheel.setVisible(false));
  expect(reached(() => wheel.setVisible(true))).toEqual(new Set());
  expect(assemblyManager.instanceObj3dList).toHaveLength(1);
});

it('tells what mates and lists ask of instances', () => {
  open();
  const named = (name: string) => Object.assign(instanceOf('1'), { name }).getProtoName();
  expect(['螺母-12<3>', '螺母<3>', '螺母\\A+-1<2>x', '螺母-12'].map(named)).toEqual([
    '螺母',
    '螺母',
    '螺母',
    '螺母-12',
  ]);
  expect(assemblyManager.getInstancesByProto('gasket').map(({ id }) => id)).toEqual(['11', '13']);
  expect(['1', '10', '11', '20'].filter(id => assemblyManager.isInstanceInMate(instanceOf(id)))).toEqual([
    '1',
    '10',
  ]);
  expect([
    assemblyManager.isSameTopInstance('11', '14'),
    assemblyManager.isSameTopInstance('11', '22'),
    assemblyManager.isSameTopInstance('no', 'none'),
  ]).toEqual([true, false, false]);
});

it('selects nothing on a cut surface, which still tells whose it is', () => {
  open();
  cut(0);
  const places = taps();
  const look = scene.camera.getWorldDirection(new Vector3());
  for (const { picked } of places) {
    const { face, object } = picked?.intersect ?? {};
    const normal = face?.normal.clone().transformDirection(object?.matrixWorld ?? new Matrix4());
    if (picked?.element.type === ElementType.FACE) expect(normal?.dot(look)).toBeLessThan(0);
  }
  const caps = places.flatMap(({ at, picked }) => (picked ? [] : (pickBody(at)?.instance?.name ?? [])));
  expect(new Set(caps).size).toBeGreaterThan(1);
});

it('draws a repeated part also when its first placement is out of view', () => {
  open();
  aim();
  const last = instanceOf('52').getMatrixWorld();
  scene.camera.zoom = 40;
  scene.camera.position.setFromMatrixPosition(last).add(new Vector3(0, 0, 200));
  scene.camera.lookAt(new Vector3().setFromMatrixPosition(last));
  scene.camera.updateProjectionMatrix();
  scene.camera.updateMatrixWorld();
  const view = new Frustum().setFromProjectionMatrix(
    new Matrix4().multiplyMatrices(scene.camera.projectionMatrix, scene.camera.matrixWorldInverse),
  );
  const rods = scene.entityGroup.children.flatMap(({ children }) =>
    children.filter(child => 'count' in child && child.count === 8),
  );
  expect(rods.length).toBeGreaterThan(1);
  expect(rods.filter(rod => !view.intersectsObject(rod))).toEqual([]);
});

describe('what is selected at an instance', () => {
  const selected = () => selectionManager.selectedInstanceElements;
  /** Selects a face of the upper flange. */
  function select(): AssemblyDocument {
    const document = open();
    const picked = taps().find(
      ({ picked }) => picked?.instance?.id === '2' && picked.element.type === ElementType.FACE,
    )?.picked;
    if (picked?.instance)
      selectionManager.addSelectInstanceElement(picked.element, picked.instance, picked.intersect);
    expect(selected()).toHaveLength(1);
    return document;
  }

  it.each<[string, string, object, number]>([
    ['moves with it', 'moveInstance', { InstanceId: '2', Matrix: place(0, 0, 180) }, 1],
    ['stays when its part is sent anew', 'suppressInPart', { ProtoId: 'flange', Suppressed: false }, 1],
    [
      'leaves when it is hidden',
      'setEntityVisible',
      { EntityType: 'instance', EntityIds: ['instance2'], IsVisible: 0 },
      0,
    ],
    ['leaves when it is deleted', 'deleteInstance', { InstanceId: '2' }, 0],
    ['leaves when another part takes its place', 'replaceInstance', { InstanceId: '2', ProtoId: 'nut' }, 0],
  ])('%s', (_, type, config, left) => {
    const document = select();
    run(document, type, config, type === 'suppressInPart' ? 7 : 0);
    expect(selected()).toHaveLength(left);
    for (const { instance, element, obj } of selected()) {
      expect(obj.matrix).toEqual(instance.getMatrixWorld());
      expect(instance.protoRef?.elementMap.get(element.id)).toBe(element);
    }
  });
});

it('keeps the part of a changed instance for every status but one, and knows no mate that was never added', () => {
  const document = open();
  const mates = assemblyManager.mateFeatures.length;
  for (const [Status, hasPart] of [
    ['Failed', true],
    ['Unloaded', false],
    ['Normal', true],
  ] as const) {
    const reply = runOnAssembly(document, [
      command('moveInstance', { InstanceId: '2', Matrix: place(0, 0, hasPart ? 180 : 90) }),
    ]);
    const { ModInstances = [], ...rest } = reply.Data as Plain<'IncrementalCompData'>;
    const Data = {
      ...rest,
      kind: 'IncrementalCompData' as const,
      ModInstances: ModInstances.map(instance => ({ ...instance, Status })),
      ModMatings: [{ FID: 999, MID: 0 }],
    };
    ModelDataParser.parseModelData(received({ ...reply, Data }));
    expect([Status, instanceOf('2').protoRef !== null]).toEqual([Status, hasPart]);
  }
  expect(assemblyManager.mateFeatures).toHaveLength(mates);
});

it('shows a see-through or separately cut sub-assembly apart, as it is now', () => {
  const document = open();
  const rods = instanceOf('20');
  const copies = () => scene.entityGroup.children.filter(({ isolate }) => isolate);
  const change = (change: () => void) => {
    change();
    renderGroupController.modifyInstance(rods);
    return copies().map(({ children }) => children.length);
  };
  const [all] = change(() => rods.setTransparent(true));
  expect(all).toBeGreaterThan(8 * 3);
  const [less] = change(() => instanceOf('21').setVisible(false));
  run(document, 'setEntityVisible', { EntityType: 'instance', EntityIds: ['instance20'], IsVisible: 0 });
  expect(copies()).toEqual([]);
  run(document, 'undo');
  instanceOf('21').setVisible(false);
  run(document, 'insertInstance', { ProtoId: 'nut', Name: '螺母', Parent: '25', Matrix: place(0, 0, 0) });
  expect([less, copies()[0]?.children.length]).toEqual([(all ?? 0) * (7 / 8), (all ?? 0) * (7 / 8) + 2]);
  expect(change(() => rods.setTransparent(false))).toEqual([]);
  expect(change(() => rods.setAloneClip(true))).toHaveLength(1);
  run(document, 'deleteInstance', { InstanceId: '20' });
  expect(copies()).toEqual([]);
});

it('keeps hidden what the user has hidden inside a sub-assembly, whatever a co-editor does with that', () => {
  const document = open();
  instanceOf('21').setVisible(false);
  run(document, 'moveInstance', { InstanceId: '20', Matrix: place(0, 90, 0) });
  run(document, 'moveInstance', { InstanceId: '21', Matrix: place(60, 0, 20) });
  expect(['20', '21', '25'].map(id => instanceOf(id).visible)).toEqual([true, false, true]);
});

it('puts back what previews move and what a redefinition hides', () => {
  const document = open();
  const [before, rows] = [shownAssembly(), instanceTreeView.state.instanceTree.length];
  run(document, 'previewSingleMating', { MIns: '10', Matrix: place(0, 90, 0) });
  run(document, 'previewMoveInstance', { InstanceId: '2', Matrices: [place(0, 0, 0), place(0, 0, 300)] });
  expect(instanceOf('12').getMatrixWorld().elements[13]).toBeCloseTo(90);
  expect(instanceOf('2').getMatrixWorld().elements[14]).toBe(300);
  run(document, 'initInsertInstance', { InstanceId: '1' });
  expect([instanceOf('1').visible, instanceTreeView.state.instanceTree.length]).toEqual([false, rows - 1]);
  activeRedefineTempHideInstances();
  assemblyManager.disposePreviewMateInstance();
  expect(shownAssembly()).toEqual(before);
});

it('lets a new mate preview glide to its end, though the last one was just taken back, and home from there', () => {
  vi.useFakeTimers();
  const document = open();
  const preview = (x: number) =>
    mateAnimationHelper.playMateAnimation(
      received(
        runOnAssembly(document, [command('previewSingleMating', { MIns: '2', Matrix: place(x, 0, 0) })]),
      ),
    );
  const pass = (time: number) => {
    vi.advanceTimersByTime(time);
    tweens.update();
    return Math.round(instanceOf('2').getMatrixWorld().elements[12] ?? 0);
  };
  preview(100);
  expect([pass(250), pass(250)]).toEqual([50, 100]);
  mateAnimationHelper.revertMateAnimation();
  expect(pass(200)).toBe(0);
  preview(200);
  expect([pass(400), pass(100), mateAnimationHelper.active]).toEqual([160, 200, true]);
  preview(300);
  pass(500);
  mateAnimationHelper.revertMateAnimation();
  // For a while the device draws nothing.
  vi.advanceTimersByTime(500);
  expect([pass(0), mateAnimationHelper.active]).toEqual([0, false]);
  vi.useRealTimers();
});
