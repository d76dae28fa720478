import { Color, Matrix4, Mesh, type MeshBasicMaterial, type OrthographicCamera, Vector3 } from 'three';
import { Colors } from '../colors.ts';
import { inkMaterials } from './inkMaterials.ts';
import { PaintGeometry } from './PaintGeometry.ts';
import { turnToReader, unturned } from './reader.ts';
import { type TextBlock, type TextStyle, typeset } from './typeset.ts';

interface Options extends TextStyle {
  text?: string;
  textPosition?: Vector3;
  /** Where the letters' tops point, in the x-y plane of the parent. */
  textUp?: Vector3;
  color?: Color | number | string;
}

/** Which edge of the text stands on its point: with -1 it begins there (hangs from it), with 1 it ends (stands) there. */
export type Anchor = -1 | 0 | 1;

const normal = new Vector3(0, 0, 1);
const [across, upward] = [new Vector3(), new Vector3()];
const frame = new Matrix4();

/** A text in the plane of its parent, hidden by what stands before it. Scaled by `labelUnit` it keeps its size on the screen. */
export class DimensionText extends Mesh<PaintGeometry, MeshBasicMaterial> {
  text: string;
  readonly textPosition = new Vector3();
  private readonly direction = new Vector3();
  private readonly style: TextStyle;
  private readonly color = new Color();
  private block: TextBlock = { letters: [], width: 0, height: 0 };
  private anchors: readonly [Anchor, Anchor] = [0, 0];
  private highlighted = false;

  constructor({ text = '', textPosition, textUp = new Vector3(0, 1, 0), color = 0, ...style }: Options = {}) {
    super(new PaintGeometry(), inkMaterials.sign);
    this.matrixAutoUpdate = false;
    this.frustumCulled = false;
    this.text = text;
    this.style = style;
    this.color.set(color);
    this.setText(text);
    this.setTextDir(textUp.clone().cross(normal));
    if (textPosition) this.setPosition(textPosition);
  }

  /** In the units of labels, before it is scaled. Not called yet. */
  get textWidth(): number {
    return this.block.width;
  }
  /** Not called yet. */
  get textHeight(): number {
    return this.block.height;
  }

  setText(text: string): void {
    this.text = text;
    this.block = typeset(text, this.style);
    this.paint();
  }

  setPosition(point: Vector3, horizontal: Anchor = 0, vertical: Anchor = 0): void {
    this.textPosition.copy(point);
    this.anchors = [horizontal, vertical];
    this.updateTextMatrix();
  }

  setTextDir(direction: Vector3): void {
    this.direction.copy(direction).normalize();
    this.updateTextMatrix();
  }

  setColor(color: Color | number | string): void {
    this.color.set(color);
    this.paint();
  }

  setViewState(highlighted: boolean): void {
    if (highlighted === this.highlighted) return;
    this.highlighted = highlighted;
    this.paint();
  }

  /** With a camera the text is turned so that it can be read from there. */
  updateTextMatrix(camera?: OrthographicCamera): void {
    const turn =
      camera && this.parent ? turnToReader(this.parent.matrixWorld, this.direction, camera) : unturned;
    across.copy(this.direction).multiplyScalar(turn.along);
    upward.copy(normal).cross(this.direction);
    const [horizontal, vertical] = this.anchors;
    this.position
      .copy(this.textPosition)
      .addScaledVector(this.direction, (-horizontal * this.block.width * this.scale.x) / 2)
      .addScaledVector(upward, (vertical * this.block.height * this.scale.y) / 2);
    frame.makeBasis(across, upward.multiplyScalar(turn.up), normal);
    this.matrix.copy(frame).scale(this.scale).setPosition(this.position);
    this.matrixWorldNeedsUpdate = true;
    this.updateMatrixWorld(true);
  }

  private paint(): void {
    const color = this.highlighted ? highlight.set(Colors.GENERAL.HIGHLIGHT) : this.color;
    this.geometry.begin().setColor(color).text(this.block, flat);
    this.geometry.end();
  }
}

const highlight = new Color();
const flat = { x: 0, y: 0, along: { x: 1, y: 0 }, up: { x: 0, y: 1 } };
