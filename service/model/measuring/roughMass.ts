// What triangles tell of a mass.
import { areaOf, type Exact, type Triangles, triangles, volumeOf } from '../mesh.ts';
import { add, cross, dot, times, type Vec3 } from '../vector.ts';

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

/** Exact figures change by as much as the triangles of the faces that were moved. */
export function changedMass(known: Exact, before: Meshes, after: Meshes): Exact {
  const [old, now] = [roughMass(before), roughMass(after)];
  const area = known.area + now[0] - old[0];
  if (known.volume === undefined || !known.center) return { area };
  const volume = known.volume + now[1] - old[1];
  const moment = known.center.map((value, axis) => {
    const [left, right] = [now[axis + 2] ?? 0, old[axis + 2] ?? 0];
    return value * (known.volume ?? 0) + left - right;
  }) as unknown as Vec3;
  return { area, volume, center: times(moment, 1 / (volume || 1)) };
}
