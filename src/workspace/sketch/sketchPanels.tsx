// What begins when a tool of the sketch is clicked.
import type { ReactElement } from 'react';
import type { ToolName } from '../commands/toolTable.ts';
import { loadBar } from './bar/loadBar.ts';
import { ToolPrompt } from './bar/ToolPrompt.tsx';
import { StartSketch, StartSketchPanel } from './session/StartSketch.tsx';
import type { SketchTool } from './tools/SketchTool.ts';
import { toolGroups } from './tools/toolset.ts';

const tools = Object.values(toolGroups).flatMap(group => Object.entries(group));

function begin(Tool: new () => SketchTool): ReactElement {
  const tool = new Tool();
  tool.begin();
  return <ToolPrompt tool={tool} />;
}

export const sketchPanels: Partial<Record<ToolName, () => ReactElement>> = {
  Sketch: () => {
    loadBar();
    return <StartSketchPanel command={new StartSketch()} />;
  },
  ...Object.fromEntries(tools.map(([name, Tool]) => [name, () => begin(Tool)])),
};
