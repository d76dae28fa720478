// The tools of the sketch, as its bar offers them.
import type { ToolName } from '../../commands/toolTable.ts';
import { CenterCircle } from './CenterCircle.ts';
import { constraintTools } from './constraints.ts';
import { editingTools } from './editing.ts';
import type { SketchTool } from './SketchTool.ts';
import { ThreePntCircle } from './ThreePntCircle.ts';

type Tools = Partial<Record<ToolName, new () => SketchTool>>;

export const toolGroups: Readonly<Record<string, Tools>> = {
  绘制: { CenterCircle, ThreePntCircle },
  编辑: { ...editingTools },
  约束: constraintTools,
};
