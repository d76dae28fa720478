// A rounding touches the walls beside it as a ball does that fills it.
// When one of the walls moves, the ball rolls along the other one (`MovingFaces.ts`).
import { minus, size, type Vec3 } from '../geometry/vector.ts';
import type { Hold, Surface } from './surfaces.ts';

/** The middle of the ball where a rounding touches a round wall, and what keeps it at its distance from that. */
export function ballOn(
  wall: Surface,
  rounding: Surface,
  point: Vec3,
): { readonly ball: Vec3; readonly hold: Hold } | undefined {
  const ball = rounding.middle?.(point);
  const beyond = ball && wall.middle?.(ball);
  // A ball in a pipe of its own size touches it all around.
  if (!ball || !beyond || size(minus(beyond, ball)) < 1e-3) return undefined;
  const [hold] = wall.holds(ball);
  return hold && { ball, hold };
}

/** Whether a face bends less than a rounding beside it, which then follows it and not the other way round. */
export function isWider(face: Surface, rounding: Surface, point: Vec3): boolean {
  const [far, near] = [face.middle?.(point), rounding.middle?.(point)];
  return far && near ? size(minus(far, point)) > size(minus(near, point)) + 1e-3 : face.kind === 'plane';
}
