import type { ElementId } from '../types.ts';
import type { Element } from './Element.ts';
import { elementManager } from './elementManager.ts';
import { sketchManager } from './sketchManager.ts';

/** An element of the open sketch or else of the model, as the kernel's last answer has made it. */
export const elementNow = (id: ElementId): Element | null | undefined =>
  sketchManager.getElementById(id) ?? elementManager.getElement(id);
