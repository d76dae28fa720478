import { ElementType } from '../../scene/enums.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementId, ElementView } from '../../scene/types.ts';
import { diagonals, elementsAt, type Touched, touchedSoFar } from '../inference/candidates.ts';
import { type Inference, infer } from '../inference/infer.ts';
import { linesOf, symbolsOf } from '../inference/showSuggestions.ts';
import { type Spot, spotAt } from '../pointer/Spot.ts';
import { PreviewLayer } from '../preview/PreviewLayer.ts';
import { sketchMarks } from '../preview/sketchMarks.ts';
import { SketchDrag } from './SketchDrag.ts';

const { SNAPPOINT, POINT, POINTONCURVE, CURVE } = ElementType;
const { Start, End, Center } = PointOnCurveType;

const snappable = { types: [SNAPPOINT, POINT, POINTONCURVE, CURVE] };
/** These can be put onto something else. */
const loose: readonly number[] = [Start, End, Center];

/** A curve, or a point of it, under the finger that drags it. */
export class CurveGrab {
  private readonly drag: SketchDrag;
  private readonly layer = new PreviewLayer();
  private readonly showMarks = sketchMarks.hide();
  /** These curves have the dragged point. */
  private readonly held: readonly ElementId[];
  private readonly isLoose: boolean;
  private spot?: Spot;

  constructor({ at, snap }: Spot, element: ElementView) {
    this.drag = new SketchDrag(element, snap, at);
    this.isLoose = loose.includes(snap);
    this.held = [element.id, ...elementsAt(at)];
  }

  /** The point can't snap to what moves along with it. */
  private get except(): ReadonlySet<ElementId> {
    const held = this.held.flatMap(id => sketchManager.getElementById(id)?.id ?? []);
    return new Set([...held, ...this.drag.others, ...diagonals().map(({ id }) => id)]);
  }

  move(event: GestureEvent): void {
    const spot = spotAt(event, { ...snappable, except: this.except });
    if (!spot) return;
    this.spot = spot;
    const place = this.placeAt(spot);
    this.layer.show([linesOf(place)], symbolsOf(place));
    this.drag.move(fromXoy(place.at));
  }

  end(): void {
    this.layer.dispose();
    this.showMarks();
    const { spot } = this;
    const touched = touchedSoFar();
    // What the finger has come near to may have moved along with the drag, so it looks there again.
    if (spot) this.drag.end(() => this.placeAt(spot.again?.(this.except) ?? spot, touched));
  }

  private placeAt(spot: Spot, touched?: Touched): Inference {
    if (this.isLoose) return infer(spot, { except: this.except, touched });
    return { ...spot, inferred: [], suggestions: [] };
  }
}
