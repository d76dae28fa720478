import type { ReactElement } from 'react';
import type { ToolName } from '../commands/toolTable.ts';
import { sketchPanels } from '../sketch/sketchPanels.tsx';
import { MassPanel } from '../tools/mass/MassPanel.tsx';
import { MassProperties } from '../tools/mass/MassProperties.ts';
import { MeasurePanel } from '../tools/measure/MeasurePanel.tsx';
import { Measuring } from '../tools/measure/Measuring.ts';
import { MoveFace } from '../tools/moveFace/MoveFace.ts';
import { MoveFacePanel } from '../tools/moveFace/MoveFacePanel.tsx';
import { SectionPanel } from '../tools/section/SectionPanel.tsx';
import { SectionView } from '../tools/section/SectionView.ts';

/** What begins a tool's command and gives its panel. */
export const panels: Partial<Record<ToolName | 'Measure', () => ReactElement>> = {
  ...sketchPanels,
  SectionalView: () => <SectionPanel command={new SectionView()} />,
  QualityAttributy: () => <MassPanel command={new MassProperties()} />,
  Measure: () => <MeasurePanel command={new Measuring()} />,
  MoveFace: () => <MoveFacePanel command={new MoveFace()} />,
};
