import type { ElementId } from '../types.ts';
import type { Element } from './Element.ts';
import { elementManager } from './elementManager.ts';
import { sketchManager } from './sketchManager.ts';

/**
 * An element of the open sketch or else of the model, as the kernel's last answer has made it. The model still has the sketch as it
 * was when it was last finished: what has been deleted in it since is gone, and nothing new may be bound to it.
 */
export function elementNow(id: ElementId): Element | undefined {
  const { sketchFeature } = sketchManager;
  const drawn = sketchManager.getElementById(id);
  const element = drawn ?? elementManager.getElement(id);
  return drawn || !sketchFeature || element?.hi !== sketchFeature.id ? element : undefined;
}
