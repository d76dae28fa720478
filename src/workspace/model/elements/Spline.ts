import { BufferGeometry, Group, Line, Matrix4, type Points, type Ray, Vector3 } from 'three';
import { LineSegments2 } from 'three/addons/lines/LineSegments2.js';
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { plainNumbers } from '../../../modeldata/reader/tokens.ts';
import { ElementType, GeomType, type RenderMode } from '../../scene/enums.ts';
import { LineGeometry } from '../../scene/LineGeometry.ts';
import { materialStore } from '../../scene/materials/materialStore.ts';
import { placementMatrix } from '../../scene/placement.ts';
import { PointOnCurveType } from '../../scene/sketchPlane/pointTypes.ts';
import { getCurDistol } from '../../scene/sketchPlane/tolerances.ts';
import type { Triple } from '../../scene/types.ts';
import type { DisplayRecord } from '../body/displayRecords.ts';
import { Polyline } from '../body/Polyline.ts';
import { CurveElement, type CurveParams } from './CurveElement.ts';
import { Line2Edge } from './Line2Edge.ts';
import type { PointOnCurveElement } from './pointElements.ts';
import { thinLines } from './thinLines.ts';

const { Start, End, Middle, OnCurve, SplineStartDir, SplineEndDir, Interpolation, Control } =
  PointOnCurveType;

export interface SplineParams extends CurveParams {
  /** Three numbers a point. */
  intpPnts?: readonly number[];
  ctrlPnts?: readonly number[];
  /** The tangents at its ends: direction and length. */
  handleDatas?: { ST?: Triple; SL?: number; ET?: Triple; EL?: number };
}

/** A curve through points or towards control points. As an edge of a body it is drawn and picked with the body. */
export class Spline extends CurveElement {
  declare params: SplineParams;
  lines: Polyline[] = [];
  /** Where the sketch tools picked it last. */
  pickPnt = new Vector3();
  startHandlePnt: Points | null = null;
  endHandlePnt: Points | null = null;
  interpolationPnts: Points[] = [];

  get points(): readonly Float32Array[] {
    return this.lines.map(({ position }) => position);
  }

  isNear(ray: Ray, distance: number): boolean {
    return this.lines.some(line => line.isNear(ray, distance));
  }

  override takeRecords(records: readonly DisplayRecord[]): void {
    if (this.piece) this.lines = records.map(record => new Polyline(record));
    else super.takeRecords(records);
  }

  override buildObject3d(renderMode?: RenderMode): void {
    if (this.display) return;
    if (!this.piece) {
      super.buildObject3d();
      this.buildDirLine();
    } else if (this.lines.length > 0) {
      this.display = thinLines(this, this.lines, renderMode);
    }
  }

  override buildCurvePoints(): void {
    if (this.type !== ElementType.CURVE) return;
    const handles = this.handles();
    const points = this.definingPoints();
    const last = points.length - 1;
    if (!handles) {
      if (!this.work || last < 1) super.buildCurvePoints();
      // The user takes hold of the curve by its control points.
      else
        for (const [i, at] of points.entries())
          this.buildCurvePoint(at.toArray(), i === 0 ? Start : i === last ? End : Control, i);
      return;
    }
    this.startHandlePnt = spriteOf(this.buildCurvePoint(handles.start.toArray(), SplineStartDir, 0));
    this.interpolationPnts = points.flatMap((at, i) => {
      const type = i === 0 ? Start : i === last ? End : Interpolation;
      return spriteOf(this.buildCurvePoint(at.toArray(), type, i + 1)) ?? [];
    });
    this.endHandlePnt = spriteOf(
      this.buildCurvePoint(handles.end.toArray(), SplineEndDir, points.length + 1),
    );
  }

  /** The lines from its ends to the tangent handles, or from one control point to the next. */
  buildDirLine(): void {
    if (this.work && !this.interpolates) {
      const polygon = new Line2Edge(
        new BufferGeometry().setFromPoints(this.definingPoints()),
        materialStore.getMaterial('ReferenceMaterials', 'ctrlpDashLine'),
      );
      polygon.name = 'dashHandleLine';
      this.display?.add(polygon);
    }
    const handles = this.handles();
    const { startPoint, endPoint } = this.params;
    if (!handles || !startPoint || !endPoint) return;
    const ends = [
      [new Vector3(...startPoint), handles.start],
      [new Vector3(...endPoint), handles.end],
    ];
    for (const points of ends) {
      const material = materialStore.getMaterial('SketchCurveMaterials', 'intpDirLine');
      const line = new Line(new BufferGeometry().setFromPoints(points), material);
      line.name = 'handleLine';
      this.display?.add(line.computeLineDistances());
    }
  }

