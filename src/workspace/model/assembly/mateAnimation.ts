import { Tween } from '@tweenjs/tween.js';
import { Matrix4, Quaternion, Vector3 } from 'three';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { tweens } from '../../scene/camera/tweens.ts';
import { scene } from '../../scene/currentScene.ts';
import { placementMatrix } from '../../scene/placement.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { assemblyManager } from './assemblyManager.ts';
import type { Instance } from './Instance.ts';
import { renderGroupController } from './renderGroupController.ts';
import { transformsOf } from './transforms.ts';

/** In milliseconds: the way to the mate, and the way back. */
const [there, back] = [500, 200];

const homeOf = (instance: Instance) => [instance, instance.originMatrix] as const;

/** The way of an instance from one place to another. It ends exactly there. */
function wayBetween(start: Matrix4, end: Matrix4): (share: number) => Matrix4 {
  const parts = (matrix: Matrix4) => {
    const [position, rotation, scale] = [new Vector3(), new Quaternion(), new Vector3()];
    matrix.decompose(position, rotation, scale);
    return { position, rotation, scale };
  };
  const [from, to] = [parts(start), parts(end)];
  return share =>
    share === 1
      ? end
      : new Matrix4().compose(
          from.position.clone().lerp(to.position, share),
          from.rotation.clone().slerp(to.rotation, share),
          // Negative for a mirrored instance.
          from.scale,
        );
}

/** On a follower's device instances glide to where the followed user's mate would put them, and back. */
export class MateAnimationHelper {
  /** While it is set, previews leave the instances to the animation. */
  active = false;
  private moved: readonly Instance[] = [];
  private tween?: Tween;
  private endTimer?: ReturnType<typeof setTimeout>;

  /** Shows the reply to the preview of a mate. */
  playMateAnimation(reply: Message): void {
    const before = this.moved;
    this.reset();
    this.active = true;
    const [places = []] = transformsOf(ModelDataReader.getData<'SerializePreviewData'>(reply));
    const ways = places.flatMap(([id, place]) => {
      const instance = assemblyManager.getInstance(id);
      return instance ? [[instance, placementMatrix(place)] as const] : [];
    });
    this.moved = ways.map(([instance]) => instance);
    // Instances that the last preview moved and this one doesn't return to their places.
    const left = before.filter(instance => !this.moved.includes(instance));
    this.moved = [...this.moved, ...left];
    this.glide([...ways, ...left.map(homeOf)], there);
  }

  /** The followed user has left the command. */
  revertMateAnimation(): void {
    this.glide(this.moved.map(homeOf), back);
    clearTimeout(this.endTimer);
    this.endTimer = setTimeout(() => {
      this.reset();
      // On a device that has drawn no frame since, they still stand where the mate would put them.
      assemblyManager.disposePreviewMateInstance();
      scene?.render();
    }, there);
  }

  reset(): void {
    clearTimeout(this.endTimer);
    this.stop();
    this.moved = [];
    this.active = false;
  }

  private glide(ways: readonly (readonly [instance: Instance, end: Matrix4])[], duration: number): void {
    this.stop();
    const places = ways.map(([instance, end]) => [instance, wayBetween(instance.matrix, end)] as const);
    this.tween = new Tween({ share: 0 }, tweens)
      .to({ share: 1 }, duration)
      .onUpdate(({ share }) => {
        inOneStep(() => {
          for (const [instance, placeAt] of places) {
            instance.setMatrix(placeAt(share));
            renderGroupController.modifyInstance(instance);
          }
        });
        scene?.render();
      })
      .onComplete(() => this.stop())
      .start();
  }

  private stop(): void {
    if (this.tween) tweens.remove(this.tween);
    this.tween = undefined;
  }
}

export const mateAnimationHelper = new MateAnimationHelper();
