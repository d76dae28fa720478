/*
 * Labels a dragged frame with the distance it has gone, and lets the user type that distance
 * instead. `start` fixes the origin to count from, a grab picks the axes to label, and each
 * `update` redraws the numbers from the current frame. A typed number leaves through `onDrag` just
 * as a drag does, so the handle moves only when its owner places it.
 */
import { type Matrix4, Vector3 } from 'three';
import { ValueLabel } from '../commands/panel/ValueLabel.ts';
import { type AskedValue, valueEntry } from '../commands/panel/valueEntry.ts';
import type { ViewTouch } from '../scene/types.ts';
import { type Axis, type AxisGrip, axisOf, TransformHandle, type Way } from './TransformHandle.ts';

const axes = [0, 1, 2] as const;
const names = ['X', 'Y', 'Z'] as const;

/** Moves a frame and says how far it has gone along the axes that were dragged. */
export class Transform3dHandle extends TransformHandle {
  private readonly numbers = axes.map(() => this.addLabel(new ValueLabel()));
  private origin = new Vector3();
  private shown: readonly Axis[] = [];

  constructor(onDrag: (frame: Matrix4, way: Way) => void) {
    super({ move: axes, slide: axes }, onDrag);
  }

  /** Counts how far the frame has gone from here on. */
  start(frame: Matrix4): void {
    this.origin = new Vector3().setFromMatrixPosition(frame);
    this.shown = [];
    // Comes last, because placing redraws the labels from the two fields above.
    this.place(frame);
  }

  override setVisible(visible: boolean): void {
    super.setVisible(visible);
    this.update();
  }

  override update(): void {
    super.update();
    for (const axis of axes) {
      const label = this.numbers[axis];
      if (!label) continue;
      label.visible = this.obj3d.visible && this.shown.includes(axis);
      // Read after `super.update()`, which may have moved the arrow to the other side of the
      // origin.
      const [side] = this.grips[axis]?.side ?? [1];
      label.position
        .set(0, 0, 0)
        .setComponent(axis, 140 * side)
        .applyMatrix4(this.obj3d.matrixWorld);
      // Going through a number drops idle zeros: 12.500 reads "12.5", and -0.0001 reads "0".
      label.show(String(Number(this.wayAlong(axis).toFixed(3))), element => this.type(axis, element));
    }
  }

  protected override grab(grip: AxisGrip, finger: ViewTouch): void {
    super.grab(grip, finger);
    // The arrow of axis 1 shows [1], while its square slides across that axis and shows [0, 2].
    this.shown = axes.filter(axis => (axis === grip.axis) === (grip.way === 'move'));
    this.update();
  }

  private wayAlong(axis: Axis): number {
    return new Vector3().setFromMatrixPosition(this.frame).sub(this.origin).dot(axisOf(this.frame, axis));
  }

  private type(axis: Axis, label: AskedValue['label']): void {
    valueEntry.ask({
      title: names[axis],
      value: this.wayAlong(axis),
      label,
      signed: true,
      variables: false,
      accept: way => {
        // Only the difference is added: with 5 shown and 8 typed, the frame goes 3 further.
        const step = axisOf(this.frame, axis).multiplyScalar(way - this.wayAlong(axis));
        const place = step.add(new Vector3().setFromMatrixPosition(this.frame));
        this.onDrag(this.frame.clone().setPosition(place), 'move');
      },
    });
  }
}
