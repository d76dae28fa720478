import { Vector3 } from 'three';
import type { Triple } from '../types.ts';

/** From where each piece of the cube looks at the model. */
export const directions: Readonly<Record<string, Triple>> = {
  face_right: [1, 0, 0],
  face_left: [-1, 0, 0],
  face_top: [0, 1, 0],
  face_bottom: [0, -1, 0],
  face_front: [0, 0, 1],
  face_back: [0, 0, -1],
  text_right: [1, 0, 0],
  text_left: [-1, 0, 0],
  text_top: [0, 1, 0],
  text_bottom: [0, -1, 0],
  text_front: [0, 0, 1],
  text_back: [0, 0, -1],
  top_edge_top: [0, 1, -1],
  top_edge_bottom: [0, 1, 1],
  top_edge_left: [-1, 1, 0],
  top_edge_right: [1, 1, 0],
  bottom_edge_top: [0, -1, 1],
  bottom_edge_bottom: [0, -1, -1],
  bottom_edge_left: [-1, -1, 0],
  bottom_edge_right: [1, -1, 0],
  right_edge_left: [1, 0, 1],
  right_edge_right: [1, 0, -1],
  left_edge_left: [-1, 0, -1],
  left_edge_right: [-1, 0, 1],
  top_corner_right_top: [1, 1, -1],
  top_corner_right_bottom: [1, 1, 1],
  top_corner_left_bottom: [-1, 1, 1],
  top_corner_left_top: [-1, 1, -1],
  bottom_corner_right_top: [1, -1, 1],
  bottom_corner_right_bottom: [1, -1, -1],
  bottom_corner_left_top: [-1, -1, 1],
  bottom_corner_left_bottom: [-1, -1, -1],
};

/** The unit direction from the model to the camera, and what is upright on the screen then. */
export function lookFrom(direction: Triple): { back: Vector3; up: Vector3 } {
  const back = new Vector3(...direction).normalize();
  const upright = new Vector3(0, 1, 0);
  // Seen from straight above or below, +Y is no upright: the front stays at the bottom, or at the top.
  if (back.y === 1) upright.set(0, 0, -1);
  if (back.y === -1) upright.set(0, 0, 1);
  return { back, up: back.clone().cross(upright).cross(back).normalize() };
}
