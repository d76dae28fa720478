// Moves faces: the surfaces of the picked ones move, and all others stay.
// Edges and vertices are where the surfaces meet afterwards.
import {
  across,
  add,
  dot,
  type Frame,
  frameOf,
  isShift,
  numbers,
  pointsOf,
  size,
  times,
  unit,
  type Vec3,
  WORLD,
} from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import type { Move } from '../state/state.ts';
import { movedAnnotation } from './annotations.ts';
import { MovedBody } from './MovedBody.ts';
import { reasons } from './refusalTexts.ts';
import { Skin } from './Skin.ts';

type Element = Plain<'ElementData'>;
type Elements = ReadonlyMap<number, Element>;
type Part = {
  readonly elements: Elements;
  readonly entities: ReadonlyMap<number, Plain<'EntityData'>>;
};

/** The elements that change, as they are afterwards, or why the faces can't be moved so. */
export function moveFaces(
  { elements, entities }: Part,
  { faces, matrix }: Move,
): Map<number, Element> | string {
  const changed = new Map<number, Element>();
  if (numbers(WORLD).every((number, i) => number === matrix[i])) return changed;
  const frame = withoutSliding(elements, faces, frameOf(matrix));
  const bodies: MovedBody[] = [];
  for (const { TopoData } of entities.values()) {
    const picked = (TopoData?.Faces ?? []).flatMap(({ ID = 0 }) => (faces.includes(ID) ? ID : []));
    if (picked.length === 0) continue;
    const body = new MovedBody(elements, new Skin(TopoData), picked, frame);
    const result = body.result();
    if (typeof result === 'string') return result;
    for (const [id, element] of result) changed.set(id, element);
    if (result.size > 0) bodies.push(body);
  }
  if (changed.size === 0) return reasons.nothing;
  const follow = (point: Vec3) =>
    bodies.reduce<Vec3 | undefined>((spot, body) => spot ?? body.follow(point), undefined) ?? point;
  for (const [id, element] of elements) {
    const DimensionData = element.DimensionData && movedAnnotation(element.DimensionData, frame, follow);
    if (DimensionData) changed.set(id, { ...element, DimensionData });
  }
  return changed;
}

/** A shift along a surface leaves it as it is, so it mustn't take along what is beside the face. */
function withoutSliding(elements: Elements, faces: readonly number[], frame: Frame): Frame {
  if (!isShift(frame)) return frame;
  const ways: Vec3[] = [];
  for (const face of faces)
    for (const normal of pointsOf(elements.get(face)?.D?.[0]?.N ?? [])) {
      const rest = ways.reduce((left, way) => across(way, left), normal);
      if (size(rest) > 1e-4) ways.push(unit(rest));
      if (ways.length === 3) return frame;
    }
  const origin = ways.reduce<Vec3>((sum, way) => add(sum, times(way, dot(way, frame.origin))), [0, 0, 0]);
  return { ...frame, origin };
}
