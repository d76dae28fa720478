import { Color, type Matrix4, type OrthographicCamera, Vector2, type Vector2Like } from 'three';
import { PaintGeometry } from '../../scene/text/PaintGeometry.ts';
import { labelUnit, type Turn, turnToReader, unturned } from '../../scene/text/reader.ts';
import { type Point, StrokeGeometry } from '../../scene/text/StrokeGeometry.ts';
import type { TextBlock } from '../../scene/text/typeset.ts';
import { arrowHead } from './arrows.ts';

const arrowSize = 2;

/**
 * Draws in the plane of a dimension or label. What keeps its size on the screen is given in units. `AnnotationLayer`
 * puts it on the screen.
 */
export class Ink {
  readonly strokes = new StrokeGeometry();
  readonly styled = new StrokeGeometry();
  /** Around filled shapes. Of these lines only the rims are drawn. */
  readonly rims = new StrokeGeometry();
  readonly paint = new PaintGeometry();
  unit = 1;
  turn: Turn = unturned;
  /** Where texts stand: a finger hits them between their letters too. */
  textBoxes: { x: number; y: number; width: number; height: number }[] = [];
  private readonly reading = new Vector2(1, 0);
  private readonly plane: Matrix4;
  private camera?: OrthographicCamera;
  private color = new Color();

  /** The plane's place in the world, which may change. */
  constructor(plane: Matrix4) {
    this.plane = plane;
  }

  /** Tells whether the camera sees it so that it has to be drawn anew. */
  isOutdated(camera: OrthographicCamera): boolean {
    return labelUnit(camera) !== this.unit || turnToReader(this.plane, this.reading, camera) !== this.turn;
  }

  begin(camera: OrthographicCamera | undefined, color: Color): void {
    this.camera = camera;
    if (camera) this.unit = labelUnit(camera);
    this.color = color;
    for (const drawn of [this.strokes, this.styled, this.rims, this.paint]) {
      drawn.begin();
      drawn.setColor(color);
    }
    this.textBoxes = [];
    this.read(1, 0);
  }

  /** Turns all texts from now on along this direction, readable for the user. */
  read(x: number, y: number): void {
    this.reading.set(x, y).normalize();
    this.turn = this.camera ? turnToReader(this.plane, this.reading, this.camera) : unturned;
  }

  line(...points: readonly Point[]): void {
    this.strokes.line(points);
  }

  /** Draws a line in the width and dashes that the annotation asks for. */
  styledLine(...points: readonly Point[]): void {
    this.styled.line(points);
  }

  rectangle({ x, y }: Vector2Like, halfWidth: number, halfHeight: number): void {
    const [left, right, low, high] = [x - halfWidth, x + halfWidth, y - halfHeight, y + halfHeight];
    this.line(
      { x: left, y: low },
      { x: right, y: low },
      { x: right, y: high },
      { x: left, y: high },
      { x: left, y: low },
    );
  }

  /** Draws an arc counter-clockwise from one angle to the other. It is nowhere more than an eighth of a unit off. */
  arc(center: Vector2Like, radius: number, from = 0, to = 2 * Math.PI, strokes = this.strokes): void {
    const steps = Math.max(2, Math.ceil(Math.abs(to - from) * Math.sqrt(radius / this.unit)));
    const at = (step: number) => {
      const angle = from + ((to - from) * step) / steps;
      return { x: center.x + radius * Math.cos(angle), y: center.y + radius * Math.sin(angle) };
    };
    strokes.line(Array.from({ length: steps + 1 }, (_, step) => at(step)));
  }

  /** Draws an arrow head with its tip at the point. */
  arrow(kind: number, tip: Point, { x, y }: Vector2Like): void {
    const size = (arrowSize * this.unit) / (Math.hypot(x, y) || 1);
    const place = ([across, back]: readonly [number, number]): Point => ({
      x: tip.x - (back * x + across * y) * size,
      y: tip.y - (back * y - across * x) * size,
      z: tip.z,
    });
    const { filled, rim, line } = arrowHead(kind);
    if (line) this.line(...line.map(place));
    if (rim) this.rims.line(rim.map(place));
    if (filled) this.paint.triangles(filled.map(place));
  }

  /** Writes a text with its middle at the point. */
  text(block: TextBlock, { x, y }: Vector2Like, color = this.color): void {
    const { reading, turn } = this;
    const [along, up] = [turn.along * this.unit, turn.up * this.unit];
    this.textBoxes.push({ x, y, width: block.width * this.unit, height: block.height * this.unit });
    this.paint.setColor(color).text(block, {
      x,
      y,
      along: { x: reading.x * along, y: reading.y * along },
      up: { x: -reading.y * up, y: reading.x * up },
    });
    this.paint.setColor(this.color);
  }

  /** Writes a text above the point, as the reader sees it. */
  standing(block: TextBlock, { x, y }: Vector2Like): void {
    const rise = (this.turn.up * this.unit * block.height) / 2;
    this.text(block, { x: x - this.reading.y * rise, y: y + this.reading.x * rise });
  }

  /** Tells whether the point lies on a text. */
  covers(point: Vector2Like): boolean {
    const { x, y } = this.reading;
    return this.textBoxes.some(box => {
      const [right, up] = [point.x - box.x, point.y - box.y];
      return Math.abs(right * x + up * y) < box.width / 2 && Math.abs(up * x - right * y) < box.height / 2;
    });
  }
}
