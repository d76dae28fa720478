/*
 * Draws a sketch curve or space curve as wide lines with pickable points, and tells which of those
 * points a pick means. `takeRecords` turns records into geometries, and `buildObject3d` makes
 * lines and points from them, so it has to run second. `params` and `work` are shared by both
 * halves: they decide which points exist and which material `getLineMaterial` returns. A second
 * object, made on first demand and kept in `viewObj`, shows the curve in the look of a state and
 * uses the geometry of the built line.
 */
import { BufferAttribute, BufferGeometry, Group, Matrix4, Vector3 } from 'three';
import type { LineMaterial } from 'three/addons/lines/LineMaterial.js';
import type { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { ElementType, GeomType, ViewState } from '../../scene/enums.ts';
import { DashedWideLineMaterial } from '../../scene/materials/dashedLines.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { Element } from '../../scene/registry/Element.ts';
import { isEllipseSplitPoint, PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { getCurDistol } from '../../scene/sketchPlane/tolerances.ts';
import type { ElementParams, Triple } from '../../scene/types.ts';
import { type DisplayRecord, positionsOf } from '../body/displayRecords.ts';
import { generateEdgeIndex } from '../body/indexBuffers.ts';
import { Line2Edge } from './Line2Edge.ts';
import { PointOnCurveElement } from './pointElements.ts';

const { Start, End, Middle, Center, OnCurve, EllipseSplitPoint1 } = PointOnCurveType;
const { LINE, CIRCLE, ARC, ELLIPSE, ELLIPSEARC } = GeomType;

/** In the order in which the service lists their states. */
const ends: readonly PointOnCurveType[] = [Start, End, Center];

export interface CurveParams extends ElementParams {
  startAngle?: number;
  endAngle?: number;
  majorRadius?: number;
  majorAxis?: Triple;
  minorRadius?: number;
  minorAxis?: Triple;
  /** The four points that quarter an ellipse, three numbers each. */
  splitPnts?: readonly number[];
  /** A construction curve: drawn dashed. */
  reference?: boolean;
  /** How the solver marks it: 0 fixed, 1 normal, 2 over-constrained, from 3 on an error. */
  status?: number;
  /** The same for its points: start, end, centre, quarter points. */
  snapStatus?: readonly number[];
  geoIndex?: number;
  dimensionIds?: readonly number[];
  logicIds?: readonly number[];
}

/**
 * The position has already been taken through the matrix, so it can be measured directly against a
 * pick.
 */
export type PointCandidate = readonly [type: PointOnCurveType, at: Vector3];

/** A curve of a sketch or a curve in space. `work`, `reference` and `status` are to be set before the build. */
export class CurveElement extends Element {
  override type: ElementType = ElementType.CURVE;
  declare params: CurveParams;
  /** Belongs to the sketch that is edited. */
  work = false;
  /**
   * Its length supplies the number in the next point's id, so taking entries out could give two
   * points the same id.
   */
  curvePoints: PointOnCurveElement[] = [];
  /**
   * With several shapes this ends up as the line of the last one, and the view object is made from
   * that one alone.
   */
  line: Line2Edge | null = null;
  dotLine: Line2Edge | null = null;
  /** One geometry for each record. */
  shapes: readonly BufferGeometry[] = [];

  /**
   * The form of the geometry depends on `params.reference` at this moment, so the flag has to be
   * set even before the records are taken.
   */
  override takeRecords(records: readonly DisplayRecord[]): void {
    this.shapes = records.map(record => this.lineGeometry(record));
  }

  override buildObject3d(): void {
    const group = new Group();
    // Set before the points are built, because `buildCurvePoint` adds each point's object to
    // `this.display`.
    this.display = group;
    const material = this.getLineMaterial(ViewState.Normal);
    for (const shape of this.shapes) {
      this.line = new Line2Edge(shape, material);
      group.add(this.line);
      if (this.isDark) group.add(rimOf(this.line));
      if (!this.params.reference) continue;
      // Lies on the same points as the first line and draws the other half of the dashed look.
      this.dotLine = this.makeDotLine(this.line);
      group.add(this.dotLine);
    }
    this.buildCurvePoints();
    group.elementRef = this;
  }

  /**
   * Decides about the rim at build time: a later `setStatus` or `setWorkMode` neither adds nor
   * removes one. A missing status doesn't count as 0.
   */
  private get isDark(): boolean {
    return this.work && this.params.status === 0;
  }

  /**
   * Closed curves get no start or end, and a middle is built just for lines and arcs. An ellipse
   * arc with all its data gives centre, start, end and four quarter points, so seven points with
   * ids from `_0` to `_6`.
   */
  buildCurvePoints(): void {
    const { type, centerPoint, startPoint, endPoint, middlePoint } = this.params;
    if (centerPoint) this.buildCurvePoint(centerPoint, Center);
    if (type !== CIRCLE && type !== ELLIPSE) {
      if (startPoint) this.buildCurvePoint(startPoint, Start);
      if (endPoint) this.buildCurvePoint(endPoint, End);
    }
    if ((type === LINE || type === ARC) && middlePoint) this.buildCurvePoint(middlePoint, Middle);
    for (const [kind, at] of this.splitPoints()) this.buildCurvePoint(at, kind);
  }

  /**
   * Without a list the point counts as normal (1), but a slot missing from an existing list reads
   * as 0. Quarter points follow the three ends: the third one has offset 2 and reads slot 3 + 2 =
   * 5. A kind outside `ends` has index -1 and also gives 0.
   */
  getSnapStatus({ pntType }: PointOnCurveElement): number {
    const { snapStatus } = this.params;
    if (!snapStatus) return 1;
    if (isEllipseSplitPoint(pntType)) return snapStatus[3 + pntType - EllipseSplitPoint1] ?? 0;
    return snapStatus[ends.indexOf(pntType)] ?? 0;
  }

  buildCurvePoint(position: Triple, type: PointOnCurveType, index?: number): PointOnCurveElement {
    const point = new PointOnCurveElement();
    point.id = `${this.id}_${this.curvePoints.length}`;
    point.elementRef = this;
    point.pntType = type;
    point.index = index;
    const { reference, snapStatus, status } = this.params;
    // Handed over before `buildObject3d`, because the sprite's material is chosen there. The point
    // shares the `snapStatus` list with the curve but holds its own copy of `status`, which the
    // curve's `setStatus` doesn't touch.
    Object.assign(point.params, { reference, snapStatus, status });
    point.work = this.work;
    this.curvePoints.push(point);
    point.params.position.set(...position);
    point.buildObject3d();
    if (point.display) this.display?.add(point.display);
    return point;
  }

  /** Which of its points a pick means. If two are equally near, it is the first in the list. */
  getPickPointType(point: Vector3, matrix = new Matrix4()): PointOnCurveType {
    const { type, startPoint, middlePoint, endPoint, centerPoint } = this.params;
    const startAndEnd: Candidate[] = [
      [Start, startPoint],
      [End, endPoint],
    ];
    // The order decides ties, and the kinds depend on the curve: a circle offers no start or end,
    // and an ellipse offers its quarter points instead of a middle.
    const candidates: Candidate[] =
      type === CIRCLE
        ? [
            [Middle, middlePoint],
            [Center, centerPoint],
          ]
        : type === ELLIPSE || type === ELLIPSEARC
          ? [[Center, centerPoint], ...(type === ELLIPSEARC ? startAndEnd : []), ...this.splitPoints()]
          : [[Start, startPoint], [Middle, middlePoint], [End, endPoint], ...only(type === ARC, centerPoint)];
    // Points without a position drop out here, so the search sees real coordinates only.
    const placed = candidates.flatMap(([kind, at]) => (at ? [this.getCurvePoint(at, kind, matrix)] : []));
    return this.getMinDisPointType(point, placed, getCurDistol());
  }

  getCurvePoint(position: Triple, type: PointOnCurveType, matrix: Matrix4): PointCandidate {
    return [type, new Vector3(...position).applyMatrix4(matrix)];
  }

  /**
   * The tolerance is the first distance to beat, so a candidate exactly that far away doesn't
   * count and an empty list gives `OnCurve`. With a tolerance of 5 and distances 6, 3 and 3, the
   * first is too far, the second wins, and the third isn't nearer and changes nothing.
   */
  getMinDisPointType(
    point: Vector3,
    candidates: readonly PointCandidate[],
    tolerance: number,
  ): PointOnCurveType {
    let [nearest, distance]: [PointOnCurveType, number] = [OnCurve, tolerance];
    for (const [type, at] of candidates) {
      const own = at.distanceTo(point);
      if (own < distance) [nearest, distance] = [type, own];
    }
    return nearest;
  }

  /**
   * Gives a new vector in the curve's own coordinates, with no matrix applied. A kind that isn't
   * found or has no position gives the origin, because `Vector3` without arguments is zero.
   */
  getSnapPoint(type: PointOnCurveType): Vector3 {
    const { startPoint, endPoint, middlePoint, centerPoint } = this.params;
    const points: Candidate[] = [
      [Start, startPoint],
      [End, endPoint],
      [Middle, middlePoint],
      [Center, centerPoint],
    ];
    return new Vector3(...(points.find(([kind]) => kind === type)?.[1] ?? []));
  }

  override getViewObj(): Group {
    const made = this.viewObj as Group | null;
    if (made) return made;
    const copy = new Group();
    // `showLook` relies on this order: the first child takes the plain look and the second the
    // dotted one.
    const lines = this.params.reference ? [this.makeEdge2(), this.makeEdge2()] : [this.makeEdge2()];
    for (const line of lines) if (line) copy.add(line);
    this.viewObj = copy;
    this.showLook(ViewState.Selected);
    return copy;
  }

  /**
   * A curve that was never emphasized has nothing to reset, so the normal state doesn't create a
   * view object.
   */
  override updateViewObj(state: ViewState): void {
    if (state === ViewState.Normal && !this.viewObj) return;
    this.getViewObj();
    this.showLook(state);
  }

  /** The points that belong to the whole curve rather than to its ends. */
  getRelatedElement(): PointOnCurveElement[] {
    const { type } = this.params;
    const ofKind = (wanted: (type: PointOnCurveType) => boolean) =>
      this.curvePoints.filter(({ pntType }) => wanted(pntType));
    if (type === ARC || type === CIRCLE) return ofKind(kind => kind === Center);
    if (this.work && (type === ELLIPSE || type === ELLIPSEARC))
      return ofKind(kind => kind === Center || isEllipseSplitPoint(kind));
    return [];
  }

  /**
   * The checks run by priority: preview ignores `reference`, an emphasized state hides the
   * solver's mark, and that mark shows only while the sketch is edited. A status of 5 is cut to 3
   * and gives 'error'; a missing one counts as 1 and gives 'normal'.
   */
  getLineMaterial(state: ViewState): LineMaterial {
    const { reference, status = 1 } = this.params;
    const look = (key: Look) =>
      reference
        ? materialStore.getMaterial('ReferenceMaterials', key)
        : materialStore.getMaterial('SketchCurveMaterials', key);
    if (state === ViewState.Preview) return materialStore.getMaterial('SketchCurveMaterials', 'preview');
    const emphasis = emphasized[state];
    if (emphasis) return look(emphasis);
    return look(this.work ? (verdicts[Math.min(status, 3)] ?? 'normal') : 'outwork');
  }

  makeEdge2(): LineSegments2 | undefined {
    return this.line?.getDisplayObj();
  }

  /**
   * Starts from the thin line's geometry, because the `Line2Edge` constructor does the conversion
   * to a wide one itself.
   */
  makeDotLine(line: Line2Edge): Line2Edge {
    return new Line2Edge(line.line.geometry, dotted(line.material));
  }

  setStatus(status: number): void {
    this.params.status = status;
  }

  /**
   * Lines already built keep their material, because nothing here asks `getLineMaterial` again.
   */
  setWorkMode(flag: boolean): void {
    this.work = flag;
    for (const point of this.curvePoints) point.setWorkMode(flag);
  }

  /** Dashes need a line of points. Segments with an index have no length to measure them along. */
  private lineGeometry(record: DisplayRecord): BufferGeometry {
    // Copied, because a view would keep the whole message in memory.
    const position = positionsOf(record).slice();
    const geometry = new BufferGeometry().setAttribute('position', new BufferAttribute(position, 3));
    // The argument is one less than the number of points: 12 coordinates are 4 points, which have
    // 3 gaps between neighbours.
    return this.params.reference ? geometry : geometry.setIndex(generateEdgeIndex(position.length / 3 - 1));
  }

  private splitPoints(): [PointOnCurveType, Triple][] {
    const { type, splitPnts } = this.params;
    // Any length other than 12 counts as no quarter points, so the slices below can't come out
    // short. For `i` = 2 the slice takes numbers 6 to 8.
    if ((type !== ELLIPSE && type !== ELLIPSEARC) || splitPnts?.length !== 12) return [];
    return [0, 1, 2, 3].map(i => [
      (EllipseSplitPoint1 + i) as PointOnCurveType,
      splitPnts.slice(3 * i, 3 * i + 3) as unknown as Triple,
    ]);
  }

  private showLook(state: ViewState): void {
    const [line, second] = (this.viewObj?.children ?? []) as LineSegments2[];
    // Has to come before the second line, whose material is derived from this one.
    if (line) line.material = this.getLineMaterial(state);
    if (line && second) second.material = dotted(line.material);
  }
}

/** Lies under all curves, and no tap hits it. */
const rimOf = (line: Line2Edge) =>
  Object.assign(line.getDisplayObj(materialStore.getMaterial('Edge2Materials', 'rim')), {
    renderOrder: -1,
    raycast() {},
  });

type Candidate = readonly [PointOnCurveType, Triple | undefined];

const only = (wanted: boolean, center: Triple | undefined): Candidate[] => (wanted ? [[Center, center]] : []);

/**
 * A material that isn't dashed is returned as it is, so both lines then look the same.
 */
const dotted = (material: LineMaterial) =>
  material instanceof DashedWideLineMaterial ? material.getDotLineMaterial() : material;

type Look =
  'fix' | 'normal' | 'over' | 'error' | 'outwork' | 'highlight' | 'select' | 'refHighlight' | 'refSelected';

/**
 * The position in the list is the solver's status, so the order must not change.
 */
const verdicts: readonly Look[] = ['fix', 'normal', 'over', 'error'];

/**
 * States left out here fall through to the look for the solver's status.
 */
const emphasized: Partial<Record<ViewState, Look>> = {
  [ViewState.Highlight]: 'highlight',
  [ViewState.RelatedHighlight]: 'highlight',
  [ViewState.Selected]: 'select',
  [ViewState.RefHighlight]: 'refHighlight',
  [ViewState.RefSelected]: 'refSelected',
};
