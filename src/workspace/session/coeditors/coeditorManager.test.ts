import { expect, it, onTestFinished } from 'vitest';
import { eventBus } from '../../../common/eventBus.ts';
import { CoeditorManager } from './coeditorManager.ts';

it('is followed until its last follower has stopped or left, however often they asked', () => {
  const manager = new CoeditorManager();
  const heard: string[] = [];
  for (const name of ['startFollowing', 'stopFollowing'] as const)
    onTestFinished(eventBus.on(name, ({ userName }) => heard.push(`${name} ${userName}`)));
  const people = ['own', 'wang', 'chen'].map(name => ({ connectionId: name, name, documentId: 'd' }));
  manager.connectionId = 'own';
  manager.initCoeditors(people, 'own');
  for (const id of ['wang', 'wang', 'chen', 'stranger']) manager.addFollower(id);
  manager.removeFollower('wang');
  expect(manager.isFollowee()).toBe(true);
  manager.removeCoeditor('chen');
  expect(manager.isFollowee()).toBe(false);
  expect(heard).toEqual([
    'startFollowing wang',
    'startFollowing chen',
    'stopFollowing wang',
    'stopFollowing chen',
  ]);
});
