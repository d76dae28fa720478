// Where the points within a face go when its rim moves.
import type { Mesh } from '../geometry/mesh.ts';
import { add, minus, size, times, unit, type Vec3 } from '../geometry/vector.ts';
import { nameOf, placesOf } from './places.ts';

/** Points by their names. */
export type Spots = ReadonlyMap<string, Vec3>;

const none: Vec3 = [0, 0, 0];

/** Each point goes as far as those around it. In several steps none overtakes another, however narrow the face becomes. */
export function stretched({ V, I }: Mesh, rim: Spots, steps: number): Spots {
  const points = new Map(placesOf(V).map(point => [nameOf(point), point]));
  const names = [...points.keys()];
  const goals = names.map(name => rim.get(name));
  if (goals.every(Boolean)) return rim;
  const places = new Map(names.map((name, place) => [name, place]));
  const corners = placesOf(V).map(point => places.get(nameOf(point)) ?? 0);
  const triangles = Array.from(I, corner => corners[corner] ?? 0);
  let spots = [...points.values()];
  let shifts = names.map(() => none);
  for (let left = steps; left > 0; left -= 1) {
    shifts = shifts.map((shift, i) => {
      const [goal, spot] = [goals[i], spots[i]];
      return goal && spot ? times(minus(goal, spot), 1 / left) : shift;
    });
    const beside = besideOf(triangles, spots);
    settle(
      shifts,
      beside.map((others, i) => (goals[i] ? [] : others)),
    );
    spots = spots.map((spot, i) => add(spot, shifts[i] ?? none));
  }
  return new Map(names.map((name, i) => [name, spots[i] ?? none]));
}

type Beside = { readonly place: number; readonly weight: number };

/** Those with nothing beside them stay as they are. */
function settle(shifts: Vec3[], beside: readonly (readonly Beside[])[]) {
  let most = 1;
  for (let round = 0; round < 100 && most > 1e-4; round += 1) {
    most = 0;
    for (const [i, others] of beside.entries()) {
      if (others.length === 0) continue;
      const [before, shift] = [shifts[i] ?? none, meanOf(others, shifts)];
      most = Math.max(most, size(minus(shift, before)));
      shifts[i] = shift;
    }
  }
}

function meanOf(others: readonly Beside[], shifts: readonly Vec3[]): Vec3 {
  let [x, y, z, all] = [0, 0, 0, 0];
  for (const { place, weight } of others) {
    const shift = shifts[place] ?? none;
    x += weight * shift[0];
    y += weight * shift[1];
    z += weight * shift[2];
    all += weight;
  }
  return [x / all, y / all, z / all];
}

/** What is around each point, weighted so that it is their mean, and stays it when a plane is stretched. */
function besideOf(triangles: readonly number[], spots: readonly Vec3[]): Beside[][] {
  const beside: Beside[][] = spots.map(() => []);
  for (const [at, corner] of triangles.entries()) {
    const start = at - (at % 3);
    const others = [1, 2].map(next => triangles[start + ((at + next) % 3)] ?? 0);
    const ways = others.map(place => minus(spots[place] ?? none, spots[corner] ?? none));
    const [one = none, other = none] = ways.map(unit);
    // The tangent of half the angle between them.
    const width = size(minus(one, other)) / Math.max(1e-6, size(add(one, other)));
    for (const [i, place] of others.entries())
      beside[corner]?.push({ place, weight: width / size(ways[i] ?? none) });
  }
  return beside;
}
