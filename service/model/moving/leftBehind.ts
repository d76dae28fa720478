// Dimensions and labels stand where they were put, and nobody measures them anew. So they go with the faces on which they
// stood: none is better than a wrong one.
import { EntityKind } from '../kinds.ts';
import { faceBits, pointBit } from '../measuring/bitsOf.ts';
import { shortestWay } from '../measuring/shortestWay.ts';
import type { Mesh } from '../mesh.ts';
import type { Plain } from '../records.ts';
import { minus, pointsOf, size, type Vec3 } from '../vector.ts';

type Element = Plain<'ElementData'>;
type Elements = ReadonlyMap<number, Element>;

/** In millimetres. The chords of a round edge lie a little beside it. */
const [beside, exactly] = [0.1, 1e-6];

/** The features whose annotations lose a face on which they stand. */
export function leftBehind(elements: Elements, changed: Elements): number[] {
  const faces = [...changed].flatMap(([id, after]) => {
    const before = elements.get(id);
    return before?.T === EntityKind.FACE ? { before, after } : [];
  });
  const isLeft = (point: Vec3) =>
    faces.some(({ before, after }) => {
      const way = wayTo(before, point);
      return way < beside && wayTo(after, point) > way + exactly;
    });
  return [...elements.values()].flatMap(({ FID = 0, DimensionData }) =>
    pointsOf(DimensionData?.GeomPnts ?? []).some(isLeft) ? FID : [],
  );
}

const wayTo = ({ D }: Element, point: Vec3): number =>
  size(minus(...shortestWay(faceBits(D?.[0] as Mesh), [pointBit(point)])));
