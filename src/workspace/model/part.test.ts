import { Vector3 } from 'three';
import { beforeEach, describe, expect, it, onTestFinished } from 'vitest';
import { recordInFrame } from '../../../service/model/geometry/recordInFrame.ts';
import { WORLD } from '../../../service/model/geometry/vector.ts';
import { Kernel } from '../../../service/model/kernel.ts';
import type { Plain } from '../../../service/model/messages/records.ts';
import { DataModeType } from '../../common/dataMode.ts';
import { ElementType, GeomType } from '../scene/enums.ts';
import { setDrawingRenderer } from '../scene/frames.ts';
import { canvasGestures } from '../scene/gestures/canvasGestures.ts';
import { resolvePicking } from '../scene/picking/PickResolver.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { entityManager } from '../scene/registry/entityManager.ts';
import { SceneBoundingBox } from '../scene/registry/sceneBoundingBox.ts';
import type { WorkspaceScene } from '../scene/WorkspaceScene.ts';
import { DocumentLoader } from './DocumentLoader.ts';
import { bodies, load, message } from './testBodies.ts';
import { emptyWorkspace, received } from './testPart.ts';

let scene: WorkspaceScene;
beforeEach(() => {
  scene = emptyWorkspace();
});

function lookFromAbove(x = 0): void {
  scene.camera.position.set(x, 500, 0);
  scene.camera.up.set(0, 0, -1);
  scene.camera.lookAt(x, 0, 0);
  scene.camera.zoom = 5;
  scene.camera.updateProjectionMatrix();
  scene.camera.updateMatrixWorld();
}

function tap(point: Vector3) {
  const { x, y } = point.clone().project(scene.camera);
  const at = { locationX: 500 * (1 + x), locationY: 500 * (1 - y) };
  return resolvePicking(scene.calcIntersections(elementManager.elementObj3dList, { ...at, touches: [at] }));
}

describe.each([DataModeType.FlatBuffer, DataModeType.JSON])('a flange in data mode %i', mode => {
  it('is drawn as one body and picked piece by piece', () => {
    const message = received(new Kernel().document('flange').load(), mode);
    expect(DocumentLoader.computeModelStats(message)).toMatchObject({
      faces: 16,
      edges: 24,
      vertex: 24,
      protos: 0,
    });
    DocumentLoader.parseModelData(message);
    lookFromAbove();

    const body = entityManager.entityInfoList[0];
    expect(entityManager.getEntity(body?.id ?? '')?.obj3d?.children).toHaveLength(2);
    const face = tap(new Vector3(37, 16, 37));
    expect(face?.type).toBe(ElementType.FACE);
    const edge = tap(new Vector3(21.213, 60, 21.213));
    expect(edge?.type).toBe(ElementType.EDGE);
    expect(edge?.params.radius).toBeCloseTo(30);
    const start = new Vector3(...(edge?.params.startPoint ?? []));
    expect(tap(start)?.id).toBe(edge?.id);
    // The outline of a wing is one edge, too, but has a corner there.
    if (edge) edge.params = { startVector: [1, 0, 0], endVector: [-1, 0, 0] };
    expect(tap(start)?.type).toBe(ElementType.VERTEX);
  });
});

it('lets every corner on the rim of a housing be picked', () => {
  DocumentLoader.parseModelData(received(new Kernel().document('housing').load()));
  lookFromAbove();
  const corners = elementManager.elementList.filter(({ type }) => type === ElementType.VERTEX);
  const top = Math.max(...corners.map(({ params }) => params.position?.y ?? 0));
  const nearest = corners.filter(({ params }) => params.position?.y === top);
  expect(nearest.length).toBeGreaterThan(4);
  expect(nearest.map(({ params }) => tap(params.position ?? new Vector3())?.id)).toEqual(
    nearest.map(({ id }) => id),
  );
});

