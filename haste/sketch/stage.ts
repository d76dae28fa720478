// What lies in the sketch at first, and where there is room for more. One unit is one pixel.

import { TOP } from '../../service/model/geometry/standardPlanes.ts';
import type { PartModel } from '../../service/model/part/models.ts';
import { sketchOf } from '../../service/model/samples/sketchOf.ts';
import { circle, type Outline, polygon } from '../../service/model/sweeping/outline.ts';
import type { Dice } from '../dice.ts';

export type Place = readonly [x: number, y: number];
type Line = readonly [from: Place, to: Place];
type Circle = readonly [center: Place, radius: number];

const across: Line = [
  [-160, 185],
  [165, 185],
];
const lines: readonly Line[] = [
  [
    [-70, 100],
    [-70, 270],
  ],
  [
    [55, 110],
    [55, 260],
  ],
  [
    [120, 30],
    [175, 70],
  ],
];
const corners: readonly Place[] = [
  [-165, -155],
  [-45, -155],
  [-45, -60],
  [-165, -60],
];
const ring: Circle = [[90, -105], 42];
const knots: readonly Place[] = [
  [-145, -230],
  [-50, -265],
  [40, -220],
  [145, -252],
];
/** Belongs to another sketch, from which it can be taken over. */
export const outside: Line = [
  [-175, 295],
  [-115, 310],
];

const sides = corners.map((corner, i): Line => [corner, corners[(i + 1) % corners.length] ?? corner]);

const outline = ([from, to]: Line): Outline => [{ kind: 'line', from, to }];

/** A part of two sketches and nothing else. The last one is drawn in. */
export function stage(): PartModel {
  const drawn = [...[across, ...lines].map(outline), polygon(...corners), circle(...ring[0], ring[1])];
  const sketch = sketchOf(TOP, ...drawn);
  // Its first and last points are the tips of its tangents.
  const points = [[-120, -250] as const, ...knots, [170, -270] as const];
  const curves = [...sketch.curves, { kind: 'spline', id: 90, points } as const];
  return {
    planeHalf: 220,
    features: [
      { key: 'outside', type: 'Sketch', name: '草图1', sketch: sketchOf(TOP, outline(outside)) },
      { key: 'drawn', type: 'Sketch', name: '草图2', sketch: { ...sketch, curves } },
    ],
    build() {},
  };
}

const between = ([a, b]: Place, [c, d]: Place, share: number): Place => [
  Math.round(a + share * (c - a)),
  Math.round(b + share * (d - b)),
];
export const distance = ([a, b]: Place, [c, d]: Place): number => Math.hypot(a - c, b - d);
const tenth = [0, 0.1, 0.2, 0.3, 0.4, 0.5, 0.6, 0.7, 0.8, 0.9, 1];
const awayFrom = (place: Place, [from, to]: Line) =>
  Math.min(...tenth.map(share => distance(place, between(from, to, share))));

/** The sketch as its user knows it: what he has drawn is where he has drawn it. */
export class Paper {
  readonly across = across;
  readonly upright = lines[1] as Line;
  readonly short = lines[2] as Line;
  readonly corners = sides;
  readonly lines: Line[] = [across, ...lines, ...sides];
  readonly circles: Circle[] = [ring];
  readonly knots = knots;
  private readonly used: Place[] = [...this.lines.flat(), ring[0], ...knots];

  readonly dice: Dice;

  constructor(dice: Dice) {
    this.dice = dice;
  }

  /** A new place in line with nothing, so that nothing is suggested by accident. */
  free(from?: Place, reach = 110, least = 40): Place {
    const { between } = this.dice;
    const [x, y] = from ?? [0, 0];
    let place: Place = [0, 0];
    for (let tries = 0; tries < 200; tries += 1) {
      place = from
        ? [Math.round(x + between(-reach, reach)), Math.round(y + between(-reach, reach))]
        : [Math.round(between(-175, 175)), Math.round(between(-280, 265))];
      const isInReach = Math.abs(place[0]) < 180 && place[1] > -280 && place[1] < 275;
      if (isInReach && (!from || distance(from, place) > least) && this.isFree(place, tries < 140)) break;
    }
    this.used.push(place);
    return place;
  }

  private isFree(place: Place, isAlone: boolean): boolean {
    const isAligned = ([x, y]: Place) => Math.abs(x - place[0]) < 8 || Math.abs(y - place[1]) < 8;
    return !(
      (isAlone && this.used.some(isAligned)) ||
      this.used.some(other => distance(other, place) < 22) ||
      this.lines.some(line => awayFrom(place, line) < 20) ||
      this.circles.some(([center, radius]) => Math.abs(distance(place, center) - radius) < 20)
    );
  }

  /** Somewhere on a line, but neither in its middle nor near its ends. */
  on([from, to]: Line, share = this.dice.oneOf([0.14, 0.32, 0.68, 0.86])): Place {
    const least = Math.min(0.32, 20 / distance(from, to));
    return between(from, to, Math.min(Math.max(share, least), 1 - least));
  }

  around([[x, y], radius]: Circle, turn = this.dice.oneOf([0.3, 2, 3.7, 5.5])): Place {
    return [Math.round(x + radius * Math.cos(turn)), Math.round(y + radius * Math.sin(turn))];
  }

  onAnything(): Place {
    const { dice, lines, circles } = this;
    return dice.chance(0.8) ? this.on(dice.oneOf(lines)) : this.around(dice.oneOf(circles));
  }
}
