// Without a tool a tap selects in the sketch.

import { scene } from '../../scene/currentScene.ts';
import { claimGestures } from '../../scene/gestures/canvasGestures.ts';
import { selectionManager } from '../../scene/registry/selectionManager.ts';
import { spotAt } from './Spot.ts';

/** Until the result is called. */
export const selectInSketch = () =>
  claimGestures('tool', {
    tap: event => {
      const touched = spotAt(event)?.touched;
      selectionManager.clearSelections();
      selectionManager.addSelectElement(touched);
      scene?.render();
      return true;
    },
  });
