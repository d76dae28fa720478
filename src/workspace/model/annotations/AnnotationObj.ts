import {
  Box3,
  Color,
  Group,
  type Intersection,
  Line3,
  Matrix4,
  Plane,
  Ray,
  type Raycaster,
  Vector3,
} from 'three';
import { scene } from '../../scene/currentScene.ts';
import type { Dash } from '../../scene/text/inkMaterials.ts';
import type { RayHit } from '../../scene/types.ts';
import { annotationLayer, type Look } from './annotationLayer.ts';
import { ArrowKind } from './arrows.ts';
import { type DrawingRecord, pointsOf } from './DimensionParams.ts';
import type { Draw } from './drawings/Drawing.ts';
import { drawingOf, isLabel } from './drawings/index.ts';
import { Ink } from './Ink.ts';

/** Dashes by the service's numbers, which begin with a plain line. */
const dashesOf: Partial<Record<number, readonly Dash[]>> = {
  2: ['dashes'],
  3: ['dots'],
  4: ['spaced', 'between'],
};
/** A moved label keeps the bend of its leader this far beside the text. */
const bendLength = 20;

/** A dimension or label in the model. Its texts and arrows keep their size on the screen and face the reader. */
export class AnnotationObj extends Group {
  private readonly record: DrawingRecord;
  readonly ink = new Ink(this.matrixWorld);
  /** Read by whoever works out the box around the model. */
  readonly geometry = this.ink.strokes;
  private readonly color = new Color();
  private readonly draw: Draw;
  private readonly anchor: Vector3;
  /** From what the label speaks of to its text. */
  private leader: Vector3[];
  private isDragPointVisible = false;

  constructor(record: DrawingRecord) {
    super();
    this.record = record;
    this.matrixAutoUpdate = false;
    this.matrix.copy(planeOf(record));
    this.matrixWorldNeedsUpdate = true;
    const flat = (point: Vector3) => this.toXoy(point);
    const points = pointsOf(record.geomPnts).map(flat);
    this.anchor = flat(record.position ?? new Vector3());
    this.leader = isLabel(record.dimensionType)
      ? points.slice(0, (record.leadType ?? points.length) + 1)
      : [];
    this.draw = drawingOf(record.dimensionType)(record, flat);

    // The box leaves out what keeps its size on the screen.
    this.geometry.boundingBox = new Box3().setFromPoints([this.anchor, ...points]);
  }

  /** How its lines are drawn. Dashes with dots between them are drawn twice. */
  get looks(): readonly Look[] {
    const { lineType = 1, lineWidth = 0 } = this.record;
    return (dashesOf[lineType] ?? [undefined]).map(dash => ({ width: lineWidth + 1, dash }));
  }

  /** The plane in which the user moves its text. */
  get planeObj(): Plane {
    return new Plane(new Vector3(0, 0, 1), 0).applyMatrix4(this.matrixWorld);
  }

  toXoy(point: Vector3): Vector3 {
    return point.clone().applyMatrix4(toPlane.copy(this.matrix).invert());
  }
  fromXoy(point: Vector3): Vector3 {
    return point.clone().applyMatrix4(this.matrix);
  }

  getTextPosition(): Vector3 {
    return this.fromXoy(this.anchor);
  }
  /** Not called yet. */
  getStartPosition(): Vector3 {
    return this.fromXoy(this.leader[0] ?? this.anchor);
  }

  setPosition(point: Vector3): void {
    this.anchor.copy(this.toXoy(point));
    const [start, ...others] = this.leader;
    const end = this.anchor.clone();
    if (start && others.length === 2) this.leader = [start, end.clone().setX(end.x - bendLength), end];
    else if (start) this.leader = others.length === 1 ? [start, end] : [end];
    this.update();
  }

  /** Not called yet. */
  setStartPosition(point: Vector3): void {
    const [start] = this.leader;
    start?.copy(this.toXoy(point));
    if (start && this.leader.length === 1) this.anchor.copy(start);
    this.update();
  }

  setColor(color: Color | number | string): void {
    this.color.set(color);
    this.update();
  }

  setDragPointVisible(visible: boolean): void {
    if (visible === this.isDragPointVisible) return;
    this.isDragPointVisible = visible;
    this.update();
  }

  /** Draws itself anew when the camera's zoom or side asks for it. */
  follow(): void {
    if (this.visible && scene && this.ink.isOutdated(scene.camera)) this.update();
  }

  update(): void {
    const { ink, leader, record } = this;
    this.updateWorldMatrix(true, false);
    ink.begin(scene?.camera, this.color);
    const [start, next] = leader;
    this.draw(ink, this.anchor, start);
    if (start && next) {
      const way = next.clone().sub(start).normalize();
      // A line that reached the very tip of the arrow would make it blunt.
      ink.styledLine(start.clone().addScaledVector(way, 2 * ink.unit), ...leader.slice(1));
      ink.arrow(record.rightArrowType, start, way.negate());
    }
    if (start && this.isDragPointVisible) ink.arrow(ArrowKind.Disc, start, { x: 0, y: 1 });
    annotationLayer.changed(this);
  }

  /** A ray hits its lines and its texts. */
  override raycast({ ray, params }: Raycaster, hits: Intersection[]): void {
    const { ink, matrixWorld } = this;
    flatRay.copy(ray).applyMatrix4(toPlane.copy(matrixWorld).invert());
    const hit = (place: Vector3, isText = false) => {
      const point = place.clone().applyMatrix4(matrixWorld);
      const found: RayHit = { distance: ray.origin.distanceTo(point), point, object: this, isText };
      hits.push(found);
    };
    // The search around a finger reaches twice as far as the finger does.
    const near = (params.Line.threshold / 2) ** 2;
    for (const strokes of [ink.strokes, ink.styled])
      strokes.eachSegment((numbers, at) => {
        segment.start.fromArray(numbers, at);
        segment.end.fromArray(numbers, at + 3);
        if (flatRay.distanceSqToSegment(segment.start, segment.end, undefined, met) < near) hit(met);
      });
    if (flatRay.intersectPlane(xoy, met) && ink.covers(met)) hit(met, true);
  }

  override dispose(): void {
    annotationLayer.remove(this);
  }
}

const toPlane = new Matrix4();
const flatRay = new Ray();
const segment = new Line3();
const met = new Vector3();
const xoy = new Plane(new Vector3(0, 0, 1), 0);

/** Through the text's place. A distance measures along its x axis. */
function planeOf({ refPlane, direction, position, dimensionType }: DrawingRecord): Matrix4 {
  const [x = new Vector3(1, 0, 0), , normal = new Vector3(0, 0, 1)] = pointsOf(refPlane);
  const isDistance = direction && !isLabel(dimensionType) && !turned.has(dimensionType);
  const across = isDistance ? new Vector3(...direction).normalize() : x;
  const up = normal.clone().cross(across).normalize();
  return new Matrix4().makeBasis(across, up, normal).setPosition(position ?? new Vector3());
}
const turned: ReadonlySet<string> = new Set(['ANGLE', 'Radius', 'Diameter']);
