import { MathUtils, Vector3 } from 'three';
import { type Bounds, negated, refusalOf } from '../commands/panel/bounds.ts';
import { ValueLabel } from '../commands/panel/ValueLabel.ts';
import { type AskedValue, valueEntry } from '../commands/panel/valueEntry.ts';
import { Colors } from '../scene/colors.ts';
import { scene } from '../scene/currentScene.ts';
import { arrow, Grip } from './Grip.ts';
import { HandleBase } from './HandleBase.ts';
import { stepSize } from './screenWays.ts';

export interface ValueOptions extends Bounds {
  /** Names the value to the user, as in "半径". */
  title: string;
  /** What stands before the number: "R" for a radius. */
  sign?: string;
  /** A typed value may be that of a document variable. */
  onChange(value: number, variableName: string): void;
  /** Hears only of typed values. Left out, `onChange` hears of them too. */
  onTyped?(value: number, variableName: string): void;
}

/** In pixels, from the value's place to the tip. */
export const arrowLength = 56;

/** One value, dragged by an arrow or typed beside it. */
export abstract class ValueHandle extends HandleBase {
  value = 0;
  /** A variable of the document drives it. */
  private variable = '';
  private bounds: Bounds;
  protected abstract readonly unit: 'mm' | '°';
  protected readonly arrow: Grip;
  protected readonly lines = this.addLines(Colors.DIMENSION.SELECT);
  private readonly label = this.addLabel(new ValueLabel({ isKept: true }));
  private readonly options: ValueOptions;

  constructor(options: ValueOptions) {
    const grip = new Grip(...arrow(8, arrowLength), Colors.DIMENSION.SELECT);
    super([grip]);
    this.arrow = grip;
    this.options = options;
    const { min, minClosed, max, maxClosed, nonZero } = options;
    this.bounds = { min, minClosed, max, maxClosed, nonZero };
  }

  /** With each answer the kernel may tell other bounds. */
  setBoundary(bounds: Bounds): void {
    this.bounds = { ...this.bounds, ...bounds };
  }

  /** Changes the sign of the value, if the bounds allow it. */
  reverseDirection(): void {
    if (!refusalOf(-this.value, this.bounds)) this.change(-this.value);
  }

  /** Where the number stands, in pixels as well. */
  protected readonly labelPlace = new Vector3();

  /** Draws the value in pixels of the screen, in the plane of x and y. */
  protected abstract draw(): void;

  override update(): void {
    this.draw();
    super.update();
    this.label.position.copy(this.labelPlace).applyMatrix4(this.obj3d.matrixWorld);
    this.label.show(this.text, this.edit);
  }

  /** The finger asks for a value. */
  protected want(value: number): void {
    const { bounds } = this;
    let wanted = this.clamp(value);
    // The bound itself isn't allowed, so the drag stops one step before it.
    if (refusalOf(wanted, bounds)) {
      const room = this.value - wanted;
      wanted += Math.sign(room) * Math.min(stepSize(), Math.abs(room));
    }
    if (wanted !== this.value) this.change(wanted);
  }

  private clamp(value: number): number {
    const { min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY } = this.bounds;
    return MathUtils.clamp(value, min, max);
  }

  private change(value: number, variableName = ''): void {
    this.value = value;
    this.variable = variableName;
    this.update();
    scene?.render();
    this.options.onChange(value, variableName);
  }

  private get text(): string {
    const { sign = '' } = this.options;
    const text = `${sign}${Number(Math.abs(this.value).toFixed(3))}${this.unit === '°' ? '°' : ''}`;
    return this.variable ? `<${text}>` : text;
  }

  /** The number has no sign, so what is typed stays on the side that is shown. A variable has a sign of its own. */
  private readonly edit = (label: AskedValue['label']) => {
    const side = this.value < 0 ? -1 : 1;
    valueEntry.ask({
      title: this.options.title,
      value: Math.abs(this.value),
      variable: this.variable,
      unit: this.unit,
      label,
      isNegative: side < 0,
      signed: this.clamp(-1) < 0,
      ...(side < 0 ? negated(this.bounds) : this.bounds),
      accept: (typed, variableName) => {
        const { onTyped } = this.options;
        // The user reads rounded bounds, so a bound that he types may lie a little outside.
        const value = this.clamp(variableName ? typed : side * typed);
        if (onTyped) onTyped(value, variableName);
        else this.change(value, variableName);
      },
    });
  };
}
