import { valueEntry } from '../../commands/panel/valueEntry.ts';
import type { ElementId } from '../../scene/types.ts';
import { typed } from '../kernel/SketchCommands.ts';
import { changeSketch } from '../kernel/sketchQueue.ts';
import { drawnOnScreen } from '../labels/drawnOnScreen.ts';
import type { Measure, Typable } from '../labels/Measure.ts';
import { ValueLabels } from '../labels/ValueLabels.ts';
import { dimensionAmong, withoutRedundant } from '../select/dimensions.ts';

/** Is told of each size that is typed: `drive` gives it to the sketch and tells whether it holds, `offer` shows the others. */
type Take = (drive: () => Promise<boolean>, offer: () => void) => Promise<void>;

/** The sizes of the last shape. The user can type them, one after the other, until he sets the next point. */
export class OfferedSizes {
  private readonly labels = new ValueLabels();
  /** The sizes that the user has typed. They aren't offered any more. */
  private readonly given = new WeakSet<Measure>();
  private readonly take: Take;
  private last?: (() => void) | undefined;

  constructor(take: Take) {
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
          this.take(() => {
            this.given.add(measure);
            // Whoever goes on to the next one at once finds it where it was.
            offer();
            return this.drive(measure, () => drive(typed(value, variable)));
          }, offer),
      }),
    );
  }

  private async drive(measure: Measure, commands: () => ReturnType<Typable['drive']>): Promise<boolean> {
    const made = await changeSketch(commands, { sequel: withoutRedundant });
    // The user can correct what the kernel has refused.
    if (!made) this.given.delete(measure);
    // It creates nothing where the size had a dimension already.
    return made !== undefined && (made.length === 0 || dimensionAmong(made) !== undefined);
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
