// One drag of something drawn. The kernel moves it, with all that hangs on it.
import type { Vector3 } from 'three';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { constraint } from '../../scene/sketchPlane/constraintRecord.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { isEqual } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementView } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import type { Inferred } from '../inference/Inferred.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { changeSketch, newestNext } from '../kernel/sketchSteps.ts';
import { isSpline, pointsOf, reshape, tipsOf } from '../kernel/splines.ts';

const { SplineStartDir, SplineEndDir } = PointOnCurveType;

interface Move {
  to: Vector3;
  /** The finger has lifted: what the point has snapped to holds from now on. */
  last?: { inferred?: Inferred };
}

export class SketchDrag {
  private readonly id: number;
  private readonly snap: PointOnCurveType | 0;
  /** The place among the points of a spline, -1 for none. */
  private readonly index: number;
  /** In the model's coordinates, as all points here. */
  private from: Vector3;

  constructor(element: ElementView, snap: PointOnCurveType | 0, at: Vector3) {
    this.id = Number(element.id);
    this.snap = snap;
    this.from = fromXoy(at);
    this.index = isSpline(element) ? element.getPickPointIndex(this.from) : -1;
  }

  /** Keeps up with the finger: one step is on its way, and the newest one follows. */
  readonly move = newestNext(async ({ to, last }: Move) => {
    const commands = [...this.step(to), ...(last ? this.end(to, last.inferred) : [])];
    if (commands.length > 0 && (await changeSketch(commands))) this.from = to;
  });

  private step(to: Vector3): readonly KernelCommand[] {
    const element = sketchManager.getElementById(this.id);
    if (!element || isEqual(this.from, to)) return [];
    if (!isSpline(element)) return [SketchCommands.dragCurve(this.id, this.snap, this.from, to)];
    const [points, tips] = [pointsOf(element), tipsOf(element)];
    // A tangent without a length has no direction.
    if ([points[0], points.at(-1)].some(end => end && isEqual(end, to)) && this.index < 0) return [];
    if (this.snap === SplineStartDir) return reshape(element, points, { ...tips, start: to });
    if (this.snap === SplineEndDir) return reshape(element, points, { ...tips, end: to });
    return this.index < 0 ? [] : reshape(element, points.with(this.index, to));
  }

  private end(at: Vector3, inferred?: Inferred): readonly KernelCommand[] {
    const { id: own, snap } = this;
    const { dragCurveEnd, addConstraints } = SketchCommands;
    const ended = snap < SplineStartDir ? [dragCurveEnd()] : [];
    if (!inferred) return ended;
    const { type, id } = inferred;
    const dragged = { id: own, snap };
    const held =
      type === ConstraintType.CONSTRAINT_LOGICAL_COINCIDENCE
        ? constraint(type, { id, snap: inferred.snap }, dragged)
        : constraint(type, dragged, { id, at });
    return [...ended, addConstraints([held])];
  }
}
