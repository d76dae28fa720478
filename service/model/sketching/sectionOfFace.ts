// Where a face passes through the plane of a sketch, triangle by triangle.
// Each triangle is flat, but its sides bend as the face and its edges do: a section through a round disc ends on its rim, not on a
// chord of that.
import { between, type Vec2 } from '../geometry/flat.ts';
import type { Mesh } from '../geometry/mesh.ts';
import { dot, type Frame, minus, type Vec3 } from '../geometry/vector.ts';
import type { Bit } from '../measuring/Bit.ts';
import { faceBits } from '../measuring/bitsOf.ts';
import { facesOf, outlineOf } from '../measuring/outlineOf.ts';
import type { Content } from '../state/content.ts';
import { inPlane } from './modelInPlane.ts';

/** In millimetres. */
const exactly = 1e-6;

/** A triangle that lies in the plane has no section. */
export function cutsOf({ elements, entities }: Content, id: number, frame: Frame): [Vec2, Vec2][] {
  const height = (bit: Bit, end: number) => {
    const exact = dot(minus(placeOf(bit, end), frame.origin), frame.z);
    return Math.abs(exact) < exactly ? 0 : exact;
  };
  /** Where a side passes through the plane, if it does so between its ends or at its start. */
  const passage = (side: Bit): Vec2[] => {
    const [low, high] = [height(side, 0), height(side, 1)];
    if (low === 0) return [inPlane(frame)(placeOf(side, 0))];
    if (low * high >= 0) return [];
    if (side.off > exactly) return side.halves().flatMap(passage);
    const [from, to] = [0, 1].map(end => inPlane(frame)(placeOf(side, end))) as [Vec2, Vec2];
    return [between(from, to, low / (low - high))];
  };
  const mesh = elements.get(id)?.D?.[0] as Mesh | undefined;
  const outline = outlineOf(facesOf(entities).get(id) ?? {}, elements);
  return (mesh ? faceBits(mesh, outline) : []).flatMap(triangle => {
    const [start, end, third] = triangle.sides().flatMap(passage);
    return start && end && !third ? [[start, end]] : [];
  });
}

const placeOf = ({ corners }: Bit, end: number): Vec3 => corners[end]?.at.toArray() ?? [0, 0, 0];
