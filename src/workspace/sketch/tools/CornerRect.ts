import { Vector3 } from 'three';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { lengthOf } from '../labels/Measure.ts';
import { isWide } from '../preview/shapes.ts';
import { DrawingTool } from './DrawingTool.ts';

const { Start, End } = PointOnCurveType;

/** The corners beside two opposite ones. */
const others = (a: Vector3, b: Vector3) => [new Vector3(b.x, a.y), new Vector3(a.x, b.y)] as const;

export class CornerRect extends DrawingTool {
  protected readonly steps = ['指定第一角点', '指定对角点'];

  protected override measures(a: Vector3, b: Vector3) {
    const [level, plumb] = others(a, b);
    return [lengthOf(a, level, { inside: b }), lengthOf(a, plumb, { curve: 3, inside: b })];
  }

  protected commands(a: Vector3, b: Vector3) {
    if (!isWide(a, b)) return [];
    const constraints = this.constraints({ id: -1, snap: Start }, { id: -2, snap: End });
    return [SketchCommands.createRectangle(fromXoy(a), fromXoy(b), constraints)];
  }
}
