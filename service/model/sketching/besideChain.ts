// The outline at a distance from a chain of curves. The copies of all curves, one after the other, enclose an area that
// runs over itself wherever there is no room for them. Only what borders on its inside belongs to the outline.
import { cross, distance, dot, times, unit, type Vec2 } from '../sketches/flat.ts';
import { arc, at, line, nearest, type Shape, slopeAt } from '../sketches/shapes.ts';
import { away } from '../sketches/spots.ts';
import { areaOf } from './areas.ts';
import { fittedBeside, pointBeside } from './beside.ts';
import { type Chain, endOf, outlineOf, type Step } from './chains.ts';
import { crossings, endless, part } from './crossings.ts';
import { strokesOf, turnsAround } from './turns.ts';

type Reach = readonly [from: number, to: number];

/** A curve on the way along all copies. */
type Leg = {
  readonly shape: Shape;
  readonly backward: boolean;
  /** What lies at the distance can belong to the outline. A border can't, but ends it. A path only leads on. */
  readonly role: 'outline' | 'border' | 'path';
  /** The curve that it lies beside. If it is round, it leads around the end of that. */
  readonly step: Step;
  readonly aside: number;
  readonly isRound?: boolean;
};

/** A piece of the outline. */
export type Copy = Pick<Leg, 'shape' | 'step' | 'aside' | 'isRound'> & { readonly isCut: boolean };

const turned = ({ curve, backward }: Step): Step => ({ curve, backward: !backward });

