import type { PointsMaterial, Vector3 } from 'three';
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

  setPosition(position: Vector3): void {
    this.params.position.copy(position);
    for (const object of [this.display, this.viewObj]) {
      if (!object) continue;
      object.children[0]?.position.copy(position);
      object.updateMatrixWorld();
    }
  }

  override getSpriteMaterial(state: ViewState): PointsMaterial {
    return vertexMaterial(state === ViewState.Highlight ? 'highlight' : 'selected');
  }
}
