/*
 * Holds the polylines of a body's edge, tests rays against them, and tells which end or middle a
 * pick means. `takeRecords` has to come before `buildObject3d`, which makes nothing without lines.
 * The highlighted copy is a separate wide line in `viewObj`, made on first demand and then given a
 * new material for each state that has a look.
 */
import { Matrix4, type Ray, Vector3 } from 'three';
import type { LineMaterial } from 'three/addons/lines/LineMaterial.js';
import type { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { ElementType, type RenderMode, ViewState } from '../../scene/enums.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { Element } from '../../scene/registry/Element.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { getCurDistol } from '../../scene/sketchPlane/tolerances.ts';
import type { Triple } from '../../scene/types.ts';
import type { DisplayRecord } from '../body/displayRecords.ts';
import { Polyline } from '../body/Polyline.ts';
import { edgeLook } from './edgeLooks.ts';
import { Line2Edge } from './Line2Edge.ts';
import { PointOnCurveElement } from './pointElements.ts';
import { thinLines } from './thinLines.ts';

const { Start, Middle, End, OnCurve } = PointOnCurveType;

// Kept for reuse, because picking asks every edge near the finger.
const points = { start: new Vector3(), middle: new Vector3(), end: new Vector3() };
/**
 * Shared as the default of every pick, so nobody may write to it.
 */
const identity = new Matrix4();
const none: readonly never[] = [];

/** An edge of a body. The body draws it; its own display object is what a tap tests. */
export class EdgeElement extends Element {
  override piece = true;
  override type: ElementType = ElementType.EDGE;
  lines: readonly Polyline[] = none;
  /** At most the middle point, made when somebody looks for points on the edge. */
  curvePoints: readonly PointOnCurveElement[] = none;

  get points(): readonly Float32Array[] {
    return this.lines.map(({ position }) => position);
  }

  isNear(ray: Ray, distance: number): boolean {
    return this.lines.some(line => line.isNear(ray, distance));
  }

  override takeRecords(records: readonly DisplayRecord[]): void {
    this.lines = records.map(record => new Polyline(record));
  }

  /**
   * Can be called again without harm: an existing display object stays, and an edge without lines
   * gets none.
   */
  override buildObject3d(renderMode?: RenderMode): void {
    if (!this.display && this.lines.length > 0) this.display = thinLines(this, this.lines, renderMode);
  }

  /** Which of its points a pick means. If two are equally near, it is the later one of start, middle and end. */
  getPickPointType(point: Vector3, matrix: Matrix4 = identity): PointOnCurveType {
    const { startPoint, middlePoint, endPoint } = this.params;
    const start = distance(point, startPoint, matrix, points.start);
    const middle = distance(point, middlePoint, matrix, points.middle);
    const end = distance(point, endPoint, matrix, points.end);
    // Written as a negation so that a distance that isn't a number also ends in `OnCurve`. Missing
    // points are infinitely far away and fail the test too.
    if (!(Math.min(start, middle, end) < getCurDistol())) return OnCurve;
    // Strict comparisons settle the ties. Distances 1, 4 and 1 give `End`, because start isn't
    // smaller than end; 2, 2 and 3 give `Middle`.
    if (start < middle) return start < end ? Start : End;
    return middle < end ? Middle : End;
  }

  /**
   * No matrix is applied. Another kind, or a point the edge lacks, gives the origin.
   */
  getSnapPoint(type: PointOnCurveType): Vector3 {
    const { startPoint, middlePoint, endPoint } = this.params;
    const at =
      type === Start ? startPoint : type === Middle ? middlePoint : type === End ? endPoint : undefined;
    return new Vector3(...(at ?? []));
  }

  /**
   * Undefined for a state without a look; the view methods then keep the material they have.
   */
  getLineMaterial(state: ViewState): LineMaterial | undefined {
    const key = edgeLook(state);
    return key && materialStore.getMaterial('Edge2Materials', key);
  }

  override getViewObj(): LineSegments2 {
    const made = this.viewObj as LineSegments2 | null;
    if (made) return made;
    const copy = this.makeEdge2();
    copy.material = this.getLineMaterial(ViewState.Selected) ?? copy.material;
    this.viewObj = copy;
    return copy;
  }

  /**
   * Going back to normal needs no copy if none was ever shown.
   */
  override updateViewObj(state: ViewState): void {
    if (state === ViewState.Normal && !this.viewObj) return;
    const copy = this.getViewObj();
    copy.material = this.getLineMaterial(state) ?? copy.material;
  }

  /**
   * Uses the first polyline alone and converts it to a new wide geometry on each call. Without
   * lines, the defaults of `Line2Edge` step in and give an empty line.
   */
  makeEdge2(): LineSegments2 {
    const material = this.getLineMaterial(ViewState.Normal);
    return new Line2Edge(this.lines[0]?.geometry, material).getDisplayObj();
  }

  /**
   * Returns the point only from the call that makes it. Later calls give undefined, as does an
   * edge without a middle, so a caller can't use the result to look the point up.
   */
  buildMiddlePoint(): PointOnCurveElement | undefined {
    const { middlePoint } = this.params;
    if (this.curvePoints.length > 0 || !middlePoint) return undefined;
    const middle = new PointOnCurveElement();
    middle.id = `${this.id}_${this.curvePoints.length}`;
    middle.elementRef = this;
    middle.pntType = Middle;
    middle.params.position.set(...middlePoint);
    middle.buildObject3d();
    this.curvePoints = [middle];
    if (middle.obj3d) this.obj3d?.add(middle.obj3d);
    return middle;
  }
}

/**
 * A missing point is infinitely far away and so can't be the nearest. `scratch` is overwritten,
 * which spares a new vector for each measurement.
 */
function distance(from: Vector3, to: Triple | undefined, matrix: Matrix4, scratch: Vector3): number {
  return to
    ? scratch
        .set(...to)
        .applyMatrix4(matrix)
        .distanceTo(from)
    : Number.POSITIVE_INFINITY;
}
