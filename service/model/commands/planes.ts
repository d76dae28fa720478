// The planes on which sketches and other planes stand.
import { cross, dot, type Frame, planeAxes, pointAt, times, type Vec3 } from '../geometry/vector.ts';
import { Refusal, type Run } from './command.ts';

/** The plane of a face or a datum plane. Its origin is the point that is closest to the part's origin. */
export function planeOf({ document: { content } }: Run, id: number): Frame {
  const datum = content.entities.get(id)?.DefData;
  if (datum) {
    const [z, x, origin] = [datum.N, datum.X, datum.O].map(list =>
      Array.from(list ?? []),
    ) as unknown as Vec3[];
    if (z && x && origin) return { x, y: cross(z, x), z, origin };
  }
  const { A, D } = content.elements.get(id) ?? {};
  const normal = (A?.Surface as { Norm?: number[] } | undefined)?.Norm as Vec3 | undefined;
  const points = D?.[0]?.V;
  if (!normal || !points) throw new Refusal('请选择平面');
  const [x, y] = planeAxes(normal);
  return { x, y, z: normal, origin: times(normal, dot(normal, pointAt(points, 0))) };
}
