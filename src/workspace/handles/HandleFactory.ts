// The kinds of handles. Commands take theirs from here, so that what does the same looks and behaves alike.
import type { Matrix4 } from 'three';
import { AngleHandle } from './AngleHandle.ts';
import { DistanceHandle } from './DistanceHandle.ts';
import { MatchPointHandle } from './MatchPointHandle.ts';
import { PointHandle } from './PointHandle.ts';
import { Transform3dHandle } from './Transform3dHandle.ts';
import { TransformHandle, type Way } from './TransformHandle.ts';
import type { ValueOptions } from './ValueHandle.ts';

type OnDrag = (frame: Matrix4, way: Way) => void;

export const HandleFactory = {
  /** A distance with its dimension beside it, as of an extrusion. */
  drag: (options: ValueOptions) => new DistanceHandle('dimension', options),
  /** From a curve to its copy on either side, which would lie on the curve itself at 0. */
  offset: (options: ValueOptions) => new DistanceHandle('offset', { nonZero: true, ...options }),
  /** A radius of 0 is none. */
  radius: (options: ValueOptions) =>
    new DistanceHandle('radius', { sign: 'R', min: 0, minClosed: false, ...options }),
  /** An angle about an axis, at most once round. */
  revolve: (options: ValueOptions) => new AngleHandle({ min: -360, max: 360, ...options }),
  /** Moves a frame and says how far. */
  transform3d: (onDrag: OnDrag) => new Transform3dHandle(onDrag),
  /** Moves a frame or turns it, for panels that show the numbers themselves. */
  moveFace: (onDrag: OnDrag) => new TransformHandle({ move: [0, 1, 2], turn: [0, 1, 2] }, onDrag),
  /** Its arrow points to the side that is cut away. */
  sectional: (onDrag: OnDrag) => new TransformHandle({ move: [0], turn: [1, 2] }, onDrag, true),
  /** Which points of several profiles belong together. */
  match: (...parts: ConstructorParameters<typeof MatchPointHandle>) => new MatchPointHandle(...parts),
  /** A small table at a point. */
  point: (...parts: ConstructorParameters<typeof PointHandle>) => new PointHandle(...parts),
};
