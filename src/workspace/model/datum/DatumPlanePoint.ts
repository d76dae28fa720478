import type { PointsMaterial } from 'three';
import { ElementType, ViewState } from '../../scene/enums.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { PointElementBase, vertexMaterial } from '../elements/PointElementBase.ts';

/** A corner of a datum plane. */
export class DatumPlanePoint extends PointElementBase {
  override type: ElementType = ElementType.DATUMPLANEPOINT;
  readonly datumPlaneRef: Element;
  readonly index: number;

  constructor(plane: Element, index: number) {
    super();
    this.datumPlaneRef = plane;
    this.index = index;
    this.id = `${plane.id}_${index}`;
  }

  override getSpriteMaterial(state: ViewState): PointsMaterial {
    return vertexMaterial(state === ViewState.Highlight ? 'highlight' : 'selected');
  }
}
