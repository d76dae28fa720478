import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { writeFlatBuffer } from '../../../../service/model/messages/flatBuffer.ts';
import type { Plain } from '../../../../service/model/messages/records.ts';
import { runOnPart } from '../../../../service/model/part/commands.ts';
import { PartDocument } from '../../../../service/model/part/PartDocument.ts';
import { fixture } from '../../../../service/model/samples/fixture.ts';
import { housing } from '../../../../service/model/samples/housing.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { DocumentLoader } from '../../model/DocumentLoader.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import { emptyWorkspace, received } from '../../model/testPart.ts';
import { blindRenderer } from '../../scene/blindRenderer.ts';
import { setDrawingRenderer } from '../../scene/frames.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import type { WorkspaceScene } from '../../scene/WorkspaceScene.ts';
import { DocumentType } from '../../session/documents/Document.ts';
import { opening } from '../../session/opening.ts';
import { modelTree } from './modelTree.ts';
import { sidePanelStore } from './sidePanelStore.ts';

const changed = vi.fn();
eventBus.on('selectElementsChanged', changed);

let scene: WorkspaceScene;
beforeEach(() => {
  scene = emptyWorkspace();
});

/** How often the graphics processor is called for a frame. */
function callsOfFrame(): number {
  const renderer = blindRenderer();
  setDrawingRenderer(renderer);
  onTestFinished(() => setDrawingRenderer(undefined));
  scene.updateMatrixWorld();
  // Otherwise only the last of a frame's pictures would count.
  renderer.info.autoReset = false;
  scene.render(true);
  return renderer.info.render.calls;
}

const looks = () => scene.scene.getObjectByName('selectGroup')?.children.length;
const row = (key: string) => modelTree.state.rows.find(row => row.key === key);
/** The rows follow at the end of the turn. */
async function after(work: () => void) {
  changed.mockClear();
  work();
  await Promise.resolve();
  return { told: changed.mock.calls.length, looks: looks() };
}

it('selects, hides and shows a sub-assembly of a hundred parts among ten thousand rows in one step', async () => {
  const { Elements, Entities } = new PartDocument(housing).load().Data as Plain<'AssemblyPartData'>;
  const Instances = Array.from({ length: 10_000 }, (_, i) => ({
    Id: String(i),
    Name: `零件-${i}`,
    ProtoId: i > 0 ? 'housing' : '',
    Mat: [1, 0, 0, 0, 1, 0, 0, 0, 1, 300 * i, 0, 0],
    Visible: true,
    Status: 'Normal',
    IsValid: 1,
  }));
  const nodes = Instances.map(({ Id, Name }) => ({ Id, Name }));
  const Data = {
    kind: 'AssemblyPartData' as const,
    ProtoDatas: [{ Id: 'housing', Elements, Entities }],
    Instances,
    InstanceTree: [{ Id: '0', Name: '组', Children: nodes.slice(1, 101) }, ...nodes.slice(101)],
  };
  const message = writeFlatBuffer({ EntityType: 2, Mode: 'loadDoc', Status: 0, Data });
  DocumentLoader.parseModelData(ModelDataReader.parse(message.slice()));
  opening.state = { ...opening.state, type: DocumentType.AssemblyDocument };
  modelTree.open();
  expect(modelTree.state.rows).toHaveLength(9900 + 3);

  const group = 'instance 0';
  expect(await after(() => modelTree.press(group))).toEqual({ told: 1, looks: 100 });
  expect(callsOfFrame()).toBeLessThan(30);
  expect(await after(() => modelTree.toggleVisible(group))).toEqual({ told: 1, looks: 0 });
  expect(row(group)).toMatchObject({ isSelected: true, isVisible: false });
  expect(await after(() => modelTree.toggleVisible(group))).toEqual({ told: 1, looks: 100 });
  expect(await after(() => modelTree.press(group))).toEqual({ told: 1, looks: 0 });
  modelTree.toggleTransparent(group);
  expect(callsOfFrame()).toBeLessThan(30);

  // Two taps in the model: the second one is in sight, too.
  for (const instance of assemblyManager.instances.filter(({ id }) => ['200', '9000'].includes(id))) {
    const [face] = instance.protoRef?.elementMap.values() ?? [];
    if (face) await after(() => selectionManager.addSelectInstanceElement(face, instance, null));
    expect(modelTree.state.rows[modelTree.state.sought?.place ?? 0]?.key).toBe(`instance ${instance.id}`);
  }
});

