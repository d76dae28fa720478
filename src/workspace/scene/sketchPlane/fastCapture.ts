import { type Object3D, Vector3 } from 'three';
import { GeomType } from '../enums.ts';
import { modelServices } from '../modelServices.ts';
import { sketchManager } from '../registry/sketchManager.ts';
import { sceneAccess } from '../sceneAccess.ts';
import type { CapturePoint, ElementView } from '../types.ts';
import { fromXoy, toXoy } from './frame.ts';
import { computPerpendPnt, computTangentPnts, isSamePoint } from './lines.ts';
import { isPntOnArc } from './membership.ts';
import { PointFilterType, pointPickFilter } from './pointPickFilter.ts';

/** Snap targets beside the drawn geometry: where curves cross, and where a line or circle would touch a curve. */
export class SketchFastCapture {
  tangentPointList: CapturePoint[] = [];
  /** Found by picking, never shown. */
  intersectPointList: CapturePoint[] = [];
  intersectEnabled = false;

  getFastCapturePoint(): CapturePoint[] {
    return [...this.tangentPointList, ...this.intersectPointList];
  }

  /** Not called yet. */
  getFastCapturePointObj(): Object3D[] {
    return this.getFastCapturePoint().flatMap(point => point.obj3d ?? []);
  }

  setIntersectEnabled(flag: boolean): void {
    this.intersectEnabled = flag;
  }

  /**
   * Shows where a line from the point, or a circle around it, touches the sketch's curves. The drawing tools infer that
   * under the finger; not called yet: for one that lets the user choose.
   */
  tangentFastCapture(point: Vector3, byCenter = false): void {
    this.clearTangent();
    for (const element of sketchManager.elementMap.values()) {
      if (byCenter) this.buildTangentPointByCenter(point, element);
      else this.buildTangentPoint(point, element);
    }
    sceneAccess?.updateMatrixWorld();
    sceneAccess?.render();
  }

  buildTangentPoint(point: Vector3, element: ElementView): void {
    const { type, centerPoint, radius } = element.params;
    if (!isRound(type) || !centerPoint || !radius) return;
    for (const touch of computTangentPnts(toXoy(point), toXoy(new Vector3(...centerPoint)), radius)) {
      this.addTangent(fromXoy(touch), element);
    }
  }

  /**
   * A circle around the point touches another circle at its far and near side, and a line at the foot of the
   * perpendicular.
   */
  buildTangentPointByCenter(point: Vector3, element: ElementView): void {
    const { type, centerPoint, radius, startPoint, endPoint } = element.params;
    if (isRound(type) && centerPoint && radius) {
      const centre = new Vector3(...centerPoint);
      const across = centre.clone().sub(point).normalize().multiplyScalar(radius);
      for (const touch of [centre.clone().add(across), centre.clone().sub(across)]) {
        if (!isSamePoint([point], touch)) this.addTangent(touch, element);
      }
    } else if (type === GeomType.LINE && startPoint && endPoint) {
      const start = new Vector3(...startPoint);
      const foot = computPerpendPnt(start, new Vector3(...endPoint).sub(start), point);
      const { curvePoints = [] } = element as { curvePoints?: readonly ElementView[] };
      const ownPoints = curvePoints.flatMap(({ params }) => params.position ?? []);
      if (!isSamePoint(ownPoints, foot)) this.addTangent(foot, element);
    }
  }

  buildIntersectPoint(point: Vector3, refs: ElementView[] = []): CapturePoint {
    const capture = buildCapturePoint(point, PointFilterType.INTERSECT, refs);
    this.intersectPointList.push(capture);
    return capture;
  }

  clearTangent(): void {
    for (const { obj3d } of this.tangentPointList) if (obj3d) sceneAccess?.entityGroup.remove(obj3d);
    this.tangentPointList = [];
  }

  clearIntersectPoint(): void {
    this.intersectPointList = [];
  }

  reset(): void {
    this.clearTangent();
    this.clearIntersectPoint();
    this.intersectEnabled = false;
    sceneAccess?.render();
  }

  private addTangent(point: Vector3, element: ElementView): void {
    if (element.params.type === GeomType.ARC && !isPntOnArc(point, element)) return;
    const capture = buildCapturePoint(point, PointFilterType.TANGENT, [element]);
    if (capture.obj3d) sceneAccess?.entityGroup.add(capture.obj3d);
    this.tangentPointList.push(capture);
  }
}

const isRound = (type: GeomType | undefined) => type === GeomType.CIRCLE || type === GeomType.ARC;

function buildCapturePoint(point: Vector3, type: PointFilterType, refs: ElementView[]): CapturePoint {
  const capture = modelServices.createCapturePoint();
  capture.setWorkMode(true);
  capture.captureType = type;
  capture.captureRefs = refs;
  capture.params.position = point.clone();
  capture.buildObject3d();
  return capture;
}

export const sketchFastCapture = new SketchFastCapture();

export function intersectEnabled(): boolean {
  return (
    sketchFastCapture.intersectEnabled && pointPickFilter.filterTypes.includes(PointFilterType.INTERSECT)
  );
}
