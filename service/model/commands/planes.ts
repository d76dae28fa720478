// Finds the plane of a picked face, datum plane or sketch, for what is to stand on it.
import {
  across,
  add,
  cross,
  dot,
  type Frame,
  frameOf,
  minus,
  pointAt,
  size,
  times,
  unit,
  type Vec3,
} from '../geometry/vector.ts';
import type { Content } from '../state/content.ts';
import { Refusal, type Run } from './command.ts';

/** The plane that the user has chosen. */
export function chosenPlane({ document }: Run, id: number): Frame {
  const plane = planeOf(document.content, id);
  if (!plane) throw new Refusal('请选择平面');
  return plane;
}

/** The plane of a face, a datum plane or a sketch. That of a face has its origin where it is closest to the part's. */
export function planeOf(
  { elements, entities }: Pick<Content, 'elements' | 'entities'>,
  id: number,
): Frame | undefined {
  const { DefData: datum, Matrix: sketched } = entities.get(id) ?? {};
  if (sketched) return frameOf(sketched);
  if (datum) {
    const [z, x, origin] = [datum.N, datum.X, datum.O].map(list =>
      Array.from(list ?? []),
    ) as unknown as Vec3[];
    if (z && x && origin) return { x, y: cross(z, x), z, origin };
  }
  const { A, D } = elements.get(id) ?? {};
  const normal = (A?.Surface as { Norm?: number[] } | undefined)?.Norm as Vec3 | undefined;
  const points = D?.[0]?.V;
  if (!normal || !points) return undefined;
  return { ...uprightOn(normal), origin: times(normal, dot(normal, pointAt(points, 0))) };
}

/** The axes that the standard planes have: whoever looks at a wall sees it stand, and the back of a top above its front. */
function uprightOn(z: Vec3): Omit<Frame, 'origin'> {
  const up: Vec3 = Math.abs(z[1]) < 0.9 ? [0, 1, 0] : [0, 0, -Math.sign(z[1])];
  const y = unit(across(z, up));
  return { x: cross(y, z), y, z };
}

/**
 * The face on which somebody of an older version has begun a sketch. That knew only a plane, which went through the lowest corner
 * of the box around the face, and so beside a slanting one.
 */
export function faceBeside(elements: Content['elements'], { z, origin }: Frame): number | undefined {
  if (Math.max(...z.map(Math.abs)) > 1 - 1e-9) return undefined;
  const faces = [...elements.values()].filter(({ A }) => {
    const normal = (A?.Surface as { Norm?: ArrayLike<number> } | undefined)?.Norm;
    const corner = A?.Geometry?.Box?.MinCorner;
    if (!normal || !corner || size(minus(pointAt(normal, 0), z)) > 1e-9) return false;
    return Math.abs(dot(minus(pointAt(corner, 0), origin), z)) < 1e-6;
  });
  return faces.length === 1 ? faces[0]?.ID : undefined;
}

/** A frame on its plane, which may have moved since. It keeps its place and its directions as far as it can. */
export function standingOn(plane: Frame, frame: Frame): Frame {
  const { z } = plane;
  const facing = dot(frame.z, z);
  // A datum plane can have come to stand across its old place.
  if (facing < 0.1) return plane;
  const way = dot(minus(plane.origin, frame.origin), z) / facing;
  if (size(minus(z, frame.z)) + Math.abs(way) < 1e-6) return frame;
  const x = unit(across(z, frame.x));
  return { x, y: cross(z, x), z, origin: add(frame.origin, times(frame.z, way)) };
}