it('a body that is selected as a whole shows face by face once one of them is deselected', async () => {
  DocumentLoader.parseModelData(received(new PartDocument(housing).load()));
  opening.state = { ...opening.state, type: DocumentType.PartDocument };
  modelTree.open();
  await after(() => modelTree.toggle('part'));
  const body = modelTree.state.rows[1]?.key ?? '';
  expect(await after(() => modelTree.press(body))).toEqual({ told: 1, looks: 1 });
  const [face, ...others] = selectionManager.selectedElements;
  expect(await after(() => selectionManager.removeSelectElement(face))).toEqual({
    told: 1,
    looks: others.length,
  });
  expect(row(body)?.isSelected).toBe(true);
  await after(() => selectionManager.clearSelections());
  expect(row(body)?.isSelected).toBe(false);
});

it('what was hidden while it was selected is selected again once an undo shows it, though the list was closed', async () => {
  const document = new PartDocument(housing);
  DocumentLoader.parseModelData(received(document.load()));
  opening.state = { ...opening.state, type: DocumentType.PartDocument };
  modelTree.open();
  const feature = modelTree.state.rows.at(-1)?.key ?? '';
  const { looks: selected } = await after(() => modelTree.press(feature));
  expect(selected).toBeGreaterThan(0);
  const run = (Type: string, config?: object) =>
    runOnPart(document, [{ Type, Hid: 0, Config: config ? JSON.stringify(config) : null, FeatureUUID: '' }]);
  run('setEntityVisible', { IsAll: 1, IsVisible: 0 });
  expect((await after(() => modelTree.toggleVisible('part'))).looks).toBe(0);
  modelTree.close();
  const undone = received(run('undo'));
  expect((await after(() => ModelDataParser.parseModelData(undone))).looks).toBe(selected);
  modelTree.open();
  expect(row(feature)?.isSelected).toBe(true);
});

it('a row that is selected stays so when an answer hides what it stands for', async () => {
  const document = new PartDocument(housing);
  DocumentLoader.parseModelData(received(document.load()));
  opening.state = { ...opening.state, type: DocumentType.PartDocument };
  const run = (Type: string, Config = '{}') =>
    runOnPart(document, [{ Type, Hid: 0, Config, FeatureUUID: '' }]);
  run('setEntityVisible', '{"IsAll":1,"IsVisible":0}');
  run('undo');
  modelTree.open();
  await after(() => modelTree.toggle('part'));
  const body = modelTree.state.rows[1]?.key ?? '';
  await after(() => modelTree.press(body));
  const hidden = received(run('redo'));
  expect((await after(() => ModelDataParser.parseModelData(hidden))).looks).toBe(0);
  expect(row(body)).toMatchObject({ isSelected: true, isVisible: false });
});

it('adds a body with Ctrl, and selects all up to another one with Shift', async () => {
  DocumentLoader.parseModelData(received(new PartDocument(fixture).load()));
  opening.state = { ...opening.state, type: DocumentType.PartDocument };
  modelTree.open();
  await after(() => modelTree.toggle('part'));
  const bodies = () => modelTree.state.rows.filter(({ key }) => key.startsWith('entity '));
  const press = async (place: number, keys = {}) => {
    await after(() => modelTree.press(bodies()[place]?.key ?? '', keys));
    return bodies().flatMap(({ isSelected }, i) => (isSelected ? i : []));
  };
  expect(await press(2)).toEqual([2]);
  expect(await press(0, { ctrlKey: true })).toEqual([0, 2]);
  expect(await press(2, { ctrlKey: true })).toEqual([0]);
  expect(await press(0, { shiftKey: true })).toEqual([0, 1, 2]);
  expect(await press(3, { shiftKey: true })).toEqual([2, 3]);
  expect(await press(1)).toEqual([1]);
});

it('selects only what a command takes, but for the rows between two that it takes', async () => {
  DocumentLoader.parseModelData(received(new PartDocument(fixture).load()));
  opening.state = { ...opening.state, type: DocumentType.PartDocument };
  modelTree.open();
  const rows = () => modelTree.state.rows.filter(({ type }) => typeof type === 'string');
  const keyOf = (type: string) => rows().findLast(row => row.type === type)?.key ?? '';
  const press = async (type: string, keys = {}) => {
    await after(() => modelTree.press(keyOf(type), keys));
    return new Set(rows().flatMap(({ isSelected, type }) => (isSelected && type) || []));
  };
  sidePanelStore.setFeatureSelectType(['DatumPlane', 'DatumLine'], ['DatumLine']);
  expect(await press('Sketch')).toEqual(new Set());
  expect(await press('DatumLine')).toEqual(new Set());
  expect(await press('DatumPlane')).toEqual(new Set(['DatumPlane']));
  sidePanelStore.setFeatureSelectType(['Sketch']);
  expect(await press('Sketch', { shiftKey: true })).toContain('Extrude');
  sidePanelStore.clearFeatureSelectType();
  expect(await press('DatumLine')).toEqual(new Set(['DatumLine']));
});
