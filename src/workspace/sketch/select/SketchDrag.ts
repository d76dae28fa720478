// One drag of something drawn. The kernel moves it, with all that hangs on it.
import type { Vector3 } from 'three';
import { ConstraintElement } from '../../model/elements/ConstraintElement.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { isEqual } from '../../scene/sketchPlane/lines.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementId, ElementView } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { bindPoint, type PickedPoint } from '../inference/Inferred.ts';
import { Deed, type Sequel } from '../kernel/Change.ts';
import { isDraft } from '../kernel/drafts.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { changeSketch } from '../kernel/sketchQueue.ts';
import { isSpline, pointsOf, reshape, tipsOf } from '../kernel/splines.ts';

const { SplineStartDir, SplineEndDir } = PointOnCurveType;

/** Takes back what a dragged point can't be bound to, because its sizes hold it elsewhere. */
const withoutUnmet: Sequel = created =>
  created.flatMap(id => {
    const one = sketchManager.getElementById(id);
    return one instanceof ConstraintElement && one.isUnmet ? SketchCommands.delElements([id]) : [];
  });

export class SketchDrag {
  private readonly id: number;
  private readonly snap: PointOnCurveType | 0;
  /** The place among the points of a spline, -1 for none. It holds while the spline has as many points as `count`. */
  private index = -1;
  private count = 0;
  /** Where the kernel brings it. In the model's coordinates, as all points here. */
  private from: Vector3;
  /** Where the finger is. */
  private to: Vector3;
  private isWaiting = false;
  private readonly deed = new Deed();
  /** What the kernel had made when the drag's turn came. */
  private before: ReadonlySet<ElementView> | undefined;

  constructor(element: ElementView, snap: PointOnCurveType | 0, at: Vector3) {
    this.id = Number(element.id);
    this.snap = snap;
    this.from = fromXoy(at);
    this.to = this.from;
    this.findPoint(element);
  }

  /** What moves along, because the kernel has made it anew since, and what was drawn after the drag. */
  get others(): readonly ElementId[] {
    const { before } = this;
    return before ? sketchManager.elementList.filter(one => !before.has(one)).map(({ id }) => id) : [];
  }

  /** Keeps up with the finger: one step waits in the queue, and goes to where the finger is when its turn comes. */
  move(to: Vector3): void {
    this.to = to;
    if (this.isWaiting) return;
    this.isWaiting = true;
    this.change(() => {
      this.isWaiting = false;
      return this.step();
    });
  }

  /** The finger has lifted. What the point snaps to by then holds from now on, if it can. */
  end(placeNow: () => PickedPoint): void {
    this.change(() => {
      const { id, snap } = this;
      const { at, inferred } = placeNow();
      this.to = fromXoy(at);
      const ended = snap < SplineStartDir ? [SketchCommands.dragCurveEnd()] : [];
      const bound = bindPoint({ id, snap }, { at, inferred: inferred.slice(0, 1) });
      return [...this.step(), ...ended, ...bound];
    });
  }

  private async change(commands: () => readonly KernelCommand[]): Promise<void> {
    let before = this.from;
    const wanted = () => {
      this.before ??= new Set(sketchManager.elementList.filter(one => !isDraft(one)));
      const asked = commands();
      before = this.from;
      // When the document closes, the next step is worked out before this one has its answer.
      this.from = this.to;
      return asked;
    };
    if (!(await changeSketch(wanted, { deed: this.deed, sequel: withoutUnmet }))) this.from = before;
  }

  /** Points may have come or gone before the drag's turn comes. */
  private findPoint(element: ElementView): void {
    if (!isSpline(element)) return;
    const { length } = pointsOf(element);
    if (length !== this.count) this.index = element.getPickPointIndex(this.from);
    this.count = length;
  }

  private step(): readonly KernelCommand[] {
    const { from, to } = this;
    const element = sketchManager.getElementById(this.id);
    if (!element || isEqual(from, to)) return [];
    this.findPoint(element);
    if (!isSpline(element)) return [SketchCommands.dragCurve(element.id, this.snap, from, to)];
    const [points, tips] = [pointsOf(element), tipsOf(element)];
    // A tangent without a length has no direction.
    if ([points[0], points.at(-1)].some(end => end && isEqual(end, to)) && this.index < 0) return [];
    if (this.snap === SplineStartDir) return reshape(element, points, { ...tips, start: to });
    if (this.snap === SplineEndDir) return reshape(element, points, { ...tips, end: to });
    return this.index < 0 ? [] : reshape(element, points.with(this.index, to));
  }
}
