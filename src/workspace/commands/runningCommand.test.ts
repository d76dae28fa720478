import { createElement } from 'react';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { eventBus } from '../../common/eventBus.ts';
import '../screen/joinRooms.ts';
import { Feature } from '../model/features/Feature.ts';
import { featureManager } from '../model/features/featureManager.ts';
import { disposeWorkspace } from '../scene/workspaceLife.ts';
import { SyncOperationType } from '../session/coeditors/notices.ts';
import { opening } from '../session/opening.ts';
import { listenToCoeditors } from './coeditorNotices.ts';
import { joinCommands } from './commandServices.ts';
import { runningCommand } from './runningCommand.ts';
import { toolbarController } from './toolbarController.ts';

const { STOP } = SyncOperationType;

const ended: string[] = [];

/** Stands for what a tool's command begins. */
function begin(name: string) {
  return () => {
    for (const part of ['listener', 'handle'])
      runningCommand.whileRunning(() => ended.push(`${name} ${part}`));
    return createElement('p', null, name);
  };
}

beforeEach(() => {
  ended.length = 0;
  joinCommands({
    panels: {
      Hole: begin('Hole'),
      Shell: begin('Shell'),
      Draft: () => {
        begin('Draft')();
        throw new Error('broken');
      },
    },
    sketchService: { editSketch() {}, sketchOK() {}, leaveIfLost() {}, toggleCmd() {} },
    sketchQueue: { undo() {}, redo() {} },
    async goStep() {},
  });
  onTestFinished(() => runningCommand.end());
  opening.dispose();
});

const click = (tool: 'Hole' | 'Shell' | 'Draft') =>
  toolbarController.handleClick(toolbarController.getTool(tool));

it.each([
  ['the user', '', () => runningCommand.end()],
  ['another tool', 'CmdExtractShell', () => click('Shell')],
  [
    'a co-editor who has changed the feature that is edited',
    '',
    () => {
      featureManager.featureInEdit = Object.assign(new Feature(), { id: 7 });
      eventBus.emit('coeditorChangedFeature', 7);
    },
  ],
  ['the closing document', '', disposeWorkspace],
  ['a lost connection', '', () => opening.lose()],
])('ends once, with all that it began, by %s', (_, next, end) => {
  onTestFinished(listenToCoeditors());
  click('Hole');
  expect(runningCommand.state.cmdMode).toBe('CmdHole');
  expect(runningCommand.state.panel).not.toBeNull();
  end();
  expect(ended).toEqual(['Hole handle', 'Hole listener']);
  expect(runningCommand.state.cmdMode).toBe(next);
  runningCommand.end();
  expect(ended.filter(what => what.startsWith('Hole'))).toHaveLength(2);
});

it('goes on, with what the user has typed, when a co-editor ends his own commands', () => {
  onTestFinished(listenToCoeditors());
  click('Hole');
  featureManager.featureInEdit = Object.assign(new Feature(), { id: 7 });
  for (const mode of ['CmdHole', 'CmdClippingPlanes', 'CmdSketch'])
    eventBus.emit('coeditorSyncCommand', 'wang', 'w', mode, STOP);
  eventBus.emit('coeditorSyncFeature', 'wang', 'w', 7, STOP);
  expect(ended).toEqual([]);
});

it('takes the steps of the command back one by one and makes them again, before the document follows', () => {
  click('Hole');
  let depth = 3;
  runningCommand.handOver({
    takeBack() {
      if (depth === 0) return false;
      depth -= 1;
      return true;
    },
    moment() {
      const before = depth;
      return {
        marks: [before],
        restore: () => {
          depth = before;
        },
      };
    },
  });
  const step = (way: 'undo' | 'redo') => [runningCommand[way](), depth];
  expect([step('redo'), step('undo'), step('undo')]).toEqual([
    [false, 3],
    [true, 2],
    [true, 1],
  ]);
  expect([step('redo'), step('redo'), step('redo')]).toEqual([
    [true, 2],
    [true, 3],
    [false, 3],
  ]);
  runningCommand.undo();
  depth = 9;
  expect(step('redo')).toEqual([false, 9]);
});

it('leaves nothing of a command that fails to begin', () => {
  const told = vi.spyOn(console, 'error').mockReturnValue();
  click('Draft');
  expect(ended).toEqual(['Draft handle', 'Draft listener']);
  expect(runningCommand.state).toEqual({ tool: '', cmdMode: '', panel: null });
  expect(told).toHaveBeenCalledOnce();
});
