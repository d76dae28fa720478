import { expect, it } from 'vitest';
import { at, bond, picks, SketchClient, splineBatch, typed } from './testClient.ts';

type Place = readonly [x: number, y: number];

const FIXED = 12;
/** Only splines that run through their points have tangents. */
const tangents = { Intp: { IsClosed: 0, Directions: [], Magnitude: [] }, Ctrl: {} };
type Kind = keyof typeof tangents;
const through: readonly Place[] = [
  [10, 0],
  [20, 10],
  [15, 20],
  [10, 30],
];

const shownAs = (points: readonly Place[]) => points.map(place => place.join()).join(' ');
const mirrored = (points: readonly Place[]) => points.map(([x, y]): Place => [0 - x, y]);

class Outline extends SketchClient {
  readonly spline: number;

  constructor(kind: Kind = 'Intp') {
    super();
    this.send(...splineBatch(`create${kind}Curve`, through, tangents[kind]));
    this.spline = [...this.elements.keys()][0] ?? 0;
  }

  line(from: Place, to: Place, ...Constraints: object[]): number {
    return this.change('createLine', { StartPnt: at(...from), EndPnt: at(...to), Constraints })[0] ?? 0;
  }

  edit(CurveId: number, points: readonly Place[], kind: Kind = 'Intp'): void {
    this.send(...splineBatch(`edit${kind}Curve`, points, { CurveId, ...tangents[kind] }));
  }
}

it.each([
  ['gets a point', 'Intp', through.toSpliced(2, 0, [18, 15])],
  ['loses one', 'Intp', through.toSpliced(2, 1)],
  ['gets a point that pulls it', 'Ctrl', through.toSpliced(2, 0, [18, 15])],
] as const)('a mirrored spline stays mirrored when either half %s', (_, kind, points) => {
  for (const half of [0, 1]) {
    const client = new Outline(kind);
    const { spline } = client;
    const axis = client.line([0, -20], [0, 40]);
    const ends = [client.line([0, 0], [10, 0], bond(5, [spline, 2], [-1, 3]))];
    ends.push(client.line([0, 30], [10, 30], bond(5, [spline, 3], [-1, 3])));
    const copies = client.change('mirror2d', { EdgeIds: [spline, ...ends], AxisId: axis, MirrorCopy: 1 });
    const [twin = 0, ...twinEnds] = copies.slice(0, 3);
    const others = () => [axis, ...ends, ...twinEnds].map(id => client.shown(id));
    const before = others();

    client.edit(half ? twin : spline, half ? mirrored(points) : points, kind);
    expect([spline, twin].map(id => client.shown(id))).toEqual([shownAs(points), shownAs(mirrored(points))]);
    expect([others(), client.status]).toEqual([before, 'Normal']);
    // They are still bound to each other, and what they are mirrored at stays where it is.
    client.edit(spline, points.with(1, [25, 12]), kind);
    expect([twin, axis].map(id => client.shown(id))).toEqual([
      shownAs(mirrored(points.with(1, [25, 12]))),
      '0,-20 0,40',
    ]);
  }
});

it('an axis that a finger drags by its middle turns about the corner that holds it', () => {
  const client = new Outline();
  const base = client.line([0, -20], [30, -20]);
  client.change('addConstraint', { Type: FIXED, ...picks([base]) });
  const axis = client.line([0, -20], [0, 40], bond(5, [base, 2], [-1, 2]));
  const [twin] = client.change('mirror2d', { EdgeIds: [client.spline], AxisId: axis, MirrorCopy: 1 });
  const before = client.shown(twin);
  client.drag(axis, 0, [0, 10], [10, 10]);
  expect(client.shown(axis)).toBe('0,-20 18,34');
  expect(client.shown(twin)).not.toBe(before);
});

it('a fixed spline is fixed in its new form, and the copy beside another one lets go', () => {
  const client = new Outline();
  const { spline } = client;
  const aside = { OffsetOnPlane: 1, OffsetCurveIds: [spline], OffsetDis: typed(3) };
  const [copy = 0] = client.change('createOffsetCurve', aside);
  client.change('addConstraint', { Type: FIXED, ...picks([spline]) });
  const points = through.toSpliced(2, 1);
  client.edit(spline, points);
  client.edit(spline, points.with(1, [30, 10]));
  expect([client.shown(spline), client.status]).toEqual([shownAs(points), 'Normal']);

  client.edit(copy, through);
  client.edit(copy, through.with(1, [40, 10]));
  expect([client.shown(copy), client.shown(spline)]).toEqual([
    shownAs(through.with(1, [40, 10])),
    shownAs(points),
  ]);
});

it('binds no splines to each other whose points differ in number', () => {
  const client = new Outline();
  const axis = client.line([0, -20], [0, 40]);
  client.send(...splineBatch('createIntpCurve', mirrored(through.slice(1)), tangents.Intp));
  const other = [...client.elements.keys()].at(-1);
  const before = [client.spline, axis, other].map(id => client.shown(id));
  client.change('addConstraint', { Type: 24, ...picks([axis, client.spline, other]) });
  expect([client.spline, axis, other].map(id => client.shown(id))).toEqual(before);
  expect(client.status).toBe('Failed');
});
