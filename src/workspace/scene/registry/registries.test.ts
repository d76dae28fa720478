import { BoxGeometry, BufferGeometry, Group, InstancedMesh, Matrix4, Mesh, Points, Vector3 } from 'three';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import '../../screen/joinRooms.ts';
import { setScene } from '../currentScene.ts';
import { ElementType, EntityType, RenderMode } from '../enums.ts';
import { sceneEffects } from '../sceneEffects.ts';
import { WorkspaceScene } from '../WorkspaceScene.ts';
import { disposeWorkspace } from '../workspaceLife.ts';
import { elementManager } from './elementManager.ts';
import { entityManager } from './entityManager.ts';
import { inOneStep } from './oneStep.ts';
import { SceneBoundingBox } from './sceneBoundingBox.ts';
import { TestElement, TestEntity } from './testModel.ts';

let scene: WorkspaceScene;

beforeEach(() => {
  scene = new WorkspaceScene();
  setScene(scene);
});
afterEach(disposeWorkspace);

describe('the element registry', () => {
  it('keeps the first element of an id and finds it by the keys that the topology sets later', () => {
    const [first, other] = [new TestElement(1), new TestElement(2)];
    for (const element of [first, other, new TestElement(1)]) elementManager.addElement(element);
    // Bound in another order than registered.
    for (const element of [other, first]) element.entityId = 7;
    first.hi = 3;
    first.topoId = 'F1';

    expect(elementManager.elementList).toEqual([first, other]);
    expect(elementManager.getElementsByEntity(7)).toEqual([first, other]);
    expect(elementManager.getElementsByFeature({ id: 3 })).toEqual([first]);
    expect(elementManager.getElementByTopoId('F1')).toBe(first);

    first.entityId = 8;
    elementManager.removeElement(2);
    expect(elementManager.getElementsByEntity(7)).toEqual([]);
    expect(elementManager.getElementsByEntity(8)).toEqual([first]);
    expect(other.disposed).toBe(1);
  });

  it('shows the result of a feature edit until the edit ends, and never mixes the two up', () => {
    const [registered, redone] = [new TestElement(1), new TestElement(1)];
    elementManager.addElement(registered);
    elementManager.addRedoElement(redone);
    elementManager.changeElement(redone);
    expect(elementManager.getElement(1)).toBe(redone);
    expect(elementManager.elementList).toEqual([registered]);

    elementManager.disposeRedoElements();
    expect(elementManager.getElement(1)).toBe(registered);
    expect([registered.disposed, redone.disposed]).toEqual([0, 1]);
  });

  it('leaves nothing to the next document, even when an element fails to go', () => {
    vi.spyOn(console, 'error').mockImplementation(() => {});
    const [stuck, last, redone] = [new TestElement(1), new TestElement(2), new TestElement(3)];
    stuck.dispose = () => {
      throw new Error('stuck');
    };
    elementManager.addElement(stuck);
    elementManager.addElement(last);
    elementManager.addRedoElement(redone);
    elementManager.updateElementObj3dList();
    disposeWorkspace();

    expect(last.disposed).toBe(1);
    expect([1, 2, 3].map(id => elementManager.getElement(id))).toEqual([undefined, undefined, undefined]);
    expect(elementManager.elementObj3dList).toEqual([]);
  });

  it('picks only active elements', () => {
    const [hidden, shown] = [new TestElement(1), new TestElement(2)];
    elementManager.addElement(hidden);
    elementManager.addElement(shown);
    hidden.deactivate();
    elementManager.updateElementObj3dList();
    expect(elementManager.elementObj3dList).toEqual([shown.obj3d]);
  });
});

