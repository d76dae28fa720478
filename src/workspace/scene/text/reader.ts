import type { Matrix4, OrthographicCamera, Vector2Like } from 'three';
import { pixelSize } from '../viewportLayout.ts';
import { unitInPixels } from './glyphSheet.ts';

/** What a label's unit measures in the world: a text of size 16 is as high on every screen and at every zoom. */
export const labelUnit = (camera: OrthographicCamera): number => unitInPixels * pixelSize(camera);

/** Factors for a text's direction along its lines and up, each 1 or -1. */
export interface Turn {
  along: number;
  up: number;
}

export const unturned: Turn = { along: 1, up: 1 };
const halfTurn: Turn = { along: -1, up: -1 };
const fromBehind: Turn = { along: -1, up: 1 };
const fromBehindHalfTurn: Turn = { along: 1, up: -1 };

const dot = (a: readonly number[], i: number, b: readonly number[], k: number) =>
  (a[i] ?? 0) * (b[k] ?? 0) + (a[i + 1] ?? 0) * (b[k + 1] ?? 0) + (a[i + 2] ?? 0) * (b[k + 2] ?? 0);

/**
 * Turns a text in the x-y plane of a frame so that nobody reads it mirrored or upside down. Upright lines are read from
 * the right. Runs for every label while the camera turns, so it makes nothing new.
 */
export function turnToReader(
  { elements: frame }: Matrix4,
  along: Vector2Like,
  camera: OrthographicCamera,
): Turn {
  const view = camera.matrixWorld.elements;
  const isBehind = dot(frame, 8, view, 8) < 0;
  const side = isBehind ? -1 : 1;
  const right = side * (along.x * dot(frame, 0, view, 0) + along.y * dot(frame, 4, view, 0));
  const up = side * (along.x * dot(frame, 0, view, 4) + along.y * dot(frame, 4, view, 4));
  const isUpsideDown = Math.abs(right) > 1e-3 ? right < 0 : up < 0;
  if (isBehind) return isUpsideDown ? fromBehindHalfTurn : fromBehind;
  return isUpsideDown ? halfTurn : unturned;
}
