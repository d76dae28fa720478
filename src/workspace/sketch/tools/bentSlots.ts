import { Vector3 } from 'three';
import { GeomType } from '../../scene/enums.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy, toXoy } from '../../scene/sketchPlane/frame.ts';
import { isEqualPoint } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { isClockwise, roundThrough } from '../../scene/sketchPlane/rounds.ts';
import { PointTol } from '../../scene/sketchPlane/tolerances.ts';
import type { ElementId } from '../../scene/types.ts';
import type { Purpose } from '../inference/infer.ts';
import { turnAbout, turnThrough } from '../inference/turns.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { type Measure, radiusOf } from '../labels/Measure.ts';
import { Sweep } from '../preview/Sweep.ts';
import { arc, circle, dashed, quarterArc, type Shape, turnLines } from '../preview/shapes.ts';
import { type Bow, bentRadius } from '../preview/slots.ts';
import { DrawingTool } from './DrawingTool.ts';

const { Center, Start, End, OnCurve } = PointOnCurveType;

/**
 * Finds the centre line among the created arcs. The sides of the slot have the same centre, so only the radius tells
 * them apart.
 */
const centerLine = (center: Vector3, start: Vector3) => (created: readonly ElementId[]) => {
  const off = (id: ElementId) => {
    const { type, centerPoint, radius = 0 } = sketchManager.getElementById(id)?.params ?? {};
    const isAbout = centerPoint && toXoy(new Vector3(...centerPoint)).distanceTo(center) < radius / 100;
    return type === GeomType.ARC && isAbout ? Math.abs(radius - center.distanceTo(start)) : Infinity;
  };
  return created.toSorted((a, b) => off(a) - off(b))[0];
};

/** Three points give the centre line, the fourth the width. */
abstract class BentSlot extends DrawingTool {
  protected abstract bow(...points: readonly Vector3[]): Bow | undefined;
  /**
   * Dashed radii show that the centre line makes exactly a quarter or a half turn. False shows only the one to its
   * start.
   */
  protected readonly showsBoth: boolean = true;
  /** What shows until the centre line is known. */
  protected abstract begun(a: Vector3, b: Vector3): Shape;

  protected override preview(a: Vector3, b: Vector3, c?: Vector3, width?: Vector3): readonly Shape[] {
    if (c && width) return super.preview(a, b, c, width);
    if (!c) return [dashed(this.begun(a, b)), { points: [a, b] }];
    const bow = this.bow(a, b, c);
    if (!bow) return [{ points: [a, b, c] }];
    const line = arc(bow.center, bow.start, bow.end, bow.clockwise);
    return [dashed(line), { points: line.points }];
  }

  protected override aids(a: Vector3, b: Vector3, c?: Vector3, width?: Vector3): Shape[] {
    const bow = c && !width && this.bow(a, b, c);
    return bow ? [turnLines(bow.center, bow.start, bow.end, this.showsBoth)] : [];
  }

  protected override measures(a: Vector3, b: Vector3, c?: Vector3, width?: Vector3): Measure[] {
    const bow = c && this.bow(a, b, c);
    if (!bow) return [];
    const { center, start, end, clockwise } = bow;
    const radius = (rim: Vector3) => radiusOf(center, rim, { which: centerLine(center, start) });
    if (!width) return [radius(end)];
    // The kernel makes the round end at the start of its arcs first. They run counter-clockwise, so a clockwise line
    // starts for it where the user ended.
    const tip = clockwise ? end : start;
    const { x, y } = tip.clone().sub(center).setLength(bentRadius(bow, width));
    const beyond = new Vector3(y, -x);
    return [radius(start), radiusOf(tip, beyond.add(tip), { which: created => created[3] })];
  }
}

export class CenterArcSlot extends BentSlot {
  protected readonly steps = ['指定圆心', '指定中心线起点', '指定中心线终点', '指定槽宽'];
  protected override readonly showsBoth = false;
  private readonly sweep = new Sweep();

  protected begun(center: Vector3, start: Vector3): Shape {
    return circle(center, start);
  }

  protected bow(center: Vector3, start: Vector3, finger: Vector3): Bow {
    const { at, clockwise } = this.sweep.follow(center, start, finger);
    return { center, start, end: at, clockwise };
  }

  protected override purpose(center?: Vector3, start?: Vector3, end?: Vector3): Purpose {
    if (end) return { isFree: true };
    return center && start ? { isFree: true, turn: at => turnAbout(center, start, at) } : { isAround: true };
  }

  protected commands(a: Vector3, b: Vector3, c: Vector3, width: Vector3) {
    const bow = this.bow(a, b, c);
    if (bentRadius(bow, width) < PointTol || isEqualPoint(bow.start, bow.end)) return [];
    const ends = bow.clockwise ? [bow.end, bow.start] : [bow.start, bow.end];
    const points = [bow.center, ...ends, width].map(fromXoy);
    const constraints = this.constraints(Center, ...(bow.clockwise ? [End, Start] : [Start, End]));
    return [SketchCommands.createSlot(3, points, constraints)];
  }
}

export class ThreeArcSlot extends BentSlot {
  protected readonly steps = ['指定中心线起点', '指定中心线终点', '指定中心线上一点', '指定槽宽'];

  protected begun(start: Vector3, end: Vector3): Shape {
    return quarterArc(start, end);
  }

  protected bow(start: Vector3, end: Vector3, via: Vector3): Bow | undefined {
    const center = roundThrough(start, end, via)?.center;
    return center && { center, start, end, clockwise: isClockwise(start, end, via) };
  }

  protected override purpose(start?: Vector3, end?: Vector3, via?: Vector3): Purpose {
    if (via) return { isFree: true };
    return start && end
      ? {
          isArc: true,
          through: at => roundThrough(start, end, at),
          turn: at => turnThrough(start, end, at),
        }
      : {};
  }

  protected commands(...picks: Vector3[]) {
    const [start, end, via, width] = picks as [Vector3, Vector3, Vector3, Vector3];
    const bow = this.bow(start, end, via);
    if (!bow || bentRadius(bow, width) < PointTol) return [];
    const constraints = this.constraints(...(bow.clockwise ? [End, Start] : [Start, End]), OnCurve);
    return [SketchCommands.createSlot(4, picks.map(fromXoy), constraints)];
  }
}
