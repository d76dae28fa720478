// Without a tool a tap selects in the sketch, and a drag moves what it has grabbed. Elsewhere a drag turns the model.
import { runningCommand } from '../../commands/runningCommand.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType } from '../../scene/enums.ts';
import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import type { GestureEvent } from '../../scene/gestures/GestureTaker.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { viewEffectManager } from '../../scene/registry/viewEffectManager.ts';
import { loupe } from '../pointer/loupe.ts';
import { type Picked, pickAt, present } from '../pointer/Picked.ts';
import { curveForMiddle, type Spot, type Touches, touchedAt } from '../pointer/Spot.ts';
import { CurveGrab } from './CurveGrab.ts';
import { DimensionDrag, editDimension, isDimension } from './dimensions.ts';

const { SNAPPOINT, POINT, POINTONCURVE, CURVE, DIMENSION, CONSTRAINT } = ElementType;
const selectable: Touches = {
  types: [SNAPPOINT, POINT, POINTONCURVE, CURVE, DIMENSION, CONSTRAINT],
  roomy: true,
};

/** In pixels. Less than a tap may move: the user also corrects by a little. */
const firstStep = 8;

interface Grabbed {
  move(event: GestureEvent): void;
  end(): void;
}

/** Nothing for what can't be dragged: single points, and the model around the sketch. */
function grab(spot: Spot): Grabbed | undefined {
  const { element } = spot;
  if (isDimension(element)) return new DimensionDrag(element);
  return element?.type === CURVE ? new CurveGrab(spot, element) : undefined;
}

/** Highlights what a tap here would select. A constraint also shows its name. */
function pointOut(spot?: Spot): void {
  viewEffectManager.clearHighlights();
  viewEffectManager.addHighlightElement(spot && curveForMiddle(spot).touched);
  scene?.render();
}

/** Lets taps select and drags move what is drawn, until the returned function is called. */
export function selectInSketch(): () => void {
  let pressed: Spot | undefined;
  /** The kernel may make it anew before the finger lifts. */
  let picked: Picked | undefined;
  let start = { x: 0, y: 0 };
  let grabbed: Grabbed | undefined;
  const letGo = () => {
    pointOut();
    loupe.hide();
    grabbed?.end();
    grabbed = undefined;
  };
  const select = ({ ctrlKey }: GestureEvent) => {
    pointOut();
    const { element, touched } = (picked && present(picked)) ?? {};
    // Measuring goes on with what is selected.
    if (runningCommand.state.tool === 'Measure') selectionManager.toggleSelectElement(element);
    else {
      if (!ctrlKey) selectionManager.clearSelections();
      selectionManager.addSelectElement(touched, ctrlKey);
    }
    scene?.render();
    if (isDimension(pressed?.element)) editDimension(pressed.element);
  };
  const endClaim = claimGestures('tool', {
    press: event => {
      start = { x: event.clientX, y: event.clientY };
      pressed = touchedAt(event, selectable);
      picked = pressed && pickAt(curveForMiddle(pressed));
      pointOut(pressed);
      const { element, pointed } = pressed ?? {};
      const isDrawn = element && sketchManager.getElementById(element.id) === element;
      // Where the plane is seen from its edge, nothing can be dragged in it, and the finger turns the model.
      return Boolean(isDrawn && pointed) && (element?.type === CURVE || isDimension(element));
    },
    move: event => {
      const way = Math.hypot(event.clientX - start.x, event.clientY - start.y);
      if (pressed && way > firstStep && !grabbed) {
        pointOut();
        grabbed = grab(pressed);
      }
      if (!grabbed) return;
      if (event.pointerType === 'touch') loupe.show(event);
      grabbed.move(event);
    },
    lift: event => {
      if (grabbed) letGo();
      else select(event);
    },
    lost: letGo,
    pinch: () => {
      pointOut();
      return false;
    },
    hover: event => {
      pointOut(touchedAt(event, selectable));
      return true;
    },
    leave: () => pointOut(),
    tap: event => {
      select(event);
      return true;
    },
    target: event => touchedAt(event, selectable)?.touched ?? null,
  });
  const endBoxes = selectByBox();
  return () => {
    endClaim();
    endBoxes();
    letGo();
  };
}

/** A mouse that has grabbed nothing draws a box around what it selects. */
function selectByBox(): () => void {
  scene?.dragSelectHelper.setSelectTypes([CURVE, SNAPPOINT, POINT]);
  scene?.setDragSelectHelperEnable(true);
  return () => {
    scene?.setDragSelectHelperEnable(false);
    scene?.dragSelectHelper.clearSelectTypes();
  };
}
