// What begins when a tool of the sketch is clicked.
import type { ReactElement } from 'react';
import type { ToolName } from '../commands/toolTable.ts';
import { ToolPrompt } from './bar/ToolPrompt.tsx';
import { StartSketch, StartSketchPanel } from './session/StartSketch.tsx';
import { toolGroups } from './tools/toolset.ts';

const tools = Object.values(toolGroups).flatMap(group => Object.entries(group));

export const sketchPanels: Partial<Record<ToolName, () => ReactElement>> = {
  Sketch: () => <StartSketchPanel command={new StartSketch()} />,
  ...Object.fromEntries(tools.map(([name, Tool]) => [name, () => <ToolPrompt tool={new Tool()} />])),
};
