import {
  BufferGeometry,
  CanvasTexture,
  DoubleSide,
  Float32BufferAttribute,
  Group,
  Line,
  LinearFilter,
  LineDashedMaterial,
  LineSegments,
  type Material,
  MathUtils,
  Mesh,
  MeshBasicMaterial,
  NearestMipmapNearestFilter,
  type OrthographicCamera,
  PlaneGeometry,
} from 'three';
import type { Triple } from '../../scene/types.ts';

const labelSize = { width: 40, height: 14 };

/** Planes seen from the front, the right and the top show in which directions the world's axes run. */
const axisColors: Record<string, readonly [across: Triple, up: Triple]> = {
  前视基准面: [
    [1, 0, 0],
    [0, 1, 0],
  ],
  右视基准面: [
    [0, 0, 1],
    [0, 1, 0],
  ],
  上视基准面: [
    [1, 0, 0],
    [0, 0, 1],
  ],
};

/** The drawing of a datum plane in its own coordinates: frame, fill, dashed axes and its name. */
export class DatumPlaneHelper extends Group {
  /** Half sizes. */
  readonly width: number;
  readonly height: number;
  readonly text: string;
  readonly planeMaterial: Material;
  readonly lineMaterial: Material;
  readonly frame: Line;
  textObject: Mesh<PlaneGeometry, MeshBasicMaterial> | null = null;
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
    const colors = axisColors[this.text];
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
    const map = labelTexture(text);
    if (!map) return;
    const material = new MeshBasicMaterial({ map, side: DoubleSide, transparent: true, depthWrite: false });
    this.textObject = new Mesh(new PlaneGeometry(labelSize.width, labelSize.height), material);
    this.textObject.position.set(labelSize.width / 2 - this.width, this.height - labelSize.height / 2, 0);
    this.add(this.textObject);
  }

  replaceText(text: string): void {
    this.removeText();
    this.drawText(text);
  }

  /** The name keeps its size on the screen and its corner, up to a twentieth of the plane. */
  textOffset({ zoom }: OrthographicCamera): void {
    if (!this.textObject) return;
    const { width: w, height: h } = this;
    const scale = MathUtils.clamp(2 / zoom, 0, w / 20);
    this.textObject.scale.setScalar(scale);
    this.textObject.position.set((labelSize.width / 2) * scale - w, h - (labelSize.height / 2) * scale, 0);
  }

  /** What it made for itself; the geometries go with the element. */
  override dispose(): void {
    super.dispose();
    this.removeText();
    this.dashes?.dispose();
  }

  private removeText(): void {
    if (!this.textObject) return;
    this.textObject.removeFromParent();
    this.textObject.geometry.dispose();
    this.textObject.material.map?.dispose();
    this.textObject.material.dispose();
    this.textObject = null;
  }

  private frameGeometry(): BufferGeometry {
    const { width: w, height: h } = this;
    const corners = [-w, h, 0, w, h, 0, w, h, 0, w, -h, 0, w, -h, 0, -w, -h, 0, -w, -h, 0, -w, h, 0];
    return new BufferGeometry().setAttribute('position', new Float32BufferAttribute(corners, 3));
  }
}

function labelTexture(text: string): CanvasTexture | null {
  const context = typeof document === 'undefined' ? null : document.createElement('canvas').getContext('2d');
  if (!context) return null;
  context.canvas.width = 256;
  context.canvas.height = 64;
  context.font = '40px Microsoft Yahei';
  context.textBaseline = 'middle';
  context.fillStyle = '#000000';
  context.fillText(text, 0, 20);
  const texture = new CanvasTexture(context.canvas);
  texture.anisotropy = 4;
  texture.minFilter = NearestMipmapNearestFilter;
  texture.magFilter = LinearFilter;
  return texture;
}
