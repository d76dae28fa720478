// Faces, edges and vertices between points that have moved. What vanishes or turns over there is refused.
import { along } from '../geometry/along.ts';
import { type Loop, refillPlane } from '../geometry/fillPlane.ts';
import { areaOf, boxOf, type Mesh, triangles } from '../geometry/mesh.ts';
import { recordInFrame } from '../geometry/recordInFrame.ts';
import {
  add,
  cross,
  dot,
  type Frame,
  minus,
  place,
  placeBack,
  pointAt,
  print,
  size,
  times,
  turn,
  unit,
  type Vec3,
  WORLD,
} from '../geometry/vector.ts';
import { GeometryKind } from '../messages/kinds.ts';
import type { Plain } from '../messages/records.ts';
import { nameOf, placesOf } from './places.ts';
import { refillRound } from './refillRound.ts';
import { reasons } from './refusalTexts.ts';
import { type Spots, stretched } from './stretched.ts';
import { type Hold, meet, movedHold, type Surface } from './surfaces.ts';

type Element = Plain<'ElementData'>;

/** How deep the side of a triangle may lie inside a round face, in millimetres, unless the file has deeper ones. */
const slightCut = 0.05;

/** An edge or a vertex. */
export function movedEdge(element: Element, spots: Spots, frame: Frame): Element {
  const before = placesOf(element.D?.[0]?.V ?? []);
  const points = before.map(point => spots.get(nameOf(point)) ?? point);
  if (isWhole(before, points, frame)) return recordInFrame(element, frame);
  const V = points.flat();
  if (element.A?.Point) return { ...element, A: { Point: V }, D: [{ T: 'p', V }] };
  const arc = element.A?.Curve && arcThrough(points);
  // Chords are shorter than what bends, but by much the same share wherever the points have gone.
  const stretch = chords(points) / chords(before);
  return {
    ...element,
    ...(element.A?.Curve && !arc && { G: GeometryKind.FREE_CURVE }),
    A: {
      ...element.A,
      Geom: along(points, arc ? arc.length : stretch * (element.A?.Geom?.L ?? 0)),
      Curve: arc?.curve,
    },
    D: element.D?.map(piece => ({ ...piece, V })),
  };
}

const chords = (points: readonly Vec3[]): number =>
  points.slice(1).reduce((sum, point, i) => sum + size(minus(point, points[i] ?? point)), 0);

/** To the last digit, or else its points would no longer be those of what lies beside it. */
const isWhole = (before: readonly Vec3[], after: readonly Vec3[], frame: Frame) =>
  before.every((point, i) => size(minus(place(frame, point), after[i] ?? point)) === 0);

/** The circle on which points lie, if they do, from the first to the last of them. */
function arcThrough(points: readonly Vec3[]) {
  const [a, b, c] = [0, 1, 2].map(third => points[Math.ceil((third * (points.length - 1)) / 3)]);
  if (!a || !b || !c) return undefined;
  const [ab, ac] = [minus(b, a), minus(c, a)];
  const normal = cross(ab, ac);
  const center = add(
    a,
    times(
      add(times(cross(normal, ab), dot(ac, ac)), times(cross(ac, normal), dot(ab, ab))),
      1 / (2 * dot(normal, normal)),
    ),
  );
  const R = size(minus(a, center));
  if (!points.every(point => Math.abs(size(minus(point, center)) - R) < 1e-4)) return undefined;
  const chords = points.slice(1).map((point, i) => size(minus(point, points[i] ?? point)));
  const EA = chords.reduce((sum, chord) => sum + 2 * Math.asin(Math.min(1, chord / (2 * R))), 0);
  return { length: R * EA, curve: { kind: 'AttributeArcData', SA: 0, EA, R, CP: center } as const };
}

type Change = {
  readonly surface: Surface;
  /** For a face that moves. */
  readonly frame: Frame | undefined;
  /** The edges around it, as they were. */
  readonly loops: readonly Loop[];
  readonly spots: Spots;
};

export function movedFace(element: Element, change: Change): Element | string {
  const { frame, loops, spots } = change;
  const before = loops.flat(2);
  const after = before.map(point => spots.get(nameOf(point)) ?? point);
  if (frame && isWhole(before, after, frame)) return withBox(recordInFrame(element, frame));
  const rim = new Map(before.map((point, i) => [nameOf(point), after[i] ?? point]));
  const mesh = element.D?.[0] as Mesh;
  const names = new Set(placesOf(mesh.V).map(nameOf));
  const isPlane = change.surface.kind === 'plane';
  // A face whose triangles don't reach its edges would come apart.
  if (![...rim.keys()].every(name => names.has(name))) return reasons.round;
  // Points are known by their places: two that have come together would stay so, whatever moves next.
  if (new Set(Array.from(rim.values(), print)).size < rim.size) return reasons.crossing;
  const result = isPlane
    ? (movedPlane(mesh, change, rim) ?? reasons.crossing)
    : movedRound(mesh, change, rim);
  if (typeof result === 'string') return result;
  const Surface = frame ? recordInFrame(element.A?.Surface, frame) : element.A?.Surface;
  return withBox({ ...element, A: { ...element.A, Surface }, D: [{ T: 't', ...result }] });
}

