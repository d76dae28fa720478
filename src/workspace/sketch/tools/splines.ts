import type { Vector3 } from 'three';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { leastLength } from '../../scene/sketchPlane/tolerances.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { bindPoint } from '../inference/Inferred.ts';
import type { Sequel } from '../kernel/Change.ts';
import { KernelPreview } from '../kernel/KernelPreview.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { named } from '../kernel/splines.ts';
import type { Spot } from '../pointer/Spot.ts';
import type { Shape } from '../preview/shapes.ts';
import { DrawingTool } from './DrawingTool.ts';

const { Start, End } = PointOnCurveType;

type Points = readonly Vector3[];

/** Whether the user has come back to the first point: see `ownPoint`. */
const isClosed = ([first, ...others]: Points) => first !== undefined && others.at(-1)?.equals(first) === true;

/** Takes points until the user ends it, or comes back to the first one. */
abstract class SplineTool extends DrawingTool {
  private readonly kernelPreview = new KernelPreview();

  /** Always one more than there are points. */
  protected get steps(): readonly string[] {
    return ['指定样条曲线起点', ...this.state.picks.map(() => '指定下一点')];
  }

  override get canFinish(): boolean {
    return this.state.picks.length > 1;
  }

  /** Asks the kernel for the curve: only the kernel knows how it runs. */
  protected abstract ask(points: Points): readonly KernelCommand[];

  /** A finger that comes back to the first point sets the next one exactly there, and so ends the curve. */
  protected override ownPoint({ at }: Spot): Vector3 | undefined {
    const [first] = this.points;
    return first && first.distanceTo(at) < leastLength() ? first : undefined;
  }

  protected override pick(spot: Spot): void {
    const isBack = this.ownPoint(spot) !== undefined;
    super.pick(spot);
    if (!isBack) this.showCurve();
    else if (this.points.length > 2) this.finish();
    else this.reset();
  }

  protected override takeBack(): boolean {
    const isTaken = super.takeBack();
    this.showCurve();
    return isTaken;
  }

  protected override restore(state: this['state']): void {
    super.restore(state);
    this.showCurve();
  }

  protected override preview(...points: Points): Shape[] {
    return [{ points, dashes: [points.slice(-2)] }];
  }

  private showCurve(): void {
    if (this.points.length > 1) this.kernelPreview.ask(() => this.ask(this.points));
    else this.kernelPreview.drop();
  }

  override finish(): void {
    this.kernelPreview.drop();
    super.finish();
  }
}

export class InterpolationSpline extends SplineTool {
  /** From three points on the curve can be closed, and a finger needn't be so exact. */
  protected override ownPoint(spot: Spot): Vector3 | undefined {
    const [first, , third] = this.points;
    const { at, reach = 0 } = spot;
    return first && third && first.distanceTo(at) <= reach ? first : super.ownPoint(spot);
  }

  protected ask(points: Points) {
    const { names, commands } = named(points.map(fromXoy));
    return [...commands, SketchCommands.previewIntpCurve({ points: names, closed: false })];
  }

  protected commands(...picked: Points) {
    const isLoop = isClosed(picked);
    const points = isLoop ? picked.slice(0, -1) : picked;
    if (points.length < 2) return [];
    const { names, commands } = named(points.map(fromXoy));
    const shape = { points: names, closed: isLoop && points.length > 2 };
    return [...commands, SketchCommands.createIntpCurve(shape, isLoop ? undefined : this.endConstraints())];
  }

  /** Only the ends are bound to what they were set on. */
  private endConstraints() {
    const between = this.state.picks.slice(1, -1).map(() => undefined);
    const { CONSTRAINT_LOGICAL_COINCIDENCE, CONSTRAINT_LOGICAL_POINT_ON_CURVE } = ConstraintType;
    const fitting: readonly number[] = [CONSTRAINT_LOGICAL_COINCIDENCE, CONSTRAINT_LOGICAL_POINT_ON_CURVE];
    return this.constraints(Start, ...between, End).filter(({ niType }) => fitting.includes(niType));
  }
}

export class ControlSpline extends SplineTool {
  protected override preview(...points: Points): Shape[] {
    return [{ points, dashes: [points] }];
  }

  protected ask(points: Points) {
    const { names, commands } = named(points.map(fromXoy));
    return [...commands, SketchCommands.ctrlCurve('preview', names)];
  }

  protected commands(...picked: Points) {
    const points = isClosed(picked) ? picked.slice(0, -1) : picked;
    if (points.length < 2) return [];
    const { names, commands } = named(points.map(fromXoy));
    return [...commands, SketchCommands.ctrlCurve('create', names)];
  }

  /** The command itself takes no constraints. */
  protected override bonds(): Sequel {
    const { picks } = this.state;
    // The tap on the first point has only ended the curve.
    const last = picks.at(isClosed(this.points) ? -2 : -1);
    const ends = [[Start, picks[0]] as const, [End, last] as const];
    return ([id]) => ends.flatMap(([snap, pick]) => (pick ? bindPoint({ id: Number(id), snap }, pick) : []));
  }
}
