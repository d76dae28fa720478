import type { Feature } from '../model/features/Feature.ts';
import { featureManager } from '../model/features/featureManager.ts';
import { runningCommand } from './runningCommand.ts';
import { toolbarController } from './toolbarController.ts';
import type { ToolName } from './toolTable.ts';

/** Opens a feature again with the tool that makes its kind. The tool asks the kernel what the feature was made of. */
export function editFeature(feature: Feature, tool: ToolName): void {
  runningCommand.end();
  featureManager.featureInEdit = feature;
  toolbarController.handleClick(toolbarController.getTool(tool));
}
