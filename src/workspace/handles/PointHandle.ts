// A point with what is to be said of it, in a small table beside it. The user moves the table out of the way and, where
// the point belongs to a curve, the point along the curve.
import { MathUtils, SphereGeometry, Vector3 } from 'three';
import { CSS2DObject } from 'three/addons/renderers/CSS2DRenderer.js';
import { type Bounds, refusalOf } from '../commands/panel/bounds.ts';
import { valueEntry } from '../commands/panel/valueEntry.ts';
import { Colors } from '../scene/colors.ts';
import { scene } from '../scene/currentScene.ts';
import type { GestureEvent } from '../scene/gestures/GestureTaker.ts';
import type { ViewTouch } from '../scene/types.ts';
import { getLayout } from '../scene/viewportLayout.ts';
import { nearestPlace, placeAt } from './alongCurve.ts';
import { Grip } from './Grip.ts';
import { HandleBase } from './HandleBase.ts';
import styles from './PointHandle.module.css';
import { onScreen } from './screenWays.ts';

/** A caption and its values. An element may offer a choice. */
export type Row = readonly (string | HTMLElement)[];

export interface Curve {
  points: readonly Vector3[];
  /** The user has dragged or typed another place, told as a share of the curve's length. */
  onMove(share: number): void;
}

interface Uses {
  /** Lets the user move the point. */
  curve?: Curve;
  /** Lets the user type the values of the table. It gets all texts of the table. */
  onEdit?(rows: readonly (readonly string[])[]): void;
}

export class PointHandle extends HandleBase {
  private readonly table = document.createElement('table');
  private readonly label = this.addLabel(new CSS2DObject(this.table));
  private readonly leader = this.addLines(Colors.DIMENSION.NORMAL);
  /** From the point to its table, in pixels. */
  private readonly way = new Vector3();
  private readonly curve?: Curve;
  private readonly onEdit?: Uses['onEdit'];
  private bounds: Bounds = {};
  /** A button that shows where on the curve the point is. */
  private readonly share = document.createElement('button');

  constructor(rows: readonly Row[], { curve, onEdit }: Uses = {}) {
    super([new Grip(new SphereGeometry(5, 16, 12), [new Vector3()], Colors.DIMENSION.NORMAL)]);
    this.curve = curve;
    this.onEdit = onEdit;
    for (const row of rows) this.addRow(row);
    if (curve) this.addRow(['P', this.share]);
    scene?.css2DGroup.add(this.label);
    this.table.className = styles.table ?? '';
    this.table.onpointerdown = this.takeTable;
    this.share.onclick = this.typeShare;
  }

  /**
   * Hangs the table beside the point in the given direction, as far as that is seen on the screen, and within the
   * view.
   */
  place(point: Vector3, direction: Vector3, length = 80): void {
    this.obj3d.position.copy(point);
    const { x, y } = onScreen(point);
    const finger = { locationX: x, locationY: y };
    if (this.curve) this.share.textContent = nearestPlace(this.curve.points, finger).share.toFixed(3);
    const [right, up, view] = screenAxes();
    this.way.copy(direction).normalize().projectOnPlane(view);
    if (this.way.length() < 0.2) this.way.addVectors(right, up);
    this.way.setLength(length);
    const { width = 0, height = 0 } = getLayout() ?? {};
    const table = { x: x + this.way.dot(right), y: y - this.way.dot(up) };
    this.way.addScaledVector(right, within(table.x, width, 90) - table.x);
    this.way.addScaledVector(up, table.y - within(table.y, height, 20));
    this.setVisible(true);
    this.update();
  }

  /** A first value out of them has a red frame: the user sees why the model doesn't follow. */
  setBoundary(bounds: Bounds): void {
    this.bounds = bounds;
    this.showBounds();
  }

  private showBounds(): void {
    const [first] = this.table.rows;
    const value = numberIn(first?.cells[1]?.textContent);
    first?.classList.toggle(styles.refused ?? '', refusalOf(value, this.bounds) !== undefined);
  }

  override update(): void {
    super.update();
    this.leader.draw([[new Vector3(), this.way]]);
    this.label.position.copy(this.way).applyMatrix4(this.obj3d.matrixWorld);
  }

  /** A point without a curve can't be dragged, so the finger means what lies under it. */
  override press(event: GestureEvent): boolean {
    return this.curve !== undefined && super.press(event);
  }

  protected follow(_: Grip, finger: ViewTouch): void {
    if (this.curve) this.moveTo(nearestPlace(this.curve.points, finger).share);
  }

  private moveTo(share: number): void {
    const { curve } = this;
    if (!curve) return;
    this.share.textContent = share.toFixed(3);
    this.obj3d.position.copy(placeAt(curve.points, share));
    this.update();
    scene?.render();
    curve.onMove(share);
  }

  private addRow([caption = '', ...values]: Row): void {
    const row = this.table.insertRow();
    row.insertCell().append(caption);
    for (const value of values)
      row.insertCell().append(this.onEdit && typeof value === 'string' ? this.typable(value, row) : value);
  }

  private typable(text: string, row: HTMLTableRowElement): HTMLElement {
    const label = document.createElement('button');
    label.textContent = text;
    label.onclick = () =>
      askFor(row.cells[0]?.textContent ?? '', label, value => {
        label.textContent = (label.textContent ?? '').replace(aNumber, String(value));
        this.showBounds();
        this.onEdit?.(
          [...this.table.rows].map(({ cells }) => [...cells].map(cell => cell.textContent ?? '')),
        );
      });
    return label;
  }

  private readonly typeShare = () => askFor('P', this.share, share => this.moveTo(Math.min(1, share)));

  private readonly takeTable = ({ clientX, clientY }: PointerEvent) => {
    const { table, way } = this;
    const [right, up] = screenAxes();
    const from = way.clone();
    table.onpointermove = move => {
      const [x, y] = [move.clientX - clientX, clientY - move.clientY];
      // Whoever takes a tap on something in the table must leave it the pointer.
      if (move.buttons === 0 || (Math.hypot(x, y) < 4 && from.equals(way))) return;
      table.setPointerCapture(move.pointerId);
      way.copy(from).addScaledVector(right, x).addScaledVector(up, y);
      this.update();
      scene?.render();
    };
  };
}

/** Finds the number between a sign and a unit. Where there is none, it finds the place for one. */
const aNumber = /[\d.]+|$/;
const numberIn = (text: string | null = '') => Number(text?.match(aNumber)?.[0]);

/** The values in a table are sizes, of which 0 is one too. */
const askFor = (title: string, label: HTMLElement, accept: (value: number) => void) =>
  valueEntry.ask({
    title,
    value: numberIn(label.textContent),
    unit: '',
    label,
    signed: true,
    min: 0,
    variables: false,
    accept,
  });

/** The nearest place that is as far from both ends. */
const within = (place: number, size: number, margin: number) =>
  MathUtils.clamp(place, margin, Math.max(margin, size - margin));

/** To the right, up and into the screen. */
function screenAxes(): [Vector3, Vector3, Vector3] {
  const [right, up, back] = [new Vector3(), new Vector3(), new Vector3()];
  scene?.camera.matrixWorld.extractBasis(right, up, back);
  return [right, up, back.negate()];
}
