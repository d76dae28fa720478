import type { Vector3 } from 'three';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { roundThrough } from '../../scene/sketchPlane/rounds.ts';
import { turnThrough } from '../inference/turns.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { radiusOf } from '../labels/Measure.ts';
import { arcThrough, quarterArc, turnLines } from '../preview/shapes.ts';
import { DrawingTool } from './DrawingTool.ts';

const { Start, End, OnCurve } = PointOnCurveType;

export class ThreePntArc extends DrawingTool {
  protected readonly steps = ['指定圆弧起点', '指定圆弧终点', '指定圆弧上一点'];
  protected override readonly drawn = 'arc';

  protected override preview(start: Vector3, end: Vector3, via?: Vector3) {
    return [via ? arcThrough(start, end, via) : quarterArc(start, end)];
  }

  protected override aids(start: Vector3, end: Vector3, via?: Vector3) {
    const round = via && roundThrough(start, end, via);
    return round ? [turnLines(round.center, start, end)] : [];
  }

  protected override measures(start: Vector3, end: Vector3, via?: Vector3) {
    const round = via && roundThrough(start, end, via);
    return round ? [radiusOf(round.center, via)] : [];
  }

  protected override purpose(start?: Vector3, end?: Vector3) {
    return start && end
      ? {
          isArc: true,
          through: (via: Vector3) => roundThrough(start, end, via),
          turn: (via: Vector3) => turnThrough(start, end, via),
        }
      : {};
  }

  protected commands(start: Vector3, end: Vector3, via: Vector3) {
    return roundThrough(start, end, via)
      ? [
          SketchCommands.createArcForThreePnts(
            fromXoy(start),
            fromXoy(end),
            fromXoy(via),
            this.constraints(Start, End, OnCurve),
          ),
        ]
      : [];
  }
}
