// What triangles tell of a mass.
import { areaOf, type Triangles, triangles, volumeOf } from '../geometry/mesh.ts';
import { add, cross, dot, times, type Vec3 } from '../geometry/vector.ts';

type Meshes = readonly Pick<Triangles, 'V' | 'I'>[];

/** Area, volume, and the volume's moment about the origin along the three axes. */
export function roughMass(meshes: Meshes): readonly [number, number, ...Vec3] {
  let moment: Vec3 = [0, 0, 0];
  for (const mesh of meshes)
    for (const [a, b, c] of triangles(mesh))
      moment = add(moment, times(add(add(a, b), c), dot(a, cross(b, c)) / 24));
  const sum = (measure: (mesh: Meshes[number]) => number) =>
    meshes.reduce((total, mesh) => total + measure(mesh), 0);
  return [sum(areaOf), sum(volumeOf), ...moment];
}
