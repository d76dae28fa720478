import {
  BufferGeometry,
  Float32BufferAttribute,
  Group,
  Line,
  LineDashedMaterial,
  LineSegments,
  type Material,
  Mesh,
  type OrthographicCamera,
  PlaneGeometry,
  Vector3,
} from 'three';
import { DimensionText } from '../../scene/text/DimensionText.ts';
import { labelUnit } from '../../scene/text/reader.ts';
import type { Triple } from '../../scene/types.ts';

/** Planes seen from the front, the right and the top show in which directions the world's axes run. */
const axisColors = new Map<string, readonly [across: Triple, up: Triple]>([
  [
    '前视基准面',
    [
      [1, 0, 0],
      [0, 1, 0],
    ],
  ],
  [
    '右视基准面',
    [
      [0, 0, 1],
      [0, 1, 0],
    ],
  ],
  [
    '上视基准面',
    [
      [1, 0, 0],
      [0, 0, 1],
    ],
  ],
]);

/** The drawing of a datum plane in its own coordinates: frame, fill, dashed axes and its name. */
export class DatumPlaneHelper extends Group {
  /** Half sizes. */
  readonly width: number;
  readonly height: number;
  readonly text: string;
  readonly planeMaterial: Material;
  readonly lineMaterial: Material;
  readonly frame: Line;
  textObject: DimensionText | null = null;
  private dashes: LineDashedMaterial | null = null;

  constructor(width: number, height: number, text: string, planeMaterial: Material, lineMaterial: Material) {
    super();
    this.width = width || 100;
    this.height = height || 100;
    this.text = text;
    this.planeMaterial = planeMaterial;
    this.lineMaterial = lineMaterial;
    this.frame = new Line(this.frameGeometry(), lineMaterial);
  }

  buildPlane(): void {
    const { width: w, height: h } = this;
    this.add(this.frame.computeLineDistances());
    this.add(new Mesh(new PlaneGeometry(2 * w, 2 * h), this.planeMaterial));
    const colors = axisColors.get(this.text);
    if (colors) this.buildAxes(...colors);
  }

  buildAxes(across: Triple, up: Triple): void {
    const { width: w, height: h } = this;
    const geometry = new BufferGeometry();
    geometry.setAttribute('position', new Float32BufferAttribute([-w, 0, 0, w, 0, 0, 0, -h, 0, 0, h, 0], 3));
    geometry.setAttribute('color', new Float32BufferAttribute([...across, ...across, ...up, ...up], 3));
    this.dashes = new LineDashedMaterial({
      vertexColors: true,
      toneMapped: false,
      transparent: false,
      opacity: 0.5,
      dashSize: 2,
      gapSize: 4,
      polygonOffset: true,
      polygonOffsetFactor: -0.5,
    });
    this.add(new LineSegments(geometry, this.dashes).computeLineDistances());
  }

  drawText(text: string): void {
    this.textObject = new DimensionText({ text });
    this.add(this.textObject);
  }

  replaceText(text: string): void {
    this.removeText();
    this.drawText(text);
  }

  /** Keeps the name in its corner and at its size on the screen, as long as the plane is much larger. */
  textOffset(camera: OrthographicCamera): void {
    if (!this.textObject) return;
    this.textObject.scale.setScalar(Math.min(labelUnit(camera), this.width / 40));
    this.textObject.setPosition(new Vector3(-this.width, this.height, 0), -1, -1);
    this.textObject.updateTextMatrix(camera);
  }

  /** Releases only what it has made itself. The geometries are released with the element. */
  override dispose(): void {
    super.dispose();
    this.removeText();
    this.dashes?.dispose();
  }

  private removeText(): void {
    this.textObject?.removeFromParent();
    this.textObject?.geometry.dispose();
    this.textObject = null;
  }

  private frameGeometry(): BufferGeometry {
    const { width: w, height: h } = this;
    const corners = [-w, h, 0, w, h, 0, w, h, 0, w, -h, 0, w, -h, 0, -w, -h, 0, -w, -h, 0, -w, h, 0];
    return new BufferGeometry().setAttribute('position', new Float32BufferAttribute(corners, 3));
  }
}
