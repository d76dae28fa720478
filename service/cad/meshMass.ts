// What loose triangles weigh.
import { areApart, boxAround } from '../model/geometry/Box.ts';
import { normalOf, type Triangles, triangles } from '../model/geometry/mesh.ts';
import { add, middle, minus, times, type Vec3 } from '../model/geometry/vector.ts';
import { roughMass } from '../model/measuring/roughMass.ts';
import type { CadMass } from './CadModel.ts';

export function meshMass(mesh: Triangles): CadMass {
  const { low, high } = boxAround([mesh.V]);
  const near = middle(low, high);
  const [area, volume, ...moment] = roughMass([mesh], near);
  const center = times(moment, 1 / volume);
  // Where only some of the surfaces are inside out, the centre can lie beside all of them.
  const isBeside = areApart({ low: center, high: center }, { low, high });
  if (isBeside || !isClosed(mesh, near, volume)) return { area, volume: 0, center: near };
  // Some files turn a whole surface inside out.
  return { area, volume: Math.abs(volume), center };
}

/** A closed surface encloses the same along each axis, but for small gaps, which many files have. */
function isClosed(mesh: Triangles, near: Vec3, volume: number): boolean {
  let along: Vec3 = [0, 0, 0];
  for (const triangle of triangles(mesh)) {
    const [x, y, z] = normalOf(triangle);
    const [a, b, c] = triangle.map(corner => minus(corner, near)) as [Vec3, Vec3, Vec3];
    const [far, wide, high] = times(add(add(a, b), c), 1 / 6);
    along = add(along, [far * x, wide * y, high * z]);
  }
  return along.every(one => Math.abs(one / volume - 1) < 0.01);
}
