import { beforeEach, expect, it, onTestFinished } from 'vitest';
import { eventBus } from '../../common/eventBus.ts';
import '../screen/joinRooms.ts';
import { Feature } from '../model/features/Feature.ts';
import { featureManager } from '../model/features/featureManager.ts';
import { sketchManager } from '../scene/registry/sketchManager.ts';
import { sketchMode } from '../scene/sketchMode.ts';
import { disposeWorkspace } from '../scene/workspaceLife.ts';
import { joinCommands } from './commandServices.ts';
import { toolbarController } from './toolbarController.ts';
import type { ToolName } from './toolTable.ts';

let told: string[];

beforeEach(() => {
  told = [];
  joinCommands({
    panels: {},
    sketchService: {
      sketchOK: isSure => isSure?.() !== false && told.push('left'),
      editSketch() {},
      leaveIfLost() {},
      toggleCmd: name => told.push(name),
    },
    sketchQueue: { undo() {}, redo() {} },
    async goStep() {},
  });
  onTestFinished(disposeWorkspace);
});

const click = (name: ToolName) => toolbarController.handleClick(toolbarController.getTool(name));
const running = () => toolbarController.activeTool?.name;

it('begins a drawing tool once there is a sketch, and ends it with a second click', () => {
  click('CenterCircle');
  expect(running()).toBe('Sketch');
  sketchMode.enter();
  toolbarController.sketchOpened();
  expect(running()).toBe('CenterCircle');
  click('ShowConstraint');
  const repair = toolbarController.getTool('RepairSketch');
  click('RepairSketch');
  expect([running(), repair.active]).toEqual(['CenterCircle', true]);
  click('CenterCircle');
  expect(running()).toBeUndefined();
  sketchMode.leave();
  expect(repair.active).toBe(false);
  expect(told).toEqual(['showConstraint']);
});

it('asks before it leaves a sketch with too many constraints', () => {
  const feature = Object.assign(new Feature(), { id: 7, normal: false });
  featureManager.addFeature(feature);
  sketchManager.setCurSketchFeature(feature);
  sketchMode.enter();
  let accept = () => {};
  onTestFinished(
    eventBus.on('confirm', (title, _, action) => {
      told.push(title);
      accept = action;
    }),
  );
  toolbarController.getTool('Sketch').close();
  expect(told).toEqual(['警告']);
  accept();
  expect(told).toEqual(['警告', 'left']);
});
