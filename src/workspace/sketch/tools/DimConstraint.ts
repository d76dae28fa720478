// Measures a curve, or two things from each other. The text follows the finger and stays where it lifts.
import { Box2, Vector2, Vector3 } from 'three';
import { pause } from '../../../common/pause.ts';
import { valueEntry } from '../../commands/panel/valueEntry.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy, toXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { pixelSize } from '../../scene/viewportLayout.ts';
import { KernelPreview } from '../kernel/KernelPreview.ts';
import { type DimensionPlace, SketchCommands } from '../kernel/SketchCommands.ts';
import { sketchQueue } from '../kernel/sketchQueue.ts';
import { isSpline } from '../kernel/splines.ts';
import {
  askFor,
  curves,
  isLine,
  isOutside,
  isWhole,
  type Picked,
  type Picks,
  pickAt,
  points,
} from '../pointer/Picked.ts';
import type { Spot, Touches } from '../pointer/Spot.ts';
import { dimensionAmong, editDimension, isDimension, withoutRedundant } from '../select/dimensions.ts';
import { ElementTool } from './ElementTool.ts';

/** Pixels between what is picked and the text that appears beside it. */
const aside = 40;
/** In milliseconds. Whoever measures one thing after the other goes on within that time. */
const goingOn = 300;

const endsOf = ({ element: { params } }: Picked) =>
  [params.startPoint, params.endPoint].flatMap(end => (end ? toXoy(new Vector3(...end)) : []));

/** A text above or below two points shows their horizontal distance, one beside them the vertical distance. */
export function directionAt({ x, y }: Vector3, measured: readonly Vector3[]): 0 | 1 | 3 {
  const { min, max } = new Box2().setFromPoints(measured.map(point => new Vector2(point.x, point.y)));
  const isWithinX = min.x <= x && x <= max.x;
  const isWithinY = min.y <= y && y <= max.y;
  if (isWithinX === isWithinY) return 3;
  return isWithinX ? 0 : 1;
}

/** The distance to a circle is measured to its centre, wherever the user has touched it. */
function fromCenter(pick: Picked): Picked {
  const { centerPoint } = pick.element.params;
  return isWhole(pick) && !isLine(pick) && centerPoint
    ? { ...pick, snap: PointOnCurveType.Center, point: new Vector3(...centerPoint) }
    : pick;
}

/** Two lines make four angles. The text stands in the one that is meant. */
function sideOf({ x, y }: Vector3, line: Picked): number {
  const [start = new Vector3(), end = start] = endsOf(line);
  return Math.sign((end.x - start.x) * (y - start.y) - (end.y - start.y) * (x - start.x));
}

/** Whether it can be measured by itself. A point can't, nor can an edge of the model. */
const hasSize = (pick: Picked) => isWhole(pick) && !isOutside(pick);
/** Tells whether the distance from it to something else can be measured. */
const isMeasurable = (pick: Picked) => isLine(pick) || !isWhole(fromCenter(pick));

/**
 * Whether the user wants the distance or the angle between the two. If not, he measures the first one alone, and the
 * second tap only says where the text stands, which may be on a round edge of the model. What lies between two pieces of
 * the model can't be sized.
 */
function areApart(first: Picked, second: Picked): boolean {
  if (isOutside(first) && isOutside(second)) return false;
  if (![first, second].every(isMeasurable)) return false;
  if (first.element === second.element) return !(isWhole(first) || isWhole(second));
  return !hasSize(first) || !isOutside(second) || !isWhole(second) || isLine(second);
}

const measuredOf = (picks: Picks) => (picks.length > 1 ? picks.map(fromCenter) : picks);

function dimensionPlace(picked: Picks, at: Vector3): DimensionPlace {
  const picks = measuredOf(picked);
  const [first, second] = picks as [Picked, Picked?];
  const isAlong = second ? picks.some(isWhole) : !isLine(first);
  const measured = second ? picks.map(({ point }) => toXoy(point)) : endsOf(first);
  return {
    of: [first, second],
    position: fromXoy(at),
    direction: isAlong ? 3 : directionAt(at, measured),
  };
}

const measurable = [...points, ...curves];
const toGoOn: Touches = { types: measurable, around: measurable };
/**
 * Before anything is picked, a dimension can be tapped to change its value. Later the text may stand on another
 * dimension.
 */
