// What the user has drawn and the kernel has yet to make. It is made piece by piece in that order, whatever the user does
// meanwhile. Until then it shows as he has drawn it, and he can already draw on from it.
import type { Vector3 } from 'three';
import { goStep, redoFirst, undoFirst } from '../../commands/changeHistory.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import {
  type ConstraintRecord,
  constraint,
  type Side,
  sidesOf,
} from '../../scene/sketchPlane/constraintRecord.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { changeSketch } from '../kernel/sketchSteps.ts';
import { PreviewLayer } from '../preview/PreviewLayer.ts';
import type { Shape } from '../preview/shapes.ts';
import { forgetDoubleSteps, keepWhole } from './doubleSteps.ts';
import { type Joint, nearest } from './Joint.ts';
import type { CurveEnd } from './LeavingArc.ts';
import { type Bonds, type Created, Piece } from './Piece.ts';

class Pieces {
  /** The first one is with the kernel. The others can still be taken back. */
  private waiting: Piece[] = [];
  /** What was taken back, the last one at the end: a piece that redo draws again, or a step of the kernel. */
  private undone: (Piece | 'kernel')[] = [];
  private readonly joints = new Map<number, Joint>();
  private layer?: PreviewLayer | undefined;

  /** The result of `bonds` belongs to the same step of undo. */
  draw(shapes: readonly Shape[], commands: readonly KernelCommand[], bonds?: Bonds): Piece {
    const piece = new Piece(shapes, commands, bonds);
    for (const joint of piece.points) this.joints.set(joint.id, joint);
    undoFirst.add(this.takeBack);
    redoFirst.add(this.drawAgain);
    this.undone = [];
    this.add(piece);
    return piece;
  }

  private add(piece: Piece): void {
    this.waiting.push(piece);
    this.show();
    if (this.waiting.length === 1) this.make(piece);
  }

  /** Changes what is drawn already, for instance by a size that the user types, when all before it is made. */
  change(...commands: readonly KernelCommand[]): Promise<Created> {
    return this.draw([], commands).made;
  }

  /** The point of a waiting piece near to which the user points. */
  pointAt(at: Vector3, reach?: number): Joint | undefined {
    const near = this.waiting.flatMap(piece => piece.pointAt(at, reach) ?? []);
    return nearest(near, at);
  }

  /** Where a line or an arc of a waiting piece ends. */
  endAt(at: Vector3): CurveEnd | undefined {
    return this.waiting.flatMap(piece => piece.endAt(at) ?? [])[0];
  }

  /** Any place on a waiting piece. */
  rimAt(at: Vector3, reach?: number): Joint | undefined {
    const near = this.waiting.flatMap(piece => piece.rimAt(at, reach) ?? []);
    const joint = nearest(near, at);
    if (joint) this.joints.set(joint.id, joint);
    return joint;
  }

  /** The last one, unless the kernel knows of it already: then its own undo takes it. */
  readonly takeBack = (): boolean => {
    const [first] = this.waiting;
    const piece = this.waiting.length > 1 ? this.waiting.pop() : undefined;
    piece?.settleTyped('refused');
    piece?.end(undefined);
    this.undone.push(piece ?? 'kernel');
    this.show();
    if (piece || !first?.bonds) return piece !== undefined;
    // Between its two steps the kernel would take back only one of them.
    first.made.then(created => created && goStep('undo'));
    return true;
  };

  private readonly drawAgain = (): boolean => {
    const last = this.undone.pop();
    if (!last || last === 'kernel') return false;
    last.renew();
    this.add(last);
    return true;
  };

  /** The document closes: whatever still waits is sent at once, though the kernel may refuse some of it. */
  hurry(): void {
    for (const { commands, settleTyped } of this.waiting.slice(1))
      changeSketch(
        commands.map(command => this.bound(command)),
        settleTyped,
      );
  }

  /** The sketch is left. */
  clear(): void {
    for (const piece of this.waiting.splice(0)) piece.end(undefined);
    this.joints.clear();
    this.undone = [];
    forgetDoubleSteps();
    this.show();
  }

  /** What is drawn on to others needs their ids, so each waits for those before it. */
  private async make(piece: Piece): Promise<void> {
    const bound = () => piece.commands.map(command => this.bound(command));
    const first = bound();
    // While it waits, an undo may take away what it is bound to, so that is looked up when it is sent. Once the sketch is
    // left, nothing can be looked up any more.
    const created = await changeSketch(
      () => (this.waiting[0] === piece ? bound() : first),
      piece.settleTyped,
    );
    const binding = (created && piece.bonds?.(created)) ?? [];
    const bonds = binding.length > 0 && (await changeSketch(binding));
    // The sketch may have been left meanwhile, and another one may be open.
    if (this.waiting[0] !== piece) return;
    if (created && bonds) keepWhole(created, bonds);
    this.waiting.shift();
    piece.end(created);
    this.show();
    const [next] = this.waiting;
    if (next) this.make(next);
  }

  /** Puts in the ids of what the kernel has made meanwhile. Constraints with what isn't there are left out. */
  private bound(command: KernelCommand): KernelCommand {
    const constraints = (command.parameters.Constraints ?? []) as readonly ConstraintRecord[];
    if (constraints.length === 0) return command;
    const bind = (side: Side) => {
      const joint = this.joints.get(side.id);
      const bound = joint ? joint.bind(side) : side;
      return bound && isThere(bound.id) ? bound : undefined;
    };
    const Constraints = constraints.flatMap(record => {
      const [first, second] = sidesOf(record).map(bind);
      return first && second ? constraint(record.niType, first, second) : [];
    });
    return command.with({ Constraints });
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

/** Numbers below zero name what the same command makes. */
const isThere = (id: number) =>
  id <= 0 || Boolean(sketchManager.getElementById(id) ?? elementManager.getElement(id));

export const pieces = new Pieces();