it('picks points: the end of an edge that is near, and beside the part a place on a plane', () => {
  const getBoundingClientRect = () => ({ left: 0, top: 0, width: 1000, height: 1000 });
  setDrawingRenderer({ domElement: { getBoundingClientRect } } as never);
  onTestFinished(() => setDrawingRenderer(undefined));
  DocumentLoader.parseModelData(received(new Kernel().document('housing').load()));
  lookFromAbove();
  const picked: unknown[] = [];
  const { selectHelper } = scene;
  selectHelper.addEventListener('selectEnd', ({ object, pickPnt }) =>
    picked.push([object?.elementRef, pickPnt?.toArray().map(Math.round)]),
  );
  selectHelper.setNeedElements(true);
  selectHelper.setSelectTypes([ElementType.EDGE]);
  selectHelper.setPlaneType(2);
  selectHelper.activate();
  const press = (point: Vector3) => {
    const { x, y } = point.clone().project(scene.camera);
    const [locationX, locationY] = [500 * (1 + x), 500 * (1 - y)];
    const place = { locationX, locationY, clientX: locationX, clientY: locationY };
    canvasGestures.claims.offer('press', {
      ...place,
      ...{ pointerType: 'mouse', ctrlKey: false, isTap: true, touches: [] },
    });
    canvasGestures.claims.release()?.lift?.({} as never);
  };
  const edges = elementManager.elementList.filter(({ params }) => params.type === GeomType.LINE);
  const top = Math.max(...edges.map(({ params }) => params.startPoint?.[1] ?? 0));
  const edge = edges.find(({ params }) => params.startPoint?.[1] === top && params.endPoint?.[1] === top);
  const [start, end] = [edge?.params.startPoint, edge?.params.endPoint].map(at => new Vector3(...(at ?? [])));
  press((start as Vector3).clone().lerp(end as Vector3, 0.5 / (edge?.params.length ?? 1)));
  press(new Vector3(90, 40, 95));
  expect(picked).toEqual([
    [edge, start?.toArray().map(Math.round)],
    [undefined, [90, 0, 95]],
  ]);
});

it('shows and picks a part that lies far away from its origin', () => {
  const message = new Kernel().document('flange').load();
  const { Elements = [] } = message.Data as Plain<'AssemblyPartData'>;
  const away = 100_000;
  for (const element of Elements)
    Object.assign(element, recordInFrame(element, { ...WORLD, origin: [away, 0, 0] }));
  DocumentLoader.parseModelData(received(message));
  const { min, max } = SceneBoundingBox.getBoundBox();
  expect([min.x, max.x].map(Math.round)).toEqual([away - 80, away + 80]);
  lookFromAbove(away);
  expect(tap(new Vector3(away + 37, 16, 37))?.type).toBe(ElementType.FACE);
  expect(tap(new Vector3(away + 21.213, 60, 21.213))?.type).toBe(ElementType.EDGE);
});

it('measures what is shown, whoever is hidden, shown again or replaced', () => {
  load(message(bodies(130)));
  const reach = () => SceneBoundingBox.calcSceneBoundingBox().max.y;
  const whole = reach();
  const top = entityManager.entityList.slice(-10);
  for (const body of top) body.setVisible(false);
  expect(reach()).toBe(whole - 60);
  top[0]?.setVisible(true);
  expect(reach()).toBe(whole);
  for (const { id } of top) entityManager.removeEntity(id);
  expect(reach()).toBe(whole - 60);
  for (const body of top) entityManager.addEntity(body);
  expect(reach()).toBe(whole);
});

it('shows and picks a part of which one point has no place', () => {
  const message = new Kernel().document('flange').load();
  const { Elements = [] } = message.Data as Plain<'AssemblyPartData'>;
  for (const type of [ElementType.FACE, ElementType.EDGE]) {
    const [record] = Elements.find(({ T }) => T === type)?.D ?? [];
    Object.assign(record?.V ?? [], { 3: Number.POSITIVE_INFINITY });
  }
  DocumentLoader.parseModelData(received(message));
  expect(SceneBoundingBox.getBoundBoxSize()).toBeLessThan(300);
  lookFromAbove();
  expect(tap(new Vector3(37, 16, 37))?.type).toBe(ElementType.FACE);
  expect(tap(new Vector3(21.213, 60, 21.213))?.type).toBe(ElementType.EDGE);
});
