import { expect, test, vi } from 'vitest';
import '../screen/joinRooms.ts';
import { setScene } from './currentScene.ts';
import { elementManager } from './registry/elementManager.ts';
import { TestElement } from './registry/testModel.ts';
import { viewEffectManager } from './registry/viewEffectManager.ts';
import { WorkspaceScene } from './WorkspaceScene.ts';
import { disposeWorkspace, whileOpen } from './workspaceLife.ts';

const fail = () => {
  throw new Error('broken');
};

test('what was begun for a document ends once, the latest first, though one end fails', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const ended: string[] = [];
  whileOpen(() => ended.push('listener'));
  whileOpen(fail);
  const endTimer = whileOpen(() => ended.push('timer'));
  whileOpen(() => ended.push('preview'));
  endTimer();
  disposeWorkspace();
  disposeWorkspace();
  expect(ended).toEqual(['timer', 'preview', 'listener']);
});

test('a manager that fails to clear itself keeps no other from it', () => {
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(viewEffectManager, 'dispose').mockImplementationOnce(fail);
  const scene = new WorkspaceScene();
  setScene(scene);
  elementManager.addElement(new TestElement(1));
  disposeWorkspace();
  expect([elementManager.elementList, scene.disposed, scene.scene.children]).toEqual([[], true, []]);
});
