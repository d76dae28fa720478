import type { Object3D } from 'three';
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest';
import { AssemblyDocument } from '../../../../service/model/assembly/AssemblyDocument.ts';
import { runOnAssembly } from '../../../../service/model/assembly/commands.ts';
import { sightGlass } from '../../../../service/model/samples/sightGlass.ts';
import { DataModeType } from '../../../common/dataMode.ts';
import { DocType } from '../../scene/enums.ts';
import type { WorkspaceScene } from '../../scene/WorkspaceScene.ts';
import { DocumentLoader } from '../DocumentLoader.ts';
import { ModelDataParser } from '../ModelDataParser.ts';
import { joinSession, sessionServices } from '../sessionServices.ts';
import { emptyWorkspace, received } from '../testPart.ts';
import { assemblyManager } from './assemblyManager.ts';
import { instanceTreeView } from './instanceTreeView.ts';
import { pickElement } from './pickElement.ts';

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
  const { count, instanceMatrix, geometry } = object as Partial<import('three').InstancedMesh>;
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
