// What triangles tell of a mass.
import { areaOf, type Triangles, triangles, volumeOf } from '../geometry/mesh.ts';
import { add, cross, dot, minus, pointsOf, times, type Vec3 } from '../geometry/vector.ts';

type Meshes = readonly Pick<Triangles, 'V' | 'I'>[];

/**
 * Area, volume, and the volume's moment about the origin along the three axes. Far from there, rounding errors outweigh a
 * small body unless a point near it is given.
 */
export function roughMass(meshes: Meshes, near: Vec3 = [0, 0, 0]): readonly [number, number, ...Vec3] {
  const beside = meshes.map(({ V, I }) => ({ V: pointsOf(V).flatMap(point => minus(point, near)), I }));
  let moment: Vec3 = [0, 0, 0];
  for (const mesh of beside)
    for (const [a, b, c] of triangles(mesh))
      moment = add(moment, times(add(add(a, b), c), dot(a, cross(b, c)) / 24));
  const sum = (measure: (mesh: Meshes[number]) => number) =>
    beside.reduce((total, mesh) => total + measure(mesh), 0);
  const volume = sum(volumeOf);
  return [sum(areaOf), volume, ...add(moment, times(near, volume))];
}
