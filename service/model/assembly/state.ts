// What the kernel remembers of an assembly. As with parts, commands make new states.
import { type Frame, WORLD, within } from '../geometry/vector.ts';
import type { Placed } from '../part/models.ts';
import type { State } from '../state/state.ts';

export type Mate = {
  /** The feature that holds it, and its place there. */
  readonly feature: string;
  readonly index: number;
  readonly type: string;
  readonly name: string;
  readonly offset?: number;
  /** Instances with the elements of their parts that touch. */
  readonly moving: readonly [instance: string, element: number];
  readonly reference: readonly [instance: string, element: number];
};

/** A part as instances show it. */
export type Definition = { readonly name: string; readonly part: State };

export type Assembly = {
  /** The assembly's own features and planes, kept like those of a part. */
  readonly own: State;
  readonly instances: readonly Placed[];
  readonly mates: readonly Mate[];
  /** By proto id. */
  readonly definitions: ReadonlyMap<string, Definition>;
};

/** The feature that placed an instance. */
export const insertion = (instance: string): string => `insert${instance}`;

/** Tells which instance sits in which. */
export class InstanceTree {
  private readonly instances: readonly Placed[];
  private readonly byId: ReadonlyMap<string, Placed>;

  constructor({ instances }: Pick<Assembly, 'instances'>) {
    this.instances = instances;
    this.byId = new Map(instances.map(instance => [instance.id, instance]));
  }

  get(id = ''): Placed | undefined {
    return this.byId.get(id);
  }

  /** The instance itself, what it sits in, and so on up to the top. */
  path(id?: string): Placed[] {
    const instance = this.get(id);
    return instance ? [instance, ...this.path(instance.parent)] : [];
  }

  /** The named instances with all that sits in them. */
  within(ids: readonly string[]): Placed[] {
    return this.instances.filter(({ id }) => this.path(id).some(outer => ids.includes(outer.id)));
  }

  world(id: string): Frame {
    return this.path(id).reduce((frame, outer) => within(outer.frame, frame), WORLD);
  }

  isShown(id: string): boolean {
    return this.path(id).every(({ hidden }) => !hidden);
  }
}