function withBox(element: Element): Element {
  const mesh = element.D?.[0] as Mesh;
  return { ...element, A: { ...element.A, Geometry: { Area: areaOf(mesh), Box: boxOf(mesh.V) } } };
}

/**
 * The triangles of a plane go along with its edges. If that turns some of them over, or if some have corners within the
 * face, it is filled anew.
 */
function movedPlane(mesh: Mesh, { frame, loops, spots }: Change, rim: Spots): Mesh | undefined {
  const normal = frame ? turn(frame, pointAt(mesh.N, 0)) : pointAt(mesh.N, 0);
  const points = placesOf(mesh.V).map(point => rim.get(nameOf(point)));
  const known = points.flatMap(point => point ?? []);
  const pulled = { ...mesh, V: known, N: points.flatMap(() => normal) };
  if (known.length === mesh.V.length && turnedShare(pulled) < 1e-9) return pulled;
  const after = loops.map(loop => loop.map(edge => edge.map(point => spots.get(nameOf(point)) ?? point)));
  return refillPlane(normal, loops, after);
}

function movedRound(mesh: Mesh, change: Change, rim: Spots): Mesh | string {
  const pulled = pulledRound(mesh, change, rim);
  const isSlight = pulled && !isCutShort(pulled, mesh, 1.5);
  if (isSlight && turnedShare(pulled) < 1e-6) return pulled;
  const filled = filledRound(mesh, change, rim);
  // Now only its edges cut into the face. Around one that stays, their chords may become twice as long.
  // One that moves keeps its form, or else a rounding at its end has run far along it.
  if (filled && !isCutShort(filled, mesh, change.frame ? 1.5 : 4)) return filled;
  if (isSlight) return pulled;
  return pulled || filled ? reasons.round : reasons.crossing;
}

function pulledRound(mesh: Mesh, change: Change, rim: Spots): Mesh | undefined {
  // Few faces become so narrow that they need more than one step.
  for (const steps of [1, 8]) {
    const result = roundThrough(stretched(mesh, rim, steps), mesh, change, rim);
    if (result && turnedShare(result) < 1e-3) return result;
  }
  return undefined;
}

/** Edges that go around a face turn its triangles over, so it gets new ones. */
function filledRound(mesh: Mesh, { surface, frame = WORLD, loops }: Change, rim: Spots): Mesh | undefined {
  const after = (point: Vec3) => rim.get(nameOf(point)) ?? point;
  const filled =
    surface.around && refillRound(surface.around, loops.flat(), point => placeBack(frame, after(point)));
  if (!filled) return undefined;
  const up = (point: Vec3) => surface.holds(point)[0]?.up(point) ?? WORLD.origin;
  const isInside = dot(up(pointAt(mesh.V, 0)), pointAt(mesh.N, 0)) < 0;
  const V = filled.points.map(after);
  const N = V.map(point => times(turn(frame, up(placeBack(frame, point))), isInside ? -1 : 1));
  return { V: V.flat(), N: N.flat(), I: isInside ? filled.I.toReversed() : filled.I };
}

/** The points of the rim are exact, the others come from near the surface. */
function roundThrough(spots: Spots, mesh: Mesh, { frame, surface }: Change, rim: Spots): Mesh | undefined {
  const [V, N]: [number[], number[]] = [[], []];
  for (const [i, point] of placesOf(mesh.V).entries()) {
    const [key, normal] = [nameOf(point), pointAt(mesh.N, i)];
    const holds = surface.holds(point).map(hold => (frame ? movedHold(hold, frame) : hold));
    const spot = rim.get(key) ?? meet(holds, spots.get(key) ?? point);
    if (!spot) return undefined;
    V.push(...spot);
    N.push(...normalAt(holds, spot, surface, frame ? turn(frame, normal) : normal));
  }
  return { ...mesh, V, N };
}

function normalAt([hold]: readonly Hold[], at: Vec3, { kind }: Surface, old: Vec3): Vec3 {
  if (kind === 'free' || !hold) return old;
  const up = hold.up(at);
  return times(up, Math.sign(dot(up, old)));
}

function isCutShort(result: Mesh, before: Mesh, factor: number): boolean {
  const cut = deepestCut(result);
  return cut > slightCut && cut > factor * deepestCut(before);
}

/** How deep the sides of the triangles lie inside a round face, at most. The normals at their ends tell it. */
function deepestCut({ V, N, I }: Mesh): number {
  return Array.from(I).reduce((deepest, from, at) => {
    const to = I[at % 3 === 2 ? at - 2 : at + 1] ?? from;
    const [way, turned] = [V, N].map(values => minus(pointAt(values, to), pointAt(values, from)));
    return way && turned ? Math.max(deepest, Math.abs(dot(way, turned)) / 8) : deepest;
  }, 0);
}

/** How much of the area looks the wrong way. */
function turnedShare(mesh: Mesh): number {
  let [turned, all] = [0, 0];
  let at = 0;
  for (const [a, b, c] of triangles(mesh)) {
    const normal = [0, 1, 2].reduce<Vec3>(
      (sum, i) => add(sum, pointAt(mesh.N, mesh.I[at + i] ?? 0)),
      [0, 0, 0],
    );
    const area = dot(cross(minus(b, a), minus(c, a)), unit(normal));
    if (area < 0) turned -= area;
    all += Math.abs(area);
    at += 3;
  }
  return turned / (all || 1);
}
