// What the user has drawn and the kernel has yet to make. It is made piece by piece in that order, whatever the user does
// meanwhile. Until then it shows as he has drawn it, and he can already draw on from it.
import type { Vector3 } from 'three';
import { undoFirst } from '../../commands/changeHistory.ts';
import { ConstraintType } from '../../model/elements/constraintTypes.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import {
  type ConstraintRecord,
  constraint,
  type Side,
  sidesOf,
} from '../../scene/sketchPlane/constraintRecord.ts';
import { fromXoy, toXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementId, ElementView } from '../../scene/types.ts';
import { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { candidateOf } from '../inference/candidates.ts';
import type { Inferred, PickedPoint } from '../inference/Inferred.ts';
import { changeSketch } from '../kernel/sketchSteps.ts';
import { isSpline, pointsOf as splinePoints } from '../kernel/splines.ts';
import { PreviewLayer } from '../preview/PreviewLayer.ts';
import type { Shape } from '../preview/shapes.ts';

const { OnCurve, Interpolation } = PointOnCurveType;

type Created = readonly ElementId[] | undefined;

/** A point of a piece, where it is now. Constraints name it by a number of its own until the kernel has given it an id. */
export class Joint implements PickedPoint {
  /** -1 and -2 stand for what the same command creates. */
  private static last = -100;
  readonly id = Joint.last--;
  readonly piece: Piece;
  private readonly drawnAt: Vector3;
  private found?: { id: ElementId; snap: PointOnCurveType };

  constructor(piece: Piece, drawnAt: Vector3) {
    this.piece = piece;
    this.drawnAt = drawnAt;
  }

  find(created: readonly ElementId[]): void {
    this.found = nearest(created.flatMap(pointsOf), this.drawnAt);
  }

  get at(): Vector3 {
    const { found } = this;
    const points = found ? pointsOf(found.id).filter(({ snap }) => snap === found.snap) : [];
    return nearest(points, this.drawnAt)?.at ?? this.drawnAt;
  }

  get inferred(): readonly Inferred[] {
    const { id, snap } = this.found ?? { id: this.id, snap: PointOnCurveType.Point };
    return this.piece.isLost
      ? []
      : [{ type: ConstraintType.CONSTRAINT_LOGICAL_COINCIDENCE, id: Number(id), snap }];
  }

  /** The element that it belongs to, once the kernel has made it. */
  get element(): ElementView | undefined {
    return (this.found && sketchManager.getElementById(this.found.id)) ?? undefined;
  }

  /** Does the same for a constraint that was written earlier. Gives nothing when the piece was refused. */
  bind(side: Side): Side | undefined {
    const { found } = this;
    const id = Number(found?.id);
    if (!found || side.snap === 0 || side.snap === OnCurve) return found && { ...side, id };
    // All inner points of a spline have one snap type, so only the place tells which of them is meant.
    return { id, snap: found.snap, at: found.snap === Interpolation ? fromXoy(this.at) : side.at };
  }
}

/** Points that are closer than this are one. */
const tolerance = 1e-5;

function nearest<Place extends { at: Vector3 }>(places: readonly Place[], to: Vector3, reach = Infinity) {
  const away = ({ at }: Place) => at.distanceTo(to);
  const [found] = places.toSorted((a, b) => away(a) - away(b));
  return found && away(found) <= reach ? found : undefined;
}

function pointsOf(id: ElementId) {
  const element = sketchManager.getElementById(id);
  if (!element) return [];
  const inner = isSpline(element) ? splinePoints(element).map(at => [Interpolation, toXoy(at)] as const) : [];
  // An end of a spline is the end, not just one of its points.
  return [...candidateOf(element).points, ...inner].map(([snap, at]) => ({ id, snap, at }));
}

export class Piece {
  readonly shapes: readonly Shape[];
  readonly commands: readonly KernelCommand[];
  readonly joints: readonly Joint[];
  /** What the kernel has made of it. Nothing when it has refused, which the user has read, or when he took it back. */
  readonly made: Promise<Created>;
  isLost = false;
  private settle: (created: Created) => void = () => {};

  constructor(shapes: readonly Shape[], commands: readonly KernelCommand[]) {
    this.shapes = shapes;
    this.commands = commands;
    this.joints = shapes.flatMap(({ points = [] }) => points.map(at => new Joint(this, at)));
    this.made = new Promise(resolve => {
      this.settle = resolve;
    });
  }

  jointAt(at: Vector3): Joint | undefined {
    return nearest(this.joints, at, tolerance);
  }

  end(created?: Created): void {
    if (created) for (const joint of this.joints) joint.find(created);
    else this.isLost = true;
    this.settle(created);
  }
}

class Pieces {
  /** The first one is with the kernel. The others can still be taken back. */
  private waiting: Piece[] = [];
  private readonly joints = new Map<number, Joint>();
  private layer?: PreviewLayer | undefined;

  draw(shapes: readonly Shape[], commands: readonly KernelCommand[]): Piece {
    const piece = new Piece(shapes, commands);
    for (const joint of piece.joints) this.joints.set(joint.id, joint);
    this.waiting.push(piece);
    undoFirst.add(this.takeBack);
    this.show();
    if (this.waiting.length === 1) this.make(piece);
    return piece;
  }

  /** The point of a waiting piece near to which the user points. */
  jointAt(at: Vector3, reach = tolerance): Joint | undefined {
    return nearest(
      this.waiting.flatMap(piece => piece.joints),
      at,
      reach,
    );
  }

  /** The last one, unless the kernel knows of it already: then its own undo takes it. */
  readonly takeBack = (): boolean => {
    const piece = this.waiting.length > 1 ? this.waiting.pop() : undefined;
    piece?.end();
    this.show();
    return piece !== undefined;
  };

  /** Settles once every piece is in the sketch or was refused. */
  async made(): Promise<void> {
    while (this.waiting.length > 0) await this.waiting.at(-1)?.made;
  }

  /** The document closes: whatever still waits is sent at once, though the kernel may refuse some of it. */
  hurry(): void {
    for (const { commands } of this.waiting.slice(1))
      changeSketch(commands.map(command => this.bound(command)));
  }

  /** The sketch is left. */
  clear(): void {
    for (const piece of this.waiting.splice(0)) piece.end();
    this.joints.clear();
    this.show();
  }

  /** What is drawn on to others needs their ids, so each waits for those before it. */
  private async make(piece: Piece): Promise<void> {
    const created = await changeSketch(piece.commands.map(command => this.bound(command)));
    // The sketch may have been left meanwhile, and another one may be open.
    if (this.waiting[0] !== piece) return;
    this.waiting.shift();
    piece.end(created);
    this.show();
    const [next] = this.waiting;
    if (next) this.make(next);
  }

  /** Puts in the ids of what the kernel has made meanwhile. Constraints with refused pieces are left out. */
  private bound(command: KernelCommand): KernelCommand {
    const constraints = constraintsOf(command);
    const isJoint = (id: number) => this.joints.has(id);
    if (
      !command.isSound ||
      !constraints.some(({ firstId, secondId }) => isJoint(firstId) || isJoint(secondId))
    )
      return command;
    const bind = (side: Side) => {
      const joint = this.joints.get(side.id);
      return joint ? joint.bind(side) : side;
    };
    const Constraints = constraints.flatMap(record => {
      const [first, second] = sidesOf(record).map(bind);
      return first && second ? constraint(record.niType, first, second) : [];
    });
    const parameters = { ...JSON.parse(command.Config ?? '{}'), Constraints };
    return new KernelCommand(command.Type, command.Hid, parameters, command.FeatureUUID);
  }

  private show(): void {
    if (this.waiting.length > 0) {
      this.layer ??= new PreviewLayer('helperGroup');
      this.layer.show(this.waiting.flatMap(({ shapes }) => shapes));
    } else {
      this.layer?.dispose();
      this.layer = undefined;
    }
  }
}

const constraintsOf = ({ Config }: KernelCommand): readonly ConstraintRecord[] =>
  JSON.parse(Config ?? '{}').Constraints ?? [];

export const pieces = new Pieces();