  buildPreviewObject3d(record: Node<'PreviewDataMessage'>): void {
    const material = materialStore.getMaterial('SketchCurveMaterials', 'preview');
    const group = new Group();
    const places = ModelDataReader.getMatrixObjMatrixDataArray(record) ?? [];
    for (const piece of ModelDataReader.getDObjArray(record) ?? []) {
      const positions = plainNumbers(ModelDataReader.getVArray(piece) ?? []);
      const corners = [...(ModelDataReader.getIArray(piece) ?? [])];
      const geometry = new LineGeometry().setPositionsSegmented(
        corners.flatMap(i => [0, 1, 2].map(axis => positions[3 * i + axis] ?? 0)),
      );
      const line = () => new LineSegments2(geometry, material).computeLineDistances();
      group.add(line());
      for (const numbers of places) {
        const placed = new Group().add(line());
        placed.applyMatrix4(placementMatrix(numbers));
        group.add(placed);
      }
    }
    group.elementRef = this;
    this.display = group;
  }

  /** The service lists the states in the order of the points, handles included. A state of 0 says nothing here. */
  override getSnapStatus({ index = 0 }: PointOnCurveElement): number {
    return this.params.snapStatus?.[index] || 1;
  }

  override getSnapPoint(type: PointOnCurveType): Vector3 {
    const { startPoint, endPoint } = this.params;
    if (startPoint && type === SplineStartDir) return this.startHandle();
    if (endPoint && type === SplineEndDir) return this.endHandle();
    return [Start, End, Middle].some(own => own === type) ? super.getSnapPoint(type) : new Vector3();
  }

  override getPickPointType(point: Vector3, matrix = new Matrix4()): PointOnCurveType {
    const tolerance = getCurDistol();
    const { startPoint, endPoint } = this.params;
    const reach = (at: Triple | undefined) =>
      at ? new Vector3(...at).applyMatrix4(matrix).distanceTo(point) : Number.POSITIVE_INFINITY;
    const [start, end] = [reach(startPoint), reach(endPoint)];
    const nearest = Math.min(start, end);
    const found = nearest < tolerance ? (start < end ? Start : End) : OnCurve;
    if (!this.work) return found;

    const limit = Math.min(nearest, tolerance);
    const handles = this.handles();
    if (handles) {
      const candidates = [
        [SplineStartDir, handles.start] as const,
        [SplineEndDir, handles.end] as const,
        ...pointsOf(this.params.intpPnts).map(at => [Interpolation, at] as const),
      ];
      const nearer = this.getMinDisPointType(point, candidates, limit);
      return nearer === OnCurve ? found : nearer;
    }
    // The sketch tools then ask which control point it is.
    return pointsOf(this.params.ctrlPnts).some(at => at.distanceTo(point) < limit) ? Interpolation : found;
  }

  /** Not called yet. */
  getPickPointByIndex(index: number): Vector3 {
    return this.definingPoints()[index] ?? new Vector3();
  }

  /** -1 when none is near enough. */
  getPickPointIndex(point: Vector3): number {
    let [nearest, distance] = [-1, getCurDistol()];
    for (const [i, at] of this.definingPoints().entries()) {
      const own = at.distanceTo(point);
      if (own < distance) [nearest, distance] = [i, own];
    }
    return nearest;
  }

  override makeEdge2(): LineSegments2 {
    if (this.line) return this.line.getDisplayObj();
    return new Line2Edge(this.lines[0]?.geometry, this.getLineMaterial(this.viewState)).getDisplayObj();
  }

  private get interpolates(): boolean {
    return this.params.type === GeomType.INTERPOLATIONNURBSCURVE;
  }

  private definingPoints(): Vector3[] {
    return pointsOf(this.interpolates ? this.params.intpPnts : this.params.ctrlPnts);
  }

  /** The ends of the tangents, which only the edited sketch shows. */
  private handles(): { start: Vector3; end: Vector3 } | undefined {
    if (!this.work || !this.interpolates) return undefined;
    return { start: this.startHandle(), end: this.endHandle() };
  }

  private startHandle(): Vector3 {
    const { startPoint = [0, 0, 0], handleDatas = {} } = this.params;
    return tangentEnd(startPoint, handleDatas.ST, handleDatas.SL);
  }

  private endHandle(): Vector3 {
    const { endPoint = [0, 0, 0], handleDatas = {} } = this.params;
    return tangentEnd(endPoint, handleDatas.ET, -(handleDatas.EL ?? 0));
  }
}

const tangentEnd = (from: Triple, direction: Triple = [0, 0, 0], length = 0) =>
  new Vector3(...direction)
    .normalize()
    .multiplyScalar(length)
    .add(new Vector3(...from));

function pointsOf(numbers: readonly number[] = []): Vector3[] {
  return Array.from({ length: Math.floor(numbers.length / 3) }, (_, i) =>
    new Vector3().fromArray(numbers, 3 * i),
  );
}

const spriteOf = ({ display }: PointOnCurveElement) => (display?.children[0] as Points | undefined) ?? null;
