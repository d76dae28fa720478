import { type Group, Matrix4 } from 'three';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { eventBus } from '../../../common/eventBus.ts';
import '../../screen/joinRooms.ts';
import { setScene } from '../currentScene.ts';
import { ElementType, ViewState } from '../enums.ts';
import type { Instance } from '../types.ts';
import { WorkspaceScene } from '../WorkspaceScene.ts';
import { disposeWorkspace } from '../workspaceLife.ts';
import { elementManager } from './elementManager.ts';
import { inOneStep } from './oneStep.ts';
import { selectionManager } from './selectionManager.ts';
import { TestElement } from './testModel.ts';
import { viewEffectManager } from './viewEffectManager.ts';

const changed = vi.fn();
eventBus.on('selectElementsChanged', () => changed(selectionManager.selectedElements.length));

let selectGroup: Group;
let scene: WorkspaceScene;

beforeEach(() => {
  scene = new WorkspaceScene();
  setScene(scene);
  selectGroup = scene.scene.getObjectByName('selectGroup') as Group;
  changed.mockClear();
});
afterEach(disposeWorkspace);

const faces = (count: number) => Array.from({ length: count }, (_, i) => new TestElement(i + 1));

it('replaces the selection unless told to keep it, and leaves a selected element alone', () => {
  const [a, b, c] = faces(3);
  selectionManager.addSelectElement(a);
  selectionManager.addSelectElement(b);
  expect(selectionManager.selectedElements).toEqual([b]);
  selectionManager.addSelectElement(c, true);
  selectionManager.addSelectElement(b);
  selectionManager.addSelectElement({ id: 9 });
  expect(selectionManager.selectedElements).toEqual([b, c]);
  expect(selectGroup.children).toEqual([b?.viewObj, c?.viewObj]);
  expect(changed).toHaveBeenCalledTimes(3);
});

it('tells of each element by itself, and of a whole body once', () => {
  selectionManager.addMultipleSelectElements(faces(3));
  expect(changed.mock.calls).toEqual([[1], [2], [3]]);
  changed.mockClear();
  inOneStep(() => selectionManager.addMultipleSelectElements(faces(5000)));
  expect(changed.mock.calls).toEqual([[5000]]);
});

it('shows a highlight over the selection and the selection again after it', () => {
  const [element] = faces(1);
  selectionManager.addSelectElement(element);
  viewEffectManager.addHighlightElement(element);
  expect(element?.viewState).toBe(ViewState.Highlight);
  expect(scene.highlightGroup.children).toEqual([element?.viewObj]);

  expect(viewEffectManager.clearHighlights()).toBe(true);
  expect(element?.viewState).toBe(ViewState.Selected);
  expect(selectGroup.children).toEqual([element?.viewObj]);
  expect(element?.shown).toEqual([ViewState.Selected, ViewState.Highlight, ViewState.Selected]);
  expect(viewEffectManager.clearHighlights()).toBe(false);
});

it('follows the model: what is rebuilt stays selected, what is deleted or hidden leaves', () => {
  const [rebuilt, deleted, hidden] = faces(3);
  for (const element of [rebuilt, deleted, hidden]) if (element) elementManager.addElement(element);
  selectionManager.addMultipleSelectElements([rebuilt, deleted, hidden]);
  changed.mockClear();

  const successor = new TestElement(1);
  inOneStep(() => {
    elementManager.removeElement(1);
    elementManager.removeElement(2);
    elementManager.addElement(successor);
    hidden?.deactivate();
  });
  expect(selectionManager.selectedElements).toEqual([successor]);
  expect(selectGroup.children).toEqual([successor.viewObj]);
  expect(changed.mock.calls).toEqual([[1]]);
});

it('leaves nothing selected or highlighted to the next document', () => {
  const [first, second] = faces(2);
  selectionManager.addSelectElement(first);
  viewEffectManager.addHighlightElement(second);
  disposeWorkspace();
  expect([selectionManager.selectedElements, viewEffectManager.highlightElements]).toEqual([[], []]);

  const next = new TestElement(1);
  selectionManager.addSelectElement(next);
  expect(selectionManager.selectedElements).toEqual([next]);
});

it('selects one element at several instances and takes each back by itself', () => {
  const element = new TestElement(1);
  const instance = (id: string, x: number) =>
    ({
      id,
      applyTransform: (object: Group) => object.applyMatrix4(new Matrix4().setPosition(x, 0, 0)),
    }) as unknown as Instance;
  const [left, right] = [instance('left', -5), instance('right', 5)];
  for (const at of [left, right, left]) selectionManager.addSelectInstanceElement(element, at, null);
  expect(selectGroup.children.map(({ position }) => position.x)).toEqual([-5, 5]);

  selectionManager.addSelectInstanceElement(element, left, null, true);
  expect(selectionManager.selectedInstanceElements.map(({ instance: { id } }) => id)).toEqual(['right']);
  expect(changed).toHaveBeenCalledTimes(3);
});

it('takes the emphasis of the geometry away with a constraint', () => {
  const [curve] = faces(1);
  const constraint = new TestElement(2, ElementType.CONSTRAINT);
  constraint.getRefElements = () => (curve ? [curve] : []);
  selectionManager.addSelectElement(constraint);
  curve?.setViewState(ViewState.RefSelected);
  selectionManager.removeSelectElement(constraint);
  expect(curve?.viewState).toBe(ViewState.Normal);
});