const toBegin: Touches = { ...toGoOn, types: [...measurable, ElementType.DIMENSION], roomy: true };

export class DimConstraint extends ElementTool {
  protected touches = toBegin;
  protected readonly steps = ['选择要标注的图元', '指定尺寸位置，或选择另一图元', '指定尺寸位置'];
  /** Where the text is wanted, in the sketch's own coordinates. */
  private at = new Vector3();
  /** What the shown preview measures. While that stays, only its text moves. */
  private measured = '';
  private readonly kernelPreview = new KernelPreview();

  constructor() {
    super({ picks: [] });
  }

  override begin(): void {
    if (!selectionManager.selectedElements.some(isDimension)) super.begin();
  }

  private get isComplete(): boolean {
    const [first, second] = this.state.picks;
    return first !== undefined && (second !== undefined || hasSize(first));
  }

  override get prompt(): string {
    const isHalf = this.state.picks.length === 1 && !this.isComplete;
    return isHalf ? '选择另一图元' : super.prompt;
  }

  protected override refusal(pick: Picked, first?: Picked, second?: Picked): string | undefined {
    if (second) return '';
    if (isWhole(pick) && isSpline(pick.element)) return 'Sketch.warning4';
    const isFitting = first ? areApart(first, pick) : !isOutside(pick) || isMeasurable(pick);
    return isFitting ? undefined : 'Sketch.warning1';
  }

  protected override hover({ at }: Spot): void {
    if (this.isComplete) this.show(at);
  }

  /** A tap on what can't be measured places the text there. */
  protected override pick(spot: Spot): void {
    // The last dimension may have asked for its value while this finger was down.
    valueEntry.close();
    const { picks } = this.state;
    const pick = pickAt(spot);
    const isFurther =
      pick &&
      (picks.some(({ touched }) => touched === pick.touched) || this.refusal(pick, ...picks) === undefined);
    if (isDimension(spot.element) && picks.length === 0) {
      // A new dimension that comes meanwhile doesn't ask for its value.
      this.choose([]);
      editDimension(spot.element);
    } else if (this.isComplete && !isFurther) this.place(spot.at);
    else super.pick(spot);
  }

  protected changed(picks: Picks): void {
    this.measured = '';
    this.touches = picks.length > 0 ? toGoOn : toBegin;
    this.kernelPreview.drop();
    if (!this.isComplete || !scene) return;
    const shift = aside * pixelSize(scene.camera);
    const middle = new Vector3();
    for (const { point } of picks) middle.addScaledVector(point, 1 / picks.length);
    this.show(toXoy(middle).add(new Vector3(shift, shift)));
  }

  /** The text stays where the user has it. */
  protected override renewed(): void {
    this.measured = '';
    if (this.isComplete) this.show(this.at);
  }

  private show(at: Vector3): void {
    this.at = at;
    const { picks } = this.state;
    const sides =
      picks.length > 1
        ? measuredOf(picks)
            .filter(isWhole)
            .map(line => sideOf(at, line))
        : [];
    const measured = [dimensionPlace(picks, at).direction, ...sides].join();
    const preview = askFor(picks, (...found) => SketchCommands.previewDimension(dimensionPlace(found, at)));
    // The finger has gone on before the kernel has answered.
    if (measured !== this.measured) this.kernelPreview.ask(preview, () => this.moveText());
    this.measured = measured;
    this.moveText();
  }

  private moveText(): void {
    const [preview] = sketchManager.previewElementList;
    if (!isDimension(preview)) return;
    preview.drawing?.setPosition(fromXoy(this.at));
    scene?.render();
  }

  /** Once it is there, the user can type its value, unless he goes on. */
  private async place(at: Vector3): Promise<void> {
    const { picks } = this.state;
    const wanted = askFor(picks, (...found) => SketchCommands.createDimension(dimensionPlace(found, at)));
    const isCurrent = this.choose([]);
    this.touches = toBegin;
    const created = await this.kernelPreview.make(wanted, withoutRedundant);
    if (created) {
      // The entry opens the keyboard, which would move the model away from a finger that goes on.
      await pause(goingOn);
      const dimension = dimensionAmong(created);
      // It may have been taken back by now.
      if (dimension && isCurrent() && !sketchQueue.leaving.includes(dimension)) editDimension(dimension);
    } else if (isCurrent()) {
      this.choose(picks);
      this.changed(picks);
    }
  }
}
