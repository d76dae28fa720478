// How often an outline leads around a point.
// Arcs count as they are: drawn in straight pieces, they would pass on the wrong side of what lies close to them.
import { distance, FULL, type Vec2 } from '../../geometry/flat.ts';
import { at, polyline, type Round, roundOf, type Shape } from '../../sketchShapes/shapes.ts';

/** A piece that only rises or only falls. */
type Stroke = { readonly from: Vec2; readonly to: Vec2; readonly bow: Bow | undefined };
type Bow = { readonly center: Vec2; readonly radius: number; readonly isRight: boolean };

export function strokesOf(
  shape: Shape,
  [start, end]: readonly [number, number],
  backward: boolean,
): Stroke[] {
  const pieces = (places: readonly number[], bowAt: (place: number) => Bow | undefined = () => undefined) =>
    places.slice(1).map((next, i): Stroke => {
      const place = places[i] ?? next;
      const [from, to] = [at(shape, place), at(shape, next)];
      const bow = bowAt((place + next) / 2);
      return backward ? { from: to, to: from, bow } : { from, to, bow };
    });
  if (shape.kind === 'arc') {
    const { center, from, sweep } = roundOf(shape) as Round;
    const radius = distance(center, at(shape, 0));
    const tops = [-3, -1, 1, 3, 5, 7]
      .map(quarters => ((quarters * FULL) / 4 - from) / sweep)
      .filter(place => place > start && place < end);
    return pieces([start, ...tops, end], place => ({
      center,
      radius,
      isRight: at(shape, place)[0] > center[0],
    }));
  }
  // An even number, so that the middle of a curve lies on its pieces.
  const count = shape.kind === 'line' ? 1 : 2 * polyline(shape, [start, end]).length;
  return pieces(Array.from({ length: count + 1 }, (_, i) => start + ((end - start) * i) / count));
}

function acrossAt({ from, to, bow }: Stroke, y: number): number {
  if (!bow) return from[0] + ((to[0] - from[0]) * (y - from[1])) / (to[1] - from[1]);
  const half = Math.sqrt(Math.max(bow.radius ** 2 - (y - bow.center[1]) ** 2, 0));
  return bow.center[0] + (bow.isRight ? half : -half);
}

/** Counter-clockwise. */
export function turnsAround(strokes: readonly Stroke[], [x, y]: Vec2): number {
  const passed = strokes.filter(stroke => stroke.from[1] > y !== stroke.to[1] > y && x < acrossAt(stroke, y));
  return passed.reduce((turns, { from, to }) => turns + (to[1] > from[1] ? 1 : -1), 0);
}
