// The tools of the sketch, as its bar offers them.
import type { ToolName } from '../../commands/toolTable.ts';
import { CenterArcSlot, ThreeArcSlot } from './bentSlots.ts';
import { CenterArc } from './CenterArc.ts';
import { CenterCircle } from './CenterCircle.ts';
import { CenterRect } from './CenterRect.ts';
import { Copy2d } from './Copy2d.ts';
import { CornerRect } from './CornerRect.ts';
import { chamferTools } from './chamfers.ts';
import { constraintTools } from './constraints.ts';
import { DimConstraint } from './DimConstraint.ts';
import { Ellipse } from './Ellipse.ts';
import { editingTools } from './editing.ts';
import { Line } from './Line.ts';
import { Point } from './Point.ts';
import { CircumscribedPolygon, InscribedPolygon } from './polygons.ts';
import { proposalTools } from './proposals.ts';
import type { SketchTool } from './SketchTool.ts';
import { ControlSpline, InterpolationSpline } from './splines.ts';
import { CenterStraightSlot, StraightSlot } from './straightSlots.ts';
import { TangentArc } from './TangentArc.ts';
import { ThreePntArc } from './ThreePntArc.ts';
import { ThreePntCircle } from './ThreePntCircle.ts';

type Tools = Partial<Record<ToolName, new () => SketchTool>>;

const { DelElement, Trim2d, Extend2d, ...otherEdits } = editingTools;

export const toolGroups: Readonly<Record<string, Tools>> = {
  绘制: {
    Line,
    CornerRect,
    CenterRect,
    CenterCircle,
    ThreePntCircle,
    CenterArc,
    ThreePntArc,
    TangentArc,
    InterpolationSpline,
    ControlSpline,
    Point,
    InscribedPolygon,
    CircumscribedPolygon,
    StraightSlot,
    CenterStraightSlot,
    CenterArcSlot,
    ThreeArcSlot,
    Ellipse,
  },
  编辑: { DelElement, Trim2d, ...proposalTools, Extend2d, Copy2d, ...chamferTools, ...otherEdits },
  约束: { DimConstraint, ...constraintTools },
};