describe('the entity registry', () => {
  it('replaces an entity of the same id, on the screen too', () => {
    const [before, after] = [new TestEntity(1), new TestEntity(1)];
    entityManager.addEntity(before);
    entityManager.addEntity(after);
    expect(entityManager.getEntity(1)).toBe(after);
    expect(scene.entityGroup.children).toEqual([after.obj3d]);
    expect(before.disposed).toBe(1);
  });

  it('lists bodies and curves only, and removes the element of a datum plane with it', () => {
    const plane = new TestEntity(2, EntityType.DATUMPLANE);
    const element = new TestElement(2, ElementType.DATUMPLANE);
    elementManager.addElement(element);
    for (const entity of [new TestEntity(1), plane, new TestEntity(3, EntityType.SKETCH)]) {
      entityManager.addEntity(entity);
    }
    expect(entityManager.entityInfoList.map(({ id }) => id)).toEqual([1]);
    entityManager.removeEntity(2);
    expect(elementManager.getElement(2)).toBeUndefined();
    expect(element.disposed).toBe(1);
  });

  it('brings the original bodies back after a cancelled feature edit', () => {
    const [body, hidden, result] = [new TestEntity(1), new TestEntity(2), new TestEntity(1)];
    const face = new TestElement(11);
    elementManager.addElement(face);
    face.entityId = 1;
    entityManager.addEntity(body);
    entityManager.addEntity(hidden);
    hidden.setVisible(false);

    for (const id of [1, 2]) entityManager.addUndoEntity(id);
    result.name = 'result';
    entityManager.addRedoEntity(result);
    entityManager.updateEntityInfoListForInit();
    expect(entityManager.getEntity(1)).toBe(result);
    expect(entityManager.entityInfoList.map(({ name }) => name)).toEqual(['result']);
    expect(face.active).toBe(false);

    entityManager.updateEntityInfoListForExit();
    entityManager.activateUndoEntities();
    entityManager.disposeRedoEntities();
    expect(entityManager.getEntity(1)).toBe(body);
    expect(entityManager.entityInfoList.map(({ id }) => id)).toEqual([1, 2]);
    expect([body.active, face.active, hidden.active]).toEqual([true, true, false]);
    expect(result.disposed).toBe(1);
  });

  it('keeps what a confirmed feature edit has made of the bodies', () => {
    const [unchangedFace, replaced] = [new TestElement(11), new TestEntity(1)];
    elementManager.addElement(unchangedFace);
    unchangedFace.entityId = 1;
    for (const id of [1, 2]) entityManager.addEntity(new TestEntity(id));
    for (const id of [1, 2]) entityManager.addUndoEntity(id);
    replaced.name = 'replaced';
    entityManager.addEntity(replaced);
    entityManager.removeEntity(2);

    entityManager.updateEntityInfoListForExit();
    entityManager.activateUndoEntities();
    expect(entityManager.entityInfoList.map(({ name }) => name)).toEqual(['replaced']);
    expect(unchangedFace.active).toBe(true);
  });

  it('gives new bodies the render mode once for a whole message', () => {
    const applyRenderMode = vi.spyOn(sceneEffects, 'applyRenderMode');
    scene.setRenderMode(RenderMode.Translucent);
    inOneStep(() => {
      for (const id of [1, 2, 3]) entityManager.addEntity(new TestEntity(id));
    });
    expect(applyRenderMode).toHaveBeenCalledExactlyOnceWith(
      RenderMode.Translucent,
      scene.entityGroup.children,
    );
  });
});

describe('the scene box', () => {
  it('holds turned instances of every part of a unit, and falls back to its default', () => {
    const turned = new Matrix4().makeRotationZ(Math.PI / 2).setPosition(100, 0, 0);
    const geometry = new BoxGeometry(40, 2, 2);
    const unit = new Group();
    for (const height of [0, 50]) {
      const part = new InstancedMesh(geometry, undefined, 1);
      part.setMatrixAt(0, turned);
      part.position.z = height;
      unit.add(part);
    }
    scene.entityGroup.add(unit);
    const box = SceneBoundingBox.calcSceneBoundingBox();
    const rounded = [...box.min.toArray(), ...box.max.toArray()].map(Math.round);
    expect(rounded).toEqual([99, -20, -1, 101, 20, 51]);

    unit.removeFromParent();
    SceneBoundingBox.calcSceneBoundingBox();
    expect(SceneBoundingBox.getBoundBoxSize()).toBeCloseTo(200 * Math.sqrt(3));
    scene.entityGroup.add(new Points(new BufferGeometry().setFromPoints([new Vector3()])));
    SceneBoundingBox.calcSceneBoundingBox();
    expect(SceneBoundingBox.getBoundBoxSize()).toBeCloseTo(200 * Math.sqrt(3));
  });

  it('leaves out the icons of constraints, which stand far outside of what is seen from afar', () => {
    const icon = new Points(new BufferGeometry().setFromPoints([new Vector3(9000, 0, 0)]));
    scene.entityGroup.add(new Mesh(new BoxGeometry(2, 2, 2)), icon);
    expect(SceneBoundingBox.calcSceneBoundingBox().max.x).toBe(9000);
    new TestElement(1, ElementType.CONSTRAINT, icon);
    expect(SceneBoundingBox.calcSceneBoundingBox().max.x).toBe(1);
  });

  it('leaves hidden bodies out unless asked', () => {
    const cube = new Mesh(new BoxGeometry(2, 2, 2));
    cube.position.x = 50;
    const hidden = cube.clone();
    hidden.position.x = 90;
    hidden.visible = false;
    scene.entityGroup.add(cube, hidden);

    expect(SceneBoundingBox.calcSceneBoundingBox(true).max.x).toBe(91);
    const box = SceneBoundingBox.calcSceneBoundingBox();
    expect(box.max.x).toBe(51);
    expect(SceneBoundingBox.getBoundBoxSize()).toBeCloseTo(2 * Math.sqrt(3));
  });
});
