import { expect, onTestFinished, test, vi } from 'vitest';
import { eventBus } from '../../common/eventBus.ts';
import { ProjectRecord } from './ProjectRecord.ts';
import { type Level, ProjectManager } from './projectManager.ts';

const project = (id: string, folderCode: string | number = '0') =>
  ProjectRecord.parseProject({ id, projectName: id, folderCode });

test('an imported project appears only in the folder that is open, once', () => {
  const told = vi.fn();
  onTestFinished(eventBus.on('updateList', told));
  const manager = new ProjectManager();
  const top: Level = { folderCode: '0', projectList: [project('old')] };
  manager.openLevel(top);
  manager.addProject(project('new', 0));
  manager.addProject(project('new', 0));
  expect(manager.projectList.map(({ id }) => id)).toEqual(['new', 'old']);

  const closeFolder = manager.openLevel({ folderCode: '17', projectList: [] });
  manager.addProject(project('elsewhere', 0));
  manager.addProject(project('inside', 17));
  expect(manager.projectList.map(({ id }) => id)).toEqual(['inside']);
  closeFolder();
  expect(manager.projectList).toBe(top.projectList);
  expect(told).toHaveBeenCalledTimes(2);
});

test('removing what is not listed changes nothing; a new name is in a new record', () => {
  const manager = new ProjectManager();
  manager.projectList = [project('a'), project('b')];
  const [a, b] = manager.projectList;
  manager.removeProject({ id: 'c' });
  manager.renameProject('a', '新名称');
  expect(manager.getProjectById('a')).toMatchObject({ id: 'a', projectName: '新名称' });
  expect(manager.getProjectById('a')).not.toBe(a);
  expect(manager.getProjectById('b')).toBe(b);
});
