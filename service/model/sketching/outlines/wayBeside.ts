// The way along the copies of all curves of a chain: how they join at its corners.
import { cross, distance, dot, times, unit, type Vec2 } from '../../geometry/flat.ts';
import { fittedBeside, pointBeside } from '../../sketchShapes/beside.ts';
import { crossings, endless, part } from '../../sketchShapes/crossings.ts';
import { arc, at, line, type Shape, slopeAt } from '../../sketchShapes/shapes.ts';
import { type Chain, endOf, type Step } from './chains.ts';

export type Leg = {
  readonly shape: Shape;
  readonly backward: boolean;
  /** What lies at the distance can belong to the outline. A border can't, but ends it. A path only leads on. */
  readonly role: 'outline' | 'border' | 'path';
  /** The curve that it lies beside. If it is round, it leads around the end of that. */
  readonly step: Step;
  readonly aside: number;
  readonly isRound?: boolean;
};

const turned = ({ curve, backward }: Step): Step => ({ curve, backward: !backward });

/** An open chain is followed there and back, on the right, so that its copies enclose an area, too. */
function copiesOf({ steps, closed }: Chain, aside: number): Leg[] {
  const back = steps.map(turned).reverse();
  const [first, second] = aside < 0 ? [steps, back] : [back, steps];
  const way = closed ? steps : [...first, ...second];
  const side = closed ? aside : -Math.abs(aside);
  return way.map((step, i): Leg => {
    const { curve, backward } = step;
    const own = { step, backward, aside: backward ? -side : side };
    const shape = fittedBeside(curve, own.aside);
    if (shape) return { ...own, shape, role: i < steps.length ? 'outline' : 'border' };
    const [from, to] = [0, 1].map(t => pointBeside(curve, own.aside, t)) as [Vec2, Vec2];
    return { ...own, shape: line(from, to), role: 'path' };
  });
}

/** How a copy leads to the next one: up to which place, by which other legs, and where the next one begins. */
type Corner = { readonly end: number; readonly start: number; readonly legs: readonly Leg[] };

/** Copies run in the directions of their curves. */
const heading = ({ step: { curve, backward } }: Leg, t: number) =>
  times(unit(slopeAt(curve, t)), backward ? -1 : 1);

function cornerOf(a: Leg, b: Leg): Corner {
  const [end, start] = [a.backward ? 0 : 1, b.backward ? 1 : 0];
  const [from, to] = [at(a.shape, end), at(b.shape, start)];
  if (distance(from, to) < 1e-6) return { end, start, legs: [] };

  const corner = endOf(a.step);
  const [into, out] = [heading(a, end), heading(b, start)];
  const isLeft = a.backward ? a.aside < 0 : a.aside > 0;
  const turn = cross(into, out);
  // On the inside of a corner the copies cross each other.
  if (isLeft ? turn > 1e-9 : turn < -1e-9) {
    const path = [line(from, corner), line(corner, to)];
    return { end, start, legs: path.map(shape => ({ ...a, shape, backward: false, role: 'path' })) };
  }

  // On its outside they run on until they meet. Bent ones may meet far away or nowhere, and an arc leads around instead.
  const farthest = (2 * distance(from, corner)) / Math.sqrt((1 + dot(into, out)) / 2);
  const isCopy = a.role !== 'path' && b.role !== 'path';
  const [tip] = (isCopy ? crossings(a.shape, b.shape, endless(a.shape), endless(b.shape)) : [])
    .filter(({ here, there }) => (end === 0 ? here < 0 : here > 1) && (start === 0 ? there < 0 : there > 1))
    .filter(({ at }) => distance(at, corner) < farthest)
    .sort((one, other) => distance(one.at, corner) - distance(other.at, corner));
  if (tip) return { end: tip.here, start: tip.there, legs: [] };
  const shape = isLeft ? arc(corner, to, from) : arc(corner, from, to);
  const isBorder = a.step.curve === b.step.curve || a.role === 'border' || b.role === 'border';
  const role = isBorder ? 'border' : 'outline';
  return { end, start, legs: [{ ...a, shape, backward: isLeft, role, isRound: true }] };
}

export function wayBeside(chain: Chain, aside: number): Leg[] {
  const copies = copiesOf(chain, aside);
  const corners = copies.map((copy, i) => cornerOf(copies.at(i - 1) ?? copy, copy));
  return copies.flatMap((copy, i) => {
    const [before, after] = [corners[i], corners[(i + 1) % corners.length]];
    const [start, end] = [before?.start ?? 0, after?.end ?? 1];
    const [from, to] = copy.backward ? [end, start] : [start, end];
    const shape = from === 0 && to === 1 ? copy.shape : part(copy.shape, from, to);
    return [...(before?.legs ?? []), { ...copy, shape }];
  });
}
