import { MathUtils, Matrix4, Vector3 } from 'three';
import { scene } from '../scene/currentScene.ts';
import type { ViewTouch } from '../scene/types.ts';
import { pixelSize } from '../scene/viewportLayout.ts';
import type { Grip } from './Grip.ts';
import { canTurnAbout } from './screenWays.ts';
import { Turning } from './Turning.ts';
import { ValueHandle } from './ValueHandle.ts';

export interface AnglePlace {
  center: Vector3;
  /** From the centre to where the angle begins. */
  start: Vector3;
  axis: Vector3;
  radius: number;
  /** Degrees. */
  value: number;
}

/** An angle about an axis, shown as an arc around what turns. */
export class AngleHandle extends ValueHandle {
  protected readonly unit = '°';
  private known?: AnglePlace;
  private turning?: Turning;
  private first = 0;

  place({ center, start, axis, radius, value }: AnglePlace): void {
    this.known = {
      center: center.clone(),
      start: start.clone().normalize(),
      axis: axis.clone().normalize(),
      radius: 1.3 * radius,
      value,
    };
    this.value = value;
    this.update();
    scene?.render();
  }

  protected override grab(_: Grip, finger: ViewTouch): void {
    const { known } = this;
    if (!known) return;
    const { center, start, axis } = known;
    this.turning = new Turning(finger, center, start, axis.clone().cross(start));
    this.first = this.value;
  }

  protected override follow(_: Grip, finger: ViewTouch): void {
    this.want(Math.trunc(this.first + (this.turning?.follow(finger) ?? 0)));
  }

  protected draw(): void {
    const { known, value, obj3d } = this;
    if (!known || !scene) return;
    const { center, start, axis } = known;
    obj3d.quaternion.setFromRotationMatrix(new Matrix4().makeBasis(start, axis.clone().cross(start), axis));
    obj3d.position.copy(center);

    const radius = known.radius / pixelSize(scene.camera);
    const end = MathUtils.degToRad(value);
    const side = end < 0 ? -1 : 1;
    const at = (angle: number) => new Vector3(radius * Math.cos(angle), radius * Math.sin(angle));
    const arc = Array.from({ length: 51 }, (_, i) => at((i / 50) * end));
    this.lines.draw([arc, [at(0), new Vector3(), at(end)]]);
    this.arrow.shape.visible = canTurnAbout(axis);
    this.arrow.shape.position.copy(at(end));
    this.arrow.shape.rotation.z = end + (side * Math.PI) / 2;
    // On a short arc a finger on the arrow would hide the number.
    this.labelPlace.copy(at(radius * Math.abs(end) > 100 ? end / 2 : (-side * 28) / radius));
  }
}
