// Without a tool a tap selects in the sketch, and a drag moves what it has grabbed. Elsewhere a drag turns the model.
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { fromXoy } from '../../scene/sketchPlane/frame.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { ElementId, ElementView } from '../../scene/types.ts';
import { elementsAt } from '../inference/candidates.ts';
import { type Inference, infer } from '../inference/infer.ts';
import { linesOf, symbolsOf } from '../inference/showSuggestions.ts';
import { type Spot, spotAt } from '../pointer/Spot.ts';
import { PreviewLayer } from '../preview/PreviewLayer.ts';
import { sketchMarks } from '../session/sketchMarks.ts';
import { SketchDrag } from './SketchDrag.ts';

const { SNAPPOINT, POINT, POINTONCURVE, CURVE, DIMENSION, CONSTRAINT } = ElementType;
const { Start, End, Center } = PointOnCurveType;

const selectable = { types: [SNAPPOINT, POINT, POINTONCURVE, CURVE, DIMENSION, CONSTRAINT] };
const snappable = { types: [SNAPPOINT, POINT, POINTONCURVE, CURVE] };
/** These can be put onto something else. */
const loose: readonly number[] = [Start, End, Center];

class Grab {
  private readonly drag: SketchDrag;
  private readonly layer = new PreviewLayer();
  private readonly showMarks = sketchMarks.hide();
  /** What hangs on the dragged point comes with it: there is no snapping to that. */
  private readonly except: ReadonlySet<ElementId>;
  private readonly isLoose: boolean;
  private place?: Inference;

  constructor({ at, snap }: Spot, element: ElementView) {
    this.drag = new SketchDrag(element, snap, at);
    this.isLoose = loose.includes(snap);
    this.except = new Set([element.id, ...elementsAt(at)]);
  }

  move(event: GestureEvent): void {
    const spot = spotAt(event, { ...snappable, except: this.except });
    if (!spot) return;
    this.place = this.isLoose
      ? infer(spot, { except: this.except })
      : { ...spot, inferred: [], suggestions: [] };
    this.layer.show([linesOf(this.place)], symbolsOf(this.place));
    this.drag.move({ to: fromXoy(this.place.at) });
  }

  end(): void {
    this.layer.dispose();
    this.showMarks();
    if (this.place)
      this.drag.move({ to: fromXoy(this.place.at), last: { inferred: this.place.inferred[0] } });
  }
}

/** Until the result is called. */
export function selectInSketch(): () => void {
  let pressed: Spot | undefined;
  let grab: Grab | undefined;
  const letGo = () => {
    grab?.end();
    grab = undefined;
  };
  const select = (spot?: Spot) => {
    selectionManager.clearSelections();
    selectionManager.addSelectElement(spot?.touched);
    scene?.render();
  };
  const endClaim = claimGestures('tool', {
    press: event => {
      pressed = spotAt(event, selectable);
      const { element } = pressed ?? {};
      return element?.type === CURVE && sketchManager.getElementById(element.id) === element;
    },
    move: event => {
      if (event.isTap || !pressed?.element) return;
      grab ??= new Grab(pressed, pressed.element);
      grab.move(event);
    },
    lift: () => {
      if (grab) letGo();
      else select(pressed);
    },
    lost: letGo,
    tap: () => {
      select(pressed);
      return true;
    },
  });
  return () => {
    endClaim();
    letGo();
  };
}
