// Curves come as chords. Here they get so many points that nobody sees the corners.
import { across, add, dot, minus, size, times, unit, type Vec3 } from '../model/geometry/vector.ts';

/** How far a chord may lie from its curve, in millimetres of the sheet. */
const off = 0.01;
/** Cosine of the angle from which two chords make a corner all the same. */
const corner = 0.6;

/** The centre is known for arcs. */
export function curved(all: readonly Vec3[], center?: Vec3): Vec3[] {
  const points = sparse(all);
  const last = points.length - 1;
  const isClosed = last > 2 && size(minus(points[last] as Vec3, points[0] as Vec3)) < 1e-6;
  const at = (i: number) => points[isClosed ? (i + last) % last : i];
  const ways = points.map((here, i) => wayAt(here, at(i - 1), at(i + 1), center));
  return points.flatMap((to, i) => {
    const from = points[i - 1];
    return from ? curve(from, to, ways[i - 1], ways[i]) : [to];
  });
}

/** On a small view the points lie closer than anybody sees. */
function sparse(points: readonly Vec3[]): Vec3[] {
  const kept: Vec3[] = [];
  for (const [i, point] of points.entries()) {
    const before = kept.at(-1);
    const isLast = i === points.length - 1;
    if (before && i > 1 && size(minus(point, before)) < 0.1) {
      if (!isLast) continue;
      if (kept.length > 1) kept.pop();
    }
    kept.push(point);
  }
  return kept;
}

/** Where the curve leads in a point, and how far that holds. */
type Way = { readonly along: Vec3; readonly reach: number };

function wayAt(here: Vec3, before?: Vec3, after?: Vec3, center?: Vec3): Way | undefined {
  if (center) {
    const chord = minus(after ?? here, before ?? here);
    const out = unit(minus(here, center));
    return { along: unit(minus(chord, times(out, dot(chord, out)))), reach: Infinity };
  }
  if (!before || !after) return undefined;
  const [one, other] = [minus(here, before), minus(after, here)];
  const lengths = [size(one), size(other)] as const;
  if (dot(one, other) < corner * lengths[0] * lengths[1]) return undefined;
  const along = unit(add(times(one, lengths[1] / lengths[0]), times(other, lengths[0] / lengths[1])));
  return { along, reach: 3 * Math.min(...lengths) };
}

/** The points behind the first one. */
function curve(from: Vec3, to: Vec3, start?: Way, end?: Way): Vec3[] {
  const chord = minus(to, from);
  const [along, long] = [unit(chord), size(chord)];
  const mirrored = (way?: Way): Way | undefined =>
    way && { ...way, along: minus(times(along, 2 * dot(along, way.along)), way.along) };
  const handle = (way: Way | undefined) =>
    way ? times(way.along, Math.min(long, way.reach) / 3) : times(chord, 1 / 3);
  const [first, second] = [handle(start ?? mirrored(end)), handle(end ?? mirrored(start))];
  // The middle of the curve lies so far from that of the chord.
  const bulge = (3 / 8) * size(minus(across(along, first), across(along, second)));
  const count = Math.min(64, Math.ceil(Math.sqrt(bulge / off))) || 1;
  return Array.from({ length: count }, (_, i) => {
    const [b, a] = [(i + 1) / count, 1 - (i + 1) / count];
    const ends = add(times(from, a ** 3 + 3 * a * a * b), times(to, b ** 3 + 3 * a * b * b));
    return add(ends, minus(times(first, 3 * a * a * b), times(second, 3 * a * b * b)));
  });
}
