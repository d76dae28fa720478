import { Vector3 } from 'three';
import { beforeEach, describe, expect, it } from 'vitest';
import { Kernel } from '../../../service/model/kernel.ts';
import type { Plain } from '../../../service/model/records.ts';
import { DataModeType } from '../../common/dataMode.ts';
import { ElementType } from '../scene/enums.ts';
import { resolvePicking } from '../scene/picking/PickResolver.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { entityManager } from '../scene/registry/entityManager.ts';
import { SceneBoundingBox } from '../scene/registry/sceneBoundingBox.ts';
import type { WorkspaceScene } from '../scene/WorkspaceScene.ts';
import { DocumentLoader } from './DocumentLoader.ts';
import { emptyWorkspace, received } from './testPart.ts';

let scene: WorkspaceScene;
beforeEach(() => {
  scene = emptyWorkspace();
});

function lookFromAbove(): void {
  scene.camera.position.set(0, 500, 0);
  scene.camera.up.set(0, 0, -1);
  scene.camera.lookAt(0, 0, 0);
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
