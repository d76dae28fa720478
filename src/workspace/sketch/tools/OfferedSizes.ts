import { valueEntry } from '../../commands/panel/valueEntry.ts';
import type { ElementId } from '../../scene/types.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { typed } from '../kernel/SketchCommands.ts';
import { changeSketch } from '../kernel/sketchQueue.ts';
import { drawnOnScreen } from '../labels/drawnOnScreen.ts';
import type { Measure } from '../labels/Measure.ts';
import { ValueLabels } from '../labels/ValueLabels.ts';
import { dimensionAmong, withoutRedundant } from '../select/dimensions.ts';

/** A size that the user has just typed. */
export interface TypedSize {
  /** Gives it to the sketch, and tells whether that has it now. */
  drive(): Promise<boolean>;
  /** Offers the sizes that are left. */
  offerOthers(): void;
  /** Offers this one, too, because undo has taken it away. */
  offerAnew(): void;
}

/** The sizes of the last shape. The user can type them, one after the other, until he sets the next point. */
export class OfferedSizes {
  private readonly labels = new ValueLabels();
  /** The sizes that the user has typed. They aren't offered any more. */
  private readonly given = new WeakSet<Measure>();
  private readonly take: (size: TypedSize) => void;
  private last?: (() => void) | undefined;

  constructor(take: (size: TypedSize) => void) {
    this.take = take;
  }

  offer(measures: readonly Measure[], created: readonly ElementId[]): void {
    const offer = () => this.offer(measures, created);
    this.last = offer;
    const sizes = measures.flatMap(measure => {
      const size = !this.given.has(measure) && measure.made(created);
      return size ? { ...size, measure } : [];
    });
    this.labels.show(sizes, ({ title, value, onlyNumber, drive, measure }, label) =>
      valueEntry.ask({
        title,
        value,
        label,
        shape: drawnOnScreen(created),
        variables: !onlyNumber,
        accept: (value, variable) =>
          this.take(this.typedSize(measure, () => drive(typed(value, variable)), offer)),
      }),
    );
  }

  private typedSize(
    measure: Measure,
    commands: () => readonly KernelCommand[],
    offerOthers: () => void,
  ): TypedSize {
    const { given } = this;
    return {
      offerOthers,
      offerAnew() {
        given.delete(measure);
        offerOthers();
      },
      async drive() {
        given.add(measure);
        // Whoever goes on to the next one at once finds it where it was.
        offerOthers();
        const made = await changeSketch(commands, { sequel: withoutRedundant });
        // The user can correct what the kernel has refused.
        if (!made) given.delete(measure);
        // It creates nothing where the size had a dimension already.
        return made !== undefined && (made.length === 0 || dimensionAmong(made) !== undefined);
      },
    };
  }

  hide(): void {
    this.labels.clear();
  }

  /** After an undo of what was begun since. */
  offerAgain(): void {
    this.last?.();
  }

  forget(): void {
    this.last = undefined;
  }
}
