// The app with one more tool. Tests reach it as `tools`.
import { eventBus } from '../../src/common/eventBus.ts';
import { toolbarController } from '../../src/workspace/commands/toolbarController.ts';
import { featureManager } from '../../src/workspace/model/features/featureManager.ts';
import { scene } from '../../src/workspace/scene/currentScene.ts';
import { panels } from '../../src/workspace/screen/panels.tsx';
import { DatumPlane, DatumPlanePanel } from './DatumPlane.tsx';
import '../../src/main.tsx';

panels.DatumPlane = () => <DatumPlanePanel command={new DatumPlane()} />;

const tools = {
  start: () => toolbarController.handleClick(toolbarController.getTool('DatumPlane')),
  features: () => featureManager.featureList.map(({ name }) => name),
  /** What a tool that has ended may not raise. */
  counts: () => ({ ...scene?.renderer?.info.memory, handlers: eventBus.size }),
};
export type Tools = typeof tools;
Object.assign(window, { tools });
