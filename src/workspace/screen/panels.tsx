import type { ReactElement } from 'react';
import type { ToolName } from '../commands/toolTable.ts';
import { sketchPanels } from '../sketch/sketchPanels.tsx';
import { MoveFace } from '../tools/moveFace/MoveFace.ts';
import { MoveFacePanel } from '../tools/moveFace/MoveFacePanel.tsx';
import { SectionPanel } from '../tools/section/SectionPanel.tsx';
import { SectionView } from '../tools/section/SectionView.ts';

/** What begins a tool's command and gives its panel. */
export const panels: Partial<Record<ToolName, () => ReactElement>> = {
  ...sketchPanels,
  SectionalView: () => <SectionPanel command={new SectionView()} />,
  MoveFace: () => <MoveFacePanel command={new MoveFace()} />,
};
