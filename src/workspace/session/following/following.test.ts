// This app follows somebody with another client, and is followed by him.

import { Camera, Matrix4, Vector3 } from 'three';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { documentsOf } from '../../../../service/documents.ts';
import type { Service } from '../../../../service/main.ts';
import { PartDocument } from '../../../../service/model/part/PartDocument.ts';
import { fixture } from '../../../../service/model/samples/fixture.ts';
import { signedInService } from '../../../../service/testing.ts';
import { until } from '../../../../service/until.ts';
import { eventBus } from '../../../common/eventBus.ts';
import { appToast } from '../../../common/notice.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { instanceTreeView } from '../../model/assembly/instanceTreeView.ts';
import { CurveElement } from '../../model/elements/CurveElement.ts';
import { FaceElement } from '../../model/elements/FaceElement.ts';
import { scene } from '../../scene/currentScene.ts';
import { clippingManager, makeSectionPlane } from '../../scene/effects/ClippingManager.ts';
import { CutChoice } from '../../scene/effects/CutChoice.ts';
import { ElementType, EntityType, GeomType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { setLayout } from '../../scene/viewportLayout.ts';
import { coeditorManager } from '../coeditors/coeditorManager.ts';
import { documentController } from '../documents/documentController.ts';
import { openPlace } from '../documents/openPlace.ts';
import { KernelCommand } from '../hub/KernelCommand.ts';
import { hubConnection } from '../joining/hubConnection.ts';
import { joinColleague, openSample } from '../joining/testWorkspace.ts';
import { switchWorkspace } from '../versionList/switchDocument.ts';
import { versionController } from '../versions/versionController.ts';
import { showHidden } from '../view/hiddenInside.ts';
import { selectPieces } from '../view/selectedPieces.ts';
import { readMovement, showMovement } from '../view/sharedView.ts';
import { following } from './following.ts';
import { readPicks, showPick } from './pickSync.ts';
import { tellOfPages, tellOfWholePages } from './tellOfPages.ts';

let service: Service;
let tips: string[];
beforeEach(async () => {
  service = await signedInService();
  tips = [];
  appToast.current = { show: text => tips.push(text), hide() {} };
  onTestFinished(() => {
    appToast.current = null;
  });
});

const shown = () =>
  until(() => expect(service.server.log.join()).toContain('SUBSCRIBE /user/queryCommandResult'));

/** Opens a sample beside a colleague, who is asked whether he can be followed and answers. */
async function follow(sample: string, answer: Record<string, string> = {}) {
  const { project, documentId } = await openSample(service, sample);
  await shown();
  const { client, session, ...colleague } = await joinColleague(service, project, documentId);
  await until(() => expect(coeditorManager.getCoeditor(session)).toBeDefined());
  const place = { documentId, nodeId: versionController.activeNode?.id ?? '' };
  const respond = () =>
    client.publish({
      destination: '/startFollowingAck',
      headers: { username: '', followable: 'true', ...place, ...answer },
      body: hubConnection.sessionId,
    });
  client.subscribe('/user/startFollowing', respond);
  client.subscribe(`/user/stopFollowing/${hubConnection.sessionId}`, message =>
    colleague.messages.push(message),
  );
  const show = (name: string, headers: Record<string, string>) =>
    client.publish({ destination: name, headers, body: session });
  const run = (Type: string, parameters: object) =>
    client.publish({
      destination: '/executeCommands',
      headers: { ...colleague.headers, mvId: place.nodeId },
      body: JSON.stringify([{ Type, Hid: 0, Config: JSON.stringify(parameters), FeatureUUID: '' }]),
    });
  const followee = coeditorManager.getCoeditor(session);
  if (followee) following.follow(followee);
  expect(coeditorManager.isFollower()).toBe(true);
  await until(() => expect(service.server.log).toContain('SEND /startFollowingAck'));
  return { ...colleague, show, run, respond };
}

/** Opens a sample beside a colleague who hears what the followed user tells of these topics. */
async function beFollowed(sample: string, ...topics: string[]) {
  const { project, documentId } = await openSample(service, sample);
  await shown();
  const { client, session, listen, messages } = await joinColleague(service, project, documentId);
  await until(() => expect(coeditorManager.getCoeditor(session)).toBeDefined());
  for (const topic of topics) listen(`/${topic}/${hubConnection.sessionId}`);
  const start = () => {
    client.publish({ destination: '/startFollowing', body: hubConnection.sessionId });
    return until(() => expect(coeditorManager.isFollowee()).toBe(true));
  };
  return { project, start, told: () => messages.map(({ body }) => JSON.parse(body)) };
}

it.each([
  ['refuses', { followable: 'false' }, '该用户暂时不允许被跟随', 0],
  ['works on another document', { documentId: 'other' }, '被跟随者与当前文档不一致，暂不支持跟随', 1],
  ['works on another branch', { nodeId: 'other' }, '被跟随者与当前分支不一致，暂不支持跟随', 1],
])('follows nobody who %s', async (_, answer, tip, told) => {
  const { messages } = await follow('flange', answer);
  await until(() => expect(tips).toContain(tip));
  expect(coeditorManager.isFollower()).toBe(false);
  expect(scene?.cameraControl.enabled).toBe(true);
  await until(() => expect(messages).toHaveLength(told));
});

it('shows nothing of who works on another document while he has yet to answer', async () => {
  const { project } = await openSample(service, 'flange');
  await shown();
  const other = documentsOf(service.data, project).find(({ model }) => model === 'fixture');
  const { client, session, headers } = await joinColleague(service, project, other?.id ?? '');
  await until(() => expect(coeditorManager.getCoeditor(session)).toBeDefined());
  const followee = coeditorManager.getCoeditor(session);
  if (followee) following.follow(followee);
  const plane = new PartDocument(fixture).idOf('XY');
  const sketch = [
    ['setWorkPlane', { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: plane }],
    ['newSketch', {}],
    ['getSketchData', { Type: 0 }],
  ].map(([Type, config]) => ({ Type, Hid: 0, Config: JSON.stringify(config), FeatureUUID: '' }));
  client.publish({ destination: '/executeCommands', headers, body: JSON.stringify(sketch) });
  client.publish({ destination: '/syncPick', headers: { topoIdString: 'XY', ctrl: 'false' }, body: session });
  await new Promise(resolve => setTimeout(resolve, 500));
  expect(entityManager.entityList.filter(({ type }) => type === EntityType.SKETCH)).toEqual([]);
  expect(selectionManager.selectedElements).toEqual([]);
  expect(coeditorManager.isFollower()).toBe(true);
});

it('tells who answers when nobody waits any more that he isn’t followed', async () => {
  const { messages, respond } = await follow('flange');
  following.stop();
  await until(() => expect(messages).toHaveLength(1));
  respond();
  await until(() => expect(messages).toHaveLength(2));
});

it('follows on when somebody answers late whom he no longer wants to follow', async () => {
  const { headers } = await follow('flange');
  const { client, session, messages } = await joinColleague(service, headers.projectId, headers.documentId);
  await until(() => expect(coeditorManager.getCoeditor(session)).toBeDefined());
  const followee = coeditorManager.following;
  client.subscribe(`/user/stopFollowing/${hubConnection.sessionId}`, message => messages.push(message));
  for (const followable of ['false', 'true'])
    client.publish({
      destination: '/startFollowingAck',
      headers: { followable, documentId: 'other', connectionId: session },
      body: hubConnection.sessionId,
    });
  await until(() => expect(messages).toHaveLength(1));
  expect(coeditorManager.following).toBe(followee);
  expect(tips).toEqual([]);
});

it('refuses at once when he may only read, and so has nothing to tell', async () => {
  const { project, documentId } = await openSample(service, 'flange', { owned: false });
  await until(() => expect(service.server.log).toContain('SEND /connectProject'));
  const { client, listen, messages } = await joinColleague(service, project, documentId);
  listen('/user/startFollowingAck');
  client.publish({ destination: '/startFollowing', body: hubConnection.sessionId });
  const refusal = { followable: 'false', connectionId: hubConnection.sessionId };
  await until(() => expect(messages.map(({ body }) => JSON.parse(body))).toEqual([refusal]));
});

it('selects what the followed user selects: one piece after another, or several together', async () => {
  const { show } = await follow('flange');
  const topoIds = ['XY', 'YZ', 'XZ'];
  const selected = () => selectionManager.selectedElements.map(({ topoId }) => topoId);
  for (const [place, topoIdString] of topoIds.entries())
    show('/syncPick', { topoIdString, ctrl: String(place === 2) });
  await until(() => expect(selected()).toEqual(['YZ', 'XZ']));
  show('/syncPick', { topoIdString: '', ctrl: 'false' });
  await until(() => expect(selected()).toEqual([]));
});

it('selects nothing that was deselected, or gave way to the follower’s own pick, before the kernel has named it', async () => {
  await follow('flange');
  const selected = () => selectionManager.selectedElements.map(({ topoId }) => topoId);
  showPick('XY', false);
  showPick('', false);
  // The kernel answers in order.
  await selectPieces(['XZ'], true);
  expect(selected()).toEqual(['XZ']);

  showPick('XY', false);
  eventBus.emit('piecePicked');
  await selectPieces(['YZ'], true);
  expect(selected()).toEqual(['XZ', 'YZ']);
});

it('tells the curve of a selected point, a scan, and of the selected origin that nothing else is selected', async () => {
  await openSample(service, 'fixture');
  await until(() =>
    expect(elementManager.elementList.some(element => element instanceof CurveElement)).toBe(true),
  );
  const curve = elementManager.elementList.find(element => element instanceof CurveElement);
  const scan = elementManager.elementList.find(({ type }) => type === ElementType.MESH);
  const told: string[] = [];
  for (const element of [curve?.curvePoints[0], scan, elementManager.getElement(0)]) {
    selectionManager.addSelectElement(element);
    await readPicks(topoId => told.push(topoId));
  }
  expect(told).toEqual(['outline#1', expect.stringMatching(/^grip#/), '']);
});

it('shows where a mate would put an instance and what is hidden, until the followed user leaves', async () => {
  const { run, show } = await follow('joint');
  const instance = assemblyManager.instances.find(({ protoRef }) => protoRef);
  const isMoved = () => instance?.matrix !== instance?.originMatrix;
  run('previewMoveInstance', {
    InstanceId: instance?.id,
    Matrices: [[1, 0, 0, 0, 1, 0, 0, 0, 1, 50, 0, 0]],
  });
  const inner = assemblyManager.instances.find(({ parent }) => parent);
  show('/syncMovement', { targetString: JSON.stringify({ x: 0, y: 0, z: 0, hidden: [inner?.id] }) });
  await until(() => expect([isMoved(), inner?.visible]).toEqual([true, false]));
  show('/followeeLeave', { message: '已离开主分支' });
  await until(() => expect(tips).toContain('周敏已离开主分支, 周敏 已停止被跟随'));
  expect([isMoved(), inner?.visible]).toEqual([false, true]);
});

it('shows no preview whose end has come along with it', async () => {
  const { run, show, headers } = await follow('flange');
  const face = elementManager.elementList.find(
    one => one instanceof FaceElement && one.surfaceType === GeomType.PLANE,
  );
  const parsed = vi.fn();
  onTestFinished(eventBus.on('parseFinish', parsed));
  run('previewMoveFace', { MoveFaces: [face?.id], TransformMatrix: [1, 0, 0, 0, 1, 0, 0, 0, 1, 0, 1, 0] });
  show('/syncCreatingCommand', { ...headers, mvId: openPlace().nodeId, syncOpType: 'STOP' });
  await until(() => expect(parsed).toHaveBeenCalled());
  await until(() => expect(elementManager.previewElement).toBeNull());
});

it('lets followers see where he has gone, whatever he has open there', async () => {
  const { project, start, told } = await beFollowed('flange', 'syncSwitchDoc', 'followeeLeave');
  await start();
  const housing = documentsOf(service.data, project).find(({ model }) => model === 'housing');
  await switchWorkspace(documentController.getDocumentById(housing?.id));
  await until(() => expect(told()).toEqual([{ documentId: housing?.id, nodeId: openPlace().nodeId }]));
});

it('shows a follower where the mouse points, and tells camera and mouse alone too', async () => {
  const { start, told } = await beFollowed('flange', 'syncMovement', 'syncCamera', 'syncMouse');
  await start();
  setLayout({ left: 0, top: 0, width: 400, height: 300 });
  await until(() => expect(told()).toHaveLength(1));
  expect(told()[0]).toMatchObject({ x: '0', y: '0', z: '0' });
  const point = (pointerType: string) =>
    eventBus.emit('touchMove', { locationX: 100, locationY: 75, pointerType, touches: [] });
  point('mouse');
  if (scene) eventBus.emit('cameraChange', { target: scene.cameraControl });
  await until(() => expect(told()).toHaveLength(4));
  const [, movement, ...alone] = told();
  const { x, y, z, ...view } = movement;
  expect(alone).toHaveLength(2);
  expect(alone).toEqual(expect.arrayContaining([view, { x, y, z }]));
  const place = new Vector3(Number(x), Number(y), Number(z)).project(scene?.camera ?? new Camera());
  expect([place.x, place.y]).toEqual([expect.closeTo(-0.5), expect.closeTo(0.5)]);
  expect(Math.abs(place.z)).toBeLessThan(1);
  point('touch');
  await until(() => expect(told().at(-1)).toEqual({ x: '0', y: '0', z: '0' }));
});

it('tells what happens on the pages of a drawing to who looks at them too', async () => {
  const notices = ['syncMouseDown', 'syncMouseMove', 'syncMouseUp', 'syncMouseWheel', 'syncZoomExtents'];
  const { start, told } = await beFollowed('flange', ...notices);
  const view = Object.assign(new EventTarget(), { getBoundingClientRect: () => ({ left: 10, top: 50 }) });
  const happen = (name: string) =>
    view.dispatchEvent(Object.assign(new Event(name), { clientX: 30, clientY: 90, deltaX: 0, deltaY: 5 }));
  onTestFinished(tellOfPages(view as unknown as HTMLElement));
  happen('pointerdown');
  await start();
  for (const name of ['pointerdown', 'pointermove', 'pointerup', 'wheel']) happen(name);
  tellOfWholePages();
  const place = { x: '20', y: '40' };
  const wheelDataStr = JSON.stringify({ x: 20, y: 40, deltaX: 0, deltaY: 5 });
  await until(() => expect(told()).toEqual([place, place, place, { wheelDataStr }, { a: '' }]));
});

it('tells a follower what is see-through, a sub-assembly as one, and what is solid in it', async () => {
  const { start, told } = await beFollowed('joint', 'syncSetInstanceTransparent');
  const see = (id: string, transparent: boolean) => {
    assemblyManager.getInstance(id)?.setTransparent(transparent);
    instanceTreeView.generateTreeView();
  };
  const inner = assemblyManager.getInstance('3')?.children[0]?.id ?? '';
  see('3', true);
  see(inner, false);
  await start();
  see('1', true);
  see('3', false);
  await until(() =>
    expect(told()).toMatchObject([
      { instanceId: '3', transparent: 'true' },
      { instanceId: inner, transparent: 'false' },
      { instanceId: '1', transparent: 'true' },
      { instanceId: '3', transparent: 'false' },
    ]),
  );
});

it('shows a section as it is, which stays when the follower goes on alone', async () => {
  await openSample(service, 'fixture');
  await until(() => expect(entityManager.entityList).not.toHaveLength(0));
  const [body] = entityManager.entityList.filter(({ type }) => type === EntityType.SOLID);
  const frame = new Matrix4().makeRotationZ(Math.PI).setPosition(20, 0, 0);
  const planes = [{ ...makeSectionPlane('YZ', new Matrix4(), '右视基准面'), frame, negated: true }];
  const choice = new CutChoice('exclude', [body?.id ?? '']);
  clippingManager.change({ isShown: true, planes, choice, hasCaps: false });
  const movement = readMovement();
  clippingManager.dispose();
  if (movement) showMovement(movement);
  // Some clients know no sections.
  showMovement({ targetString: JSON.stringify({ x: 0, y: 0, z: 0 }) });
  expect(clippingManager.state).toMatchObject({ isShown: true, planes, choice, hasCaps: false });
});

it('shows a follower what is hidden inside of a sub-assembly', async () => {
  const { start, told } = await beFollowed('joint', 'syncMovement');
  await start();
  await until(() => expect(told()).toHaveLength(1));
  const inner = assemblyManager.instances.find(({ parent }) => parent);
  inner?.setVisible(false);
  instanceTreeView.generateTreeView();
  await until(() => expect(told()).toHaveLength(2));
  const visible = told().map(movement => {
    showMovement(movement);
    return inner?.visible;
  });
  expect(visible).toEqual([true, false]);
});

it('shows what a followed user shows again with the sub-assembly that it sits in', async () => {
  const { project, documentId } = await openSample(service, 'joint');
  await shown();
  const { client, headers } = await joinColleague(service, project, documentId);
  const outer = assemblyManager.getInstance('3');
  const [inner] = outer?.children ?? [];
  const show = (IsVisible: 0 | 1) => {
    const which = { EntityIds: [outer?.index], IsVisible, EntityType: 'instance', IsAll: 0, IsExcept: 0 };
    client.publish({
      destination: '/executeCommandsAndBroadcast',
      headers: { ...headers, mvId: versionController.activeNode?.id ?? '' },
      body: JSON.stringify([new KernelCommand('setEntityVisible', 0, which)]),
    });
    return until(() => expect(outer?.visible).toBe(IsVisible === 1));
  };
  showHidden([inner?.id ?? '']);
  await show(0);
  // His view may come before the change of the document.
  showHidden([]);
  await show(1);
  expect(inner?.visible).toBe(true);
});

it.each([
  ['a phone follows a tablet', [1024, 640], [390, 700]],
  ['a tablet follows a phone', [390, 700], [1024, 640]],
])('shows all that the followed user sees when %s', async (_, followed, follower) => {
  await openSample(service, 'flange');
  await until(() => expect(scene).toBeDefined());
  const hold = ([width = 0, height = 0]: number[]) => setLayout({ left: 0, top: 0, width, height });
  const reach = () => {
    const { right = 0, top = 0, zoom = 0 } = scene?.camera ?? {};
    return { width: right / zoom, height: top / zoom };
  };
  hold(followed);
  const movement = readMovement();
  const seen = reach();
  hold(follower);
  if (movement) showMovement(movement);
  const { width, height } = reach();
  expect(Math.min(width / seen.width, height / seen.height)).toBeCloseTo(1);
  // Another client knows nothing but the zoom.
  const point = JSON.stringify({ x: 0, y: 0, z: 0 });
  showMovement({ targetString: point, positionString: '', upString: '', zoom: movement?.zoom ?? '' });
  expect(reach().height).toBeCloseTo(seen.height);
});

it.each([
  ['a point that is none', { targetString: '{"x":1,"y":null,"z":0}' }],
  ['a section without planes', { targetString: '{"x":1,"y":1,"z":1,"section":{"kind":null,"chosen":[]}}' }],
  ['an endless zoom', { zoom: '1e999' }],
])('shows nothing of a view with %s', async (_, damage) => {
  await openSample(service, 'flange');
  await until(() => expect(scene).toBeDefined());
  const before = scene?.camera.position.toArray();
  const positionString = JSON.stringify({ x: 7, y: 7, z: 7 });
  expect(() => showMovement({ positionString, ...damage })).toThrow();
  expect(scene?.camera.position.toArray()).toEqual(before);
});
