// Exact figures of faces and bodies after faces have moved: they change by as much as the triangles, which lack a little
// where edges are round.
import { areaOf, type Exact, type Mesh } from '../geometry/mesh.ts';
import { add, dot, minus, pointAt, pointsOf, times, type Vec3 } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import { roughMass } from './roughMass.ts';

type Element = Plain<'ElementData'>;
type Part = {
  readonly elements: ReadonlyMap<number, Element>;
  readonly made: ReadonlyMap<number, Plain<'EntityData'>>;
  readonly exact: ReadonlyMap<number, Exact>;
};

/** The figures that are others when a part has got these elements in place of its own. */
export function changedFigures(
  { elements, made, exact }: Part,
  changed: ReadonlyMap<number, Element>,
): Map<number, Exact> {
  const changedFace = (id: number): ChangedFace[] => {
    const [before, after] = [elements.get(id), changed.get(id)];
    const [old, now] = [before?.D?.[0] as Mesh | undefined, after?.D?.[0] as Mesh | undefined];
    if (!old || !now) return [];
    const surface = before?.A?.Surface;
    return [{ surface, area: exact.get(id)?.area ?? areaOf(old), before: old, after: now }];
  };
  const figures = [...exact].flatMap(([id, known]): [number, Exact][] => {
    const faces = made.get(id)?.TopoData?.Faces?.map(({ ID = 0 }) => ID) ?? [id];
    const moved = faces.flatMap(changedFace);
    return moved.length > 0 ? [[id, changedMass(known, moved)]] : [];
  });
  return new Map(figures);
}

/** A face before and after. */
type ChangedFace = {
  readonly surface: Plain<'AttributeData'>['Surface'];
  readonly area: number;
  readonly before: Mesh;
  readonly after: Mesh;
};

/** A plane lacks as much as before at its round edges. What a round wall lacks grows with it. */
function changedArea({ surface, area, before, after }: ChangedFace): number {
  const [old, now] = [areaOf(before), areaOf(after)];
  return surface?.kind === 'PlaneSurfaceData' ? area + now - old : (area * now) / (old || 1);
}

export function changedMass(known: Exact, faces: readonly ChangedFace[]): Exact {
  const area = faces.reduce((sum, face) => sum + changedArea(face) - face.area, known.area);
  if (known.volume === undefined || !known.center) return { area };
  const massOf = (meshes: readonly Mesh[]) => roughMass(meshes, known.center);
  const [old, now] = [massOf(faces.map(face => face.before)), massOf(faces.map(face => face.after))];
  let volume = known.volume + now[1] - old[1];
  const change: Vec3 = [now[2] - old[2], now[3] - old[3], now[4] - old[4]];
  let moment = add(times(known.center, known.volume), change);
  for (const { surface, area: exact, before, after } of faces) {
    const [start, end, normal] = [middleOf(before), middleOf(after), pointAt(before.N, 0)];
    const [way, lacking] = [minus(end, start), exact - areaOf(before)];
    if (surface?.kind === 'PlaneSurfaceData') {
      // What the plane lacks moves along with it.
      const change = lacking * dot(way, normal);
      volume += change;
      moment = add(moment, times(add(start, end), change / 2));
    } else if (surface?.kind === 'CylSurfaceData') {
      // So does what lies between the chords and arcs of a round wall: about twice its radius times the area that it lacks.
      // How that moves lengthwise is told by the planes at its ends.
      const axis = pointAt(surface.Axis ?? [], 0);
      const sideways = minus(way, times(axis, dot(way, axis)));
      const isHollow = dot(minus(pointAt(before.V, 0), start), normal) < 0;
      moment = add(moment, times(sideways, 2 * (surface.Radius ?? 0) * (isHollow ? -lacking : lacking)));
    }
  }
  return { area, volume, center: times(moment, 1 / (volume || 1)) };
}

function middleOf({ V }: Mesh): Vec3 {
  const points = pointsOf(V);
  return times(points.reduce(add, [0, 0, 0]), 1 / (points.length || 1));
}
