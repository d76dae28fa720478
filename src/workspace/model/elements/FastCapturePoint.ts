import type { PointsMaterial } from 'three';
import { ViewState } from '../../scene/enums.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import type { CapturePoint, ElementView } from '../../scene/types.ts';
import { vertexMaterial } from './PointElementBase.ts';
import { PointOnCurveElement } from './pointElements.ts';

/** A point that a drawing tool snaps to: where it would touch a curve, or where two curves cross. */
export class FastCapturePoint extends PointOnCurveElement implements CapturePoint {
  override pntType: PointOnCurveType = PointOnCurveType.FastCapture;
  captureType = 'default';
  captureRefs: ElementView[] = [];

  /** Crossings have no picture of their own, because the two curves show where they are. */
  override getSpriteMaterial(state: ViewState, work = this.work): PointsMaterial {
    const unseen = state === ViewState.Normal || this.captureType === 'intersection';
    return unseen ? vertexMaterial('hidden') : super.getSpriteMaterial(state, work);
  }

  override getRelatedElement(): ElementView[] {
    return this.captureRefs;
  }
}
