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

it('lists everybody once and nobody who has left, in whatever order the news come', () => {
  const record = (name: string) => ({ connectionId: name, name, documentId: 'd' });
  const news: ((manager: CoeditorManager) => void)[] = [
    manager => manager.initCoeditors(['own', 'wang', 'chen'].map(record), 'own'),
    manager => manager.addCoeditor(record('wang')),
    manager => manager.addCoeditor(record('own')),
    manager => manager.removeCoeditor('chen'),
  ];
  for (const [place] of news.entries()) {
    const manager = new CoeditorManager();
    for (const tell of [...news.slice(place), ...news.slice(0, place)]) tell(manager);
    expect(manager.coeditorList.map(({ userName }) => userName).sort()).toEqual(['own', 'wang']);
  }
});