/** An open chain is followed there and back, on the right, so that its copies enclose an area, too. */
function legsBeside({ steps, closed }: Chain, aside: number): Leg[] {
  const back = steps.map(turned).reverse();
  const [first, second] = aside < 0 ? [steps, back] : [back, steps];
  const way = closed ? steps : [...first, ...second];
  const side = closed ? aside : -Math.abs(aside);
  return way.map((step, i): Leg => {
    const own = step.backward ? -side : side;
    const shape = fittedBeside(step.curve, own);
    const role = i < steps.length ? 'outline' : 'border';
    const common = { step, aside: own, backward: step.backward };
    if (shape) return { ...common, shape, role };
    const [from, to] = [0, 1].map(t => pointBeside(step.curve, own, t)) as [Vec2, Vec2];
    return { ...common, shape: line(from, to), role: 'path' };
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
  const path = (shape: Shape): Leg => ({ ...a, shape, backward: false, role: 'path' });
  const toLeft = (a.backward ? -a.aside : a.aside) > 0;
  const turn = cross(into, out);
  // Copies on the inside of a corner cross each other.
  if (toLeft ? turn > 1e-9 : turn < -1e-9)
    return { end, start, legs: [path(line(from, corner)), path(line(corner, to))] };

  // On its outside they are made longer until they meet. Bent ones may meet far away only, or nowhere.
  const farthest = (2 * distance(from, corner)) / Math.sqrt((1 + dot(into, out)) / 2);
  const isPath = a.role === 'path' || b.role === 'path';
  const [tip] = (isPath ? [] : crossings(a.shape, b.shape, endless(a.shape), endless(b.shape)))
    .filter(({ here, there }) => (end === 0 ? here < 0 : here > 1) && (start === 0 ? there < 0 : there > 1))
    .filter(tip => distance(tip.at, corner) < farthest)
    .sort((one, other) => distance(one.at, corner) - distance(other.at, corner));
  if (tip) return { end: tip.here, start: tip.there, legs: [] };
  const isCap = a.step.curve === b.step.curve || a.role === 'border' || b.role === 'border';
  const round: Leg = {
    ...a,
    shape: toLeft ? arc(corner, to, from) : arc(corner, from, to),
    backward: toLeft,
    role: isCap ? 'border' : 'outline',
    isRound: true,
  };
  return { end, start, legs: [round] };
}

/** The whole way around, without gaps. */
function closedWay(legs: readonly Leg[]): Leg[] {
  const corners = legs.map((leg, i) => cornerOf(legs.at(i - 1) ?? leg, leg));
  return legs.flatMap((leg, i) => {
    const [before, after] = [corners[i], corners[(i + 1) % corners.length]];
    const [start, end] = [before?.start ?? 0, after?.end ?? 1];
    const [from, to] = leg.backward ? [end, start] : [start, end];
    const shape = from === 0 && to === 1 ? leg.shape : part(leg.shape, from, to);
    return [...(before?.legs ?? []), { ...leg, shape }];
  });
}

/** From end to end, and a little more: an end that only nearly lies on another curve isn't where they cross. */
const WHOLE: Reach = [-1e-9, 1 + 1e-9];

/** The pieces of a leg between the others that cross it. */
function reachesOf(leg: Leg, legs: readonly Leg[]): Reach[] {
  if (leg.role === 'path') return [[0, 1]];
  const cuts = legs
    .filter(other => other !== leg && other.role !== 'path')
    .flatMap(other => crossings(leg.shape, other.shape, WHOLE, WHOLE).map(({ here }) => here))
    .filter(here => here > 1e-6 && here < 1 - 1e-6)
    .sort((a, b) => a - b);
  return [0, ...cuts].map((from, i) => [from, cuts[i] ?? 1]);
}

/** Where a line or an arc leads that lies on another one, as places along that. */
function overlap(a: Shape, b: Shape): Reach | undefined {
  if (a.kind !== b.kind || (a.kind !== 'line' && a.kind !== 'arc')) return undefined;
  const isBeside = [0, 0.5, 1].some(t => Math.abs(away(a, at(b, t))) > 1e-6);
  const [from, to] = [0, 1].map(t => nearest(a, at(b, t))).sort((one, other) => one - other) as [
    number,
    number,
  ];
  return isBeside || from > 1 - 1e-6 || to < 1e-6 ? undefined : [from, to];
}

/** Curves on both sides of a gap that has closed may have copies that lie on each other. These become one. */
function merged(copies: readonly Copy[]): Copy[] {
  const all: Copy[] = [];
  for (const copy of copies) {
    const reaches = all.map(({ shape }) => overlap(shape, copy.shape));
    const i = reaches.findIndex(reach => reach !== undefined);
    const [other, reach] = [all[i], reaches[i]];
    if (!other || !reach) all.push(copy);
    else all[i] = { ...other, shape: part(other.shape, Math.min(0, reach[0]), Math.max(1, reach[1])) };
  }
  return all;
}

export function besideChain(chain: Chain, aside: number): Copy[] {
  const legs = closedWay(legsBeside(chain, aside));
  const reaches = legs.map(leg => reachesOf(leg, legs));
  const outline = legs.flatMap(({ shape, backward }, i) => {
    const strokes = (reaches[i] ?? []).flatMap(reach => strokesOf(shape, reach));
    return backward ? strokes.map(({ from, to, ...rest }) => ({ ...rest, from: to, to: from })) : strokes;
  });
  const inside = chain.closed && areaOf(outlineOf(chain.steps)) < 0 ? -1 : 1;
  const borders = ({ shape, backward }: Leg, [from, to]: Reach): boolean => {
    const middle = (from + to) / 2;
    const step = backward ? -1e-8 : 1e-8;
    const [within, beyond] = [inside, -inside].map(
      side => inside * turnsAround(outline, pointBeside(shape, side * step, middle)),
    );
    return (within ?? 0) > 0 && (beyond ?? 0) <= 0;
  };
  const copies = legs.flatMap((leg, i) => {
    if (leg.role !== 'outline') return [];
    const kept: [number, number][] = [];
    for (const [from, to] of (reaches[i] ?? []).filter(reach => borders(leg, reach))) {
      const last = kept.at(-1);
      if (last?.[1] === from) last[1] = to;
      else kept.push([from, to]);
    }
    return kept.map(([from, to]): Copy => {
      const isCut = from > 0 || to < 1;
      return { ...leg, isCut, shape: isCut ? part(leg.shape, from, to) : leg.shape };
    });
  });
  return merged(copies);
}
