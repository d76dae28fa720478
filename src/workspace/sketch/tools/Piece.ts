// A shape that the user has drawn, from his last tap until the kernel has made it. He can draw on from it meanwhile.
import type { Vector3 } from 'three';
import { cacheVariableManager } from '../../commands/variables/cacheVariableManager.ts';
import { nearestOnChain } from '../../scene/sketchPlane/lines.ts';
import type { ElementId } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import type { Shape } from '../preview/shapes.ts';
import { Joint, nearest, placesOn, pointsOf } from './Joint.ts';
import { type CurveEnd, waysTo } from './LeavingArc.ts';

/** The ids of what the kernel has made. Nothing when it has refused, which the user has read, or when he took it back. */
export type Created = readonly ElementId[] | undefined;

/** Binds the curves that the kernel has made. */
export type Bonds = (created: readonly ElementId[]) => readonly KernelCommand[];

/** Points that are closer than this are one. */
const tolerance = 1e-5;

export class Piece {
  readonly shapes: readonly Shape[];
  readonly commands: readonly KernelCommand[];
  readonly bonds: Bonds | undefined;
  made: Promise<Created>;
  /** To be called with what has become of it: that decides about the values that were typed for it. */
  readonly settleTyped = cacheVariableManager.takeTyped();
  /** Its ends and centres. */
  readonly points: readonly Joint[];
  /** Places on its lines from which something else begins. */
  private readonly rim: Joint[] = [];
  private settle: (created: Created) => void = () => {};

  constructor(shapes: readonly Shape[], commands: readonly KernelCommand[], bonds?: Bonds) {
    this.shapes = shapes;
    this.commands = commands;
    this.bonds = bonds;
    const points = shapes.flatMap(({ points = [] }) => points);
    // A polygon and its circle both show their centre, which is one point.
    const isFirst = (at: Vector3, i: number) =>
      points.findIndex(other => other.distanceTo(at) < tolerance) === i;
    this.points = points.filter(isFirst).map(at => new Joint(at));
    this.made = this.settled();
  }

  /** It was taken back before the kernel knew of it, and waits once more. */
  renew(): void {
    for (const joint of [...this.points, ...this.rim]) joint.renew();
    this.made = this.settled();
  }

  private settled(): Promise<Created> {
    return new Promise(resolve => {
      this.settle = resolve;
    });
  }

  /** Its point there, if there is one. */
  pointAt(at: Vector3, reach = tolerance): Joint | undefined {
    const found = nearest(this.points, at);
    return found && found.at.distanceTo(at) <= reach ? found : undefined;
  }

  /** Where one of its lines or arcs ends, so that another can go on from there. */
  endAt(at: Vector3): CurveEnd | undefined {
    const joint = this.pointAt(at);
    const [way, ...others] = this.shapes.flatMap(({ lines = [] }) => lines.flatMap(line => waysTo(at, line)));
    // Where several of them meet, nobody knows yet to which the joint will belong.
    return joint && way && { ...way, at: joint.at, id: others.length > 0 ? undefined : joint.id };
  }

  /** The nearest place on its lines. */
  rimAt(at: Vector3, reach = tolerance): Joint | undefined {
    const lines = this.shapes.flatMap(({ lines = [] }) => lines);
    const places = lines.flatMap(line => nearestOnChain(line, at) ?? []);
    const place = nearest(
      places.map(at => ({ at })),
      at,
    )?.at;
    if (!place || place.distanceTo(at) > reach) return undefined;
    const known = this.rim.find(({ drawnAt }) => drawnAt.distanceTo(place) < tolerance);
    if (known) return known;
    const joint = new Joint(place, true);
    this.rim.push(joint);
    return joint;
  }

  end(created: Created): void {
    const ids = created ?? [];
    // The kernel may have moved the piece, so its points needn't lie where they were drawn. Each goes to the joint that
    // was drawn nearest. A joint that gets none must not take one from its neighbour.
    const drawn = this.points.map(joint => ({ joint, at: joint.drawnAt }));
    const made = ids.flatMap(pointsOf).map(place => ({ place, joint: nearest(drawn, place.at)?.joint }));
    for (const joint of this.points)
      joint.find(made.filter(point => point.joint === joint).map(({ place }) => place));
    for (const joint of this.rim) joint.find(placesOn(ids, joint.drawnAt));
    this.settle(created);
  }
}
