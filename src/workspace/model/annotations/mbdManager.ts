import { elementManager } from '../../scene/registry/elementManager.ts';
import type { ElementId, EntityId } from '../../scene/types.ts';
import { DimensionElement } from './DimensionElement.ts';

/** The dimensions and labels among the elements of the part. */
export const mbdManager = {
  get3dElementById(id: ElementId): DimensionElement | null {
    const element = elementManager.getElement(id);
    return element instanceof DimensionElement ? element : null;
  },

  getElementsByEntity: (id: EntityId): DimensionElement[] =>
    elementManager.getElementsByEntity(id).filter(element => element instanceof DimensionElement),
};
