// Copies what is picked to each place that the user points at, or carries it there.
import { Vector3 } from 'three';
import { runningCommand } from '../../commands/runningCommand.ts';
import { CurveElement } from '../../model/elements/CurveElement.ts';
import { ElementType, GeomType } from '../../scene/enums.ts';
import { fromXoy, toXoy } from '../../scene/sketchPlane/frame.ts';
import type { ElementView } from '../../scene/types.ts';
import { SketchCommands } from '../kernel/SketchCommands.ts';
import { SnapPointBuilder } from '../kernel/SnapPointBuilder.ts';
import { changeSketch } from '../kernel/sketchQueue.ts';
import { askFor, isWhole, type Picked, type Picks, pickAt } from '../pointer/Picked.ts';
import type { Spot, Touches } from '../pointer/Spot.ts';
import { PreviewLayer } from '../preview/PreviewLayer.ts';
import type { Shape } from '../preview/shapes.ts';
import { ElementTool } from './ElementTool.ts';

const { CURVE, POINT, POINTONCURVE } = ElementType;

/** This point of the first element comes to lie where the user points. */
function anchorOf({ element, point }: Picked): Vector3 {
  const { type, centerPoint, middlePoint } = element.params;
  // The middle point of these is just one on their rim.
  const isClosed = type === GeomType.CIRCLE || type === GeomType.ELLIPSE;
  const anchor = isClosed ? centerPoint : middlePoint;
  return toXoy(anchor ? new Vector3(...anchor) : point);
}

/** As it is drawn, in the sketch's own coordinates. */
function shapeOf({ element, point }: Picked): Shape {
  if (!(element instanceof CurveElement)) return { points: [toXoy(point)] };
  return {
    lines: element.shapes.map(({ attributes: { position } }) =>
      Array.from({ length: position?.count ?? 0 }, (_, i) =>
        toXoy(position ? new Vector3().fromBufferAttribute(position, i) : new Vector3()),
      ),
    ),
  };
}

const idsOf = (picks: Picks) => picks.map(({ id }) => id);

const moved = ({ lines, points }: Shape, way: Vector3): Shape => ({
  lines: lines?.map(line => line.map(point => point.clone().add(way))),
  points: points?.map(point => point.clone().add(way)),
});

export class Copy2d extends ElementTool<{ picks: Picks; isCut: boolean }> {
  protected readonly touches: Touches = { types: [POINTONCURVE, POINT, CURVE], around: [] };
  protected readonly steps = ['选择要复制的图元', '指定目标位置，或选择更多图元；按住点则粘贴到该点'];
  private readonly layer = new PreviewLayer();
  private shapes: readonly Shape[] = [];
  /** A point on which the finger has rested: it is a place for the copy, while a short tap picks it. */
  private rested?: ElementView | undefined;

  constructor() {
    super({ picks: [], isCut: false });
    runningCommand.whileRunning(() => this.layer.dispose());
  }

  override get option() {
    return { title: '剪切', isOn: this.state.isCut };
  }
  override toggleOption(): void {
    this.set({ isCut: !this.state.isCut });
  }

  protected changed(picks: Picks): void {
    this.shapes = picks.map(shapeOf);
  }

  protected override hover(spot: Spot): void {
    this.layer.show(this.isPlace(spot) ? this.copyAt(spot.at) : []);
  }
  protected override rest(spot: Spot): void {
    this.rested = spot.touched;
    this.hover(spot);
  }
  protected override leave(): void {
    this.rested = undefined;
    this.layer.clear();
  }

  protected override pick(spot: Spot): void {
    const isPlace = this.isPlace(spot);
    this.rested = undefined;
    if (isPlace) this.paste(spot.at);
    else super.pick({ ...spot, touched: spot.element });
  }

  /**
   * Once something is picked, the tapped ends of curves are places for the copy. Curves and single points can still be
   * picked, also near the middle of a curve.
   */
  private isPlace(spot: Spot): boolean {
    const pick = pickAt(spot);
    const isMore = pick && (isWhole(pick) || (pick.element.type === POINT && pick.element !== this.rested));
    return this.state.picks.length > 0 && !isMore;
  }

  private copyAt(at: Vector3): readonly Shape[] {
    const [first] = this.state.picks;
    return first ? this.shapes.map(shape => moved(shape, at.clone().sub(anchorOf(first)))) : [];
  }

  /** Copied elements can be pasted again, cut ones only once. */
  private async paste(at: Vector3): Promise<void> {
    const { picks, isCut } = this.state;
    const copy = askFor(picks, (first, ...others) => [
      SnapPointBuilder.pointCoords(fromXoy(anchorOf(first)), 'StartPnt'),
      SnapPointBuilder.pointCoords(fromXoy(at), 'EndPnt'),
      SketchCommands.copyElements(idsOf([first, ...others]), 'StartPnt', 'EndPnt'),
    ]);
    // Only once the kernel has made the copy: what it refuses to copy would be lost.
    const cut = askFor(picks, (...copied) => SketchCommands.delElements(idsOf(copied)));
    const answered = this.layer.keep(this.copyAt(at));
    this.layer.clear();
    if (isCut) {
      this.set({ isCut: false });
      this.choose([]);
    }
    await changeSketch(copy, isCut ? { sequel: cut, deletes: idsOf(picks) } : {});
    if (this.isRunning()) answered();
  }
}
