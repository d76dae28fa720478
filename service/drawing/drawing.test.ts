import { inflateSync } from 'node:zlib';
import { expect, it } from 'vitest';
import type { Vec2 } from '../model/geometry/flat.ts';
import { TOP } from '../model/geometry/standardPlanes.ts';
import type { Vec3 } from '../model/geometry/vector.ts';
import { PartDocument } from '../model/part/PartDocument.ts';
import type { PartPieces } from '../model/part/PartPieces.ts';
import { circle, type Outline, polygon, rectangle } from '../model/sweeping/outline.ts';
import { hollow, rounding, type Section, slope, wall } from '../model/sweeping/section.ts';
import { drawing } from './drawing.ts';

type Line = { width: number; isDashed: boolean; points: [x: number, y: number][] };
type Build = (part: PartPieces) => void;

function drawingOf(build: Build, { hiddenLinesVisible = 0, name = '零件' } = {}) {
  const part = new PartDocument({ features: [], build });
  const choice = { drawingSize: 1, drawingType: 0, hiddenLinesVisible };
  return drawing({ name, choice, model: part.whole });
}

/** What is written on the sheet of a part. */
async function pageOf(build: Build, hiddenLinesVisible = 0): Promise<string> {
  const { pages } = await drawingOf(build, { hiddenLinesVisible });
  const content = Buffer.from(pages);
  return inflateSync(content.subarray(content.indexOf('stream\n') + 7)).toString();
}

/** The lines of the views by their places on an A3 sheet. The frame and the title block follow them. */
async function viewsOf(build: Build, withHidden = 0) {
  const views = { front: [] as Line[], left: [] as Line[], top: [] as Line[], whole: [] as Line[] };
  let [width, isDashed] = [0, false];
  for (const mark of (await pageOf(build, withHidden)).split('\n')) {
    const pen = /^(.*) w \[(.*)\]/.exec(mark);
    if (pen) [width, isDashed] = [Number(pen[1]), pen[2] !== ''];
    if (width === 0.7) break;
    const numbers = mark.endsWith('S') ? (mark.match(/[\d.-]+/g) ?? []).map(Number) : [];
    const points = numbers.flatMap((x, i): Line['points'] => (i % 2 ? [] : [[x, numbers[i + 1] ?? 0]]));
    const [x, y] = points[0] ?? [0, 0];
    if (points.length === 0) continue;
    const view = y > 187 ? (x < 190 ? 'front' : 'left') : x < 190 ? 'top' : 'whole';
    views[view].push({ width, isDashed, points });
  }
  return views;
}

const prism = (part: PartPieces, name: string, outline: Outline, [from, to]: [number, number], body = {}) =>
  part.solid(name, { name, ...body }, solid => {
    solid.band(outline, wall(from, to));
    solid.cap({ z: from, up: false }, outline);
    solid.cap({ z: to, up: true }, outline);
  });

const middle = (lines: readonly Line[], axis: 0 | 1) => {
  const values = lines.flatMap(({ points }) => points.map(point => point[axis]));
  return (Math.min(...values) + Math.max(...values)) / 2;
};

it('sets the left view to the right of the front view, and the top view below it', async () => {
  // A plate with a pin that stands at its left, near the front.
  const { front, left, top, whole } = await viewsOf(part => {
    prism(part, 'plate', rectangle(0, 0, 60, 40, 1), [0, 10]);
    prism(part, 'pin', circle(-20, -10, 3), [10, 30]);
  });
  const highest = (lines: readonly Line[]) => {
    const height = Math.max(...lines.flatMap(({ points }) => points.map(([, y]) => y)));
    return lines.filter(({ points }) => points.every(([, y]) => y > height - 1));
  };
  expect(middle(highest(front), 0)).toBeLessThan(middle(front, 0) - 10);
  expect(middle(highest(left), 0)).toBeGreaterThan(middle(left, 0) + 5);
  const pin = top.filter(({ points }) => points.length > 20);
  expect(middle(pin, 0)).toBeLessThan(middle(top, 0) - 10);
  expect(middle(pin, 1)).toBeLessThan(middle(top, 1) - 5);
  expect(middle(top, 0)).toBeCloseTo(middle(front, 0), 1);
  expect(whole.length).toBeGreaterThan(10);
});

/** A block with a hole through it, from the front to the back. */
const block: Build = part =>
  part.solid('block', { name: 'block' }, solid => {
    const [outline, hole] = [rectangle(0, 0, 60, 40, 1), circle(0, 0, 9)];
    solid.frame = { x: [1, 0, 0], y: [0, 1, 0], z: [0, 0, 1], origin: [0, 0, 0] };
    solid.band(outline, wall(0, 30));
    solid.band(hole, wall(0, 30, -1));
    solid.cap({ z: 0, up: false }, outline, [{ outline: hole }]);
    solid.cap({ z: 30, up: true }, outline, [{ outline: hole }]);
  });

it('shows hidden lines as dashes where they are wanted, each once and none under a solid line', async () => {
  const dashes = async (withHidden: number) =>
    Object.values(await viewsOf(block, withHidden)).map(
      lines => lines.filter(({ isDashed }) => isDashed).length,
    );
  expect(await dashes(0)).toEqual([0, 0, 0, 0]);
  expect(await dashes(1)).toEqual([0, 2, 2, 0]);
});

it('draws a part far from its origin like any other', async () => {
  const at = (origin: Vec3) =>
    pageOf(part =>
      part.solid('ball', { name: 'ball' }, solid => {
        solid.frame = { ...TOP, origin };
        solid.band(circle(0, 0, 9), wall(0, 30));
        solid.cap({ z: 0, up: false }, circle(0, 0, 9));
        solid.cap({ z: 30, up: true }, circle(0, 0, 9));
      }),
    );
  const lines = async (origin: Vec3) => (await at(origin)).split('\n').length;
  expect(await lines([31_000, -8000, 5000])).toBe(await lines([0, 0, 0]));
});

it('shows the bodies that the workspace shows, and what is seen through a clear one', async () => {
  const linesWith = async (body: object) => {
    const { top } = await viewsOf(part => {
      prism(part, 'pin', circle(0, 0, 3), [0, 10]);
      prism(part, 'cover', rectangle(0, 0, 40, 30, 1), [10, 20], body);
    });
    return [top.some(({ points }) => points.length > 20), top.length > 4];
  };
  expect(await linesWith({})).toEqual([false, true]);
  expect(await linesWith({ look: { Opacity: '0.4' } })).toEqual([true, true]);
  expect(await linesWith({ hidden: true })).toEqual([true, false]);
  const alone = (look: object) =>
    pageOf(part => prism(part, 'cover', rectangle(0, 0, 40, 30, 1), [10, 20], { look }));
  expect(await alone({ Opacity: '0.4' })).toBe(await alone({}));
});

it('hides what is right behind a wall of loose triangles, though their normals lean towards a rounding', async () => {
  const { top } = await viewsOf(part => {
    prism(part, 'pin', circle(0, 0, 3), [0, 10]);
    part.mesh(
      'wall',
      { name: 'wall' },
      {
        V: [-30, 12, -20, -30, 12, 20, 30, 12, 20, 30, 12, -20],
        N: [-0.2, 0.98, 0, -0.2, 0.98, 0, 0, 1, 0, 0, 1, 0],
        I: [0, 1, 2, 0, 2, 3],
      },
    );
  });
  expect(top.map(({ points }) => points.length).filter(count => count > 5)).toEqual([]);
});

it('draws a fine line where one body runs into another', async () => {
  const rings = async (foot: number, body = {}) => {
    const { whole } = await viewsOf(part => {
      prism(part, 'plate', rectangle(0, 0, 60, 40, 1), [0, 10], body);
      prism(part, 'pin', circle(0, 0, 8), [foot, 30], body);
    });
    return whole.filter(({ width, points }) => width < 0.2 && points.length > 10).length;
  };
  expect(await rings(5)).toBe(1);
  expect(await rings(15)).toBe(0);
  // The pin comes out again on the far side of the clear plate.
  expect(await rings(-10, { look: { Opacity: '0.4' } })).toBe(1);
});

/** A plate with a hole that becomes wider towards the viewer, and has a rounded rim if there is a radius. */
const moulded =
  (hole: Outline, lean: number, radius: number): Build =>
  part => {
    const rim: Section = rounding(10 - radius, radius).map(({ out, z, normal: [away, up] }) => ({
      out: lean - out,
      z,
      normal: [-away, up],
    }));
    part.solid('plate', { name: 'plate' }, solid => {
      solid.band(rectangle(0, 0, 40, 40), wall(0, 10));
      solid.band(hole, slope(0, 10 - radius, lean, -1));
      if (radius > 0) solid.band(hole, rim);
      solid.cap({ z: 0, up: false }, rectangle(0, 0, 40, 40), [{ outline: hole }]);
      solid.cap({ z: 10, up: true }, rectangle(0, 0, 40, 40), [{ outline: hole, out: lean + radius }]);
    });
  };

it.each([
  ['a steep wall as one bold line', circle(0, 0, 9), { lean: 0.04, radius: 0, bold: 1, thin: 0 }],
  ['two rims that nearly touch as one', circle(0, 0, 9), { lean: 0.08, radius: 0, bold: 1, thin: 0 }],
  ['an edge beside an outline thin', circle(0, 0, 9), { lean: 0.2, radius: 0, bold: 1, thin: 1 }],
  ['where a rounding begins thin', circle(0, 0, 9), { lean: 0.04, radius: 3, bold: 1, thin: 1 }],
  ['no joints across a rounding', rectangle(0, 0, 26, 20, 5), { lean: 0.04, radius: 3, bold: 8, thin: 8 }],
])('draws %s', async (_, hole, { lean, radius, bold, thin }) => {
  const { top } = await viewsOf(moulded(hole, lean, radius));
  const countOf = (pen: number) => top.filter(({ width }) => width === pen).length;
  expect([countOf(0.35) - 4, countOf(0.17), top.length - 4]).toEqual([bold, thin, bold + thin]);
});

it('shows where the rounding at the foot of a slender boss ends', async () => {
  const { left } = await viewsOf(part =>
    part.solid('boss', { name: 'boss' }, solid => {
      const [plate, boss] = [rectangle(0, 0, 30, 20), circle(0, 0, 3)];
      solid.band(plate, wall(-3, 0));
      solid.band(boss, hollow(0, 2.5));
      solid.band(boss, wall(2.5, 12));
      solid.cap({ z: -3, up: false }, plate);
      solid.cap({ z: 0, up: true }, plate, [{ outline: boss, out: 2.5 }]);
      solid.cap({ z: 12, up: true }, boss);
    }),
  );
  expect(left.filter(({ width }) => width === 0.17).length).toBe(1);
});

it('draws the parting line from which the walls of a moulded part lean away by a degree', async () => {
  const { front } = await viewsOf(part =>
    part.solid('lid', { name: 'lid' }, solid => {
      const outline = rectangle(0, 0, 40, 40, 5);
      const lean = 10 * Math.tan(Math.PI / 180);
      for (const way of [1, -1]) {
        solid.band(outline, slope(0, 10 * way, -lean));
        solid.cap({ z: 10 * way, up: way > 0, out: -lean }, outline);
      }
    }),
  );
  const isLevel = ({ points }: Line) => points.every(([, y]) => y === points[0]?.[1]);
  const widths = front.filter(isLevel).map(({ width }) => width);
  // It leads round both corners, as the upper and the lower edge do.
  expect(widths).toEqual(Array.from({ length: 9 }, () => 0.35));
});

/** It bulges: four planes follow each other, with a degree between them. */
const panel = polygon([-20, 0], [-10, -0.3], [0, -0.4], [10, -0.3], [20, 0], [20, 10], [-20, 10]);
const circleOfPlanes = polygon(
  ...Array.from({ length: 180 }, (_, i): Vec2 => {
    const angle = (i * Math.PI) / 90;
    return [20 * Math.cos(angle), 20 * Math.sin(angle)];
  }),
);

it.each([
  ['each slight bend of a panel', panel, 3],
  ['none between the 180 planes of which a program has made a cylinder', circleOfPlanes, 0],
])('draws %s', async (_, outline, bends) => {
  const { front } = await viewsOf(part => prism(part, 'body', outline, [0, 30]));
  const isUpright = ({ points }: Line) => points.every(([x]) => x === points[0]?.[0]);
  expect(front.filter(isUpright).length).toBe(2 + bends);
});

it('draws the foot of a body that stands on another one as boldly as its other edges', async () => {
  const { whole } = await viewsOf(part => {
    prism(part, 'plate', rectangle(0, 0, 60, 40), [0, 10]);
    prism(part, 'block', rectangle(0, 0, 20, 20), [10, 20]);
  });
  expect(new Set(whole.map(({ width }) => width))).toEqual(new Set([0.35]));
});

it('leaves nothing of a step that is too low to be drawn', async () => {
  const { front } = await viewsOf(part => {
    prism(part, 'block', rectangle(0, 0, 60, 60), [0, 30]);
    prism(part, 'label', rectangle(0, 0, 40, 40), [30, 30.15]);
  });
  expect(front.length).toBe(4);
});

it('draws one line where a short edge touches a longer one behind it', async () => {
  const { front } = await viewsOf(part => {
    prism(part, 'block', rectangle(0, 0, 60, 30), [0, 30]);
    prism(part, 'label', rectangle(0, -20, 20, 10), [10, 29.87]);
  });
  // The upper edge of the label isn't there.
  expect(front.length).toBe(7);
});

/** A circle as programs write it that divide a tube along its length. */
const halves = (radius: number): Outline =>
  [1, 2].map(half => ({ kind: 'arc', center: [0, 0], radius, from: half * Math.PI, sweep: Math.PI }));

it('draws the outer rim of a thin tube bold all round', async () => {
  const { whole } = await viewsOf(part =>
    part.solid('tube', { name: 'tube' }, solid => {
      const [outside, bore] = [halves(20), halves(19.8)];
      solid.band(outside, wall(0, 30));
      solid.band(bore, wall(0, 30, -1));
      solid.cap({ z: 0, up: false }, outside, [{ outline: bore }]);
      solid.cap({ z: 30, up: true }, outside, [{ outline: bore }]);
    }),
  );
  const widths = whole
    .filter(({ width, points }) => width === 0.35 && points.length > 50)
    .map(({ points }) => Math.max(...points.map(([x]) => x)) - Math.min(...points.map(([x]) => x)));
  // Both halves of the near rim and one of the far end. The inner rim is 84.5 wide.
  expect(widths.map(Math.floor)).toEqual([85, 85, 85]);
});

it('draws where a rounding begins all round a face that is seen at an angle', async () => {
  const { whole } = await viewsOf(part =>
    part.solid('block', { name: 'block' }, solid => {
      const outline = rectangle(0, 0, 40, 40, 15);
      solid.band(outline, wall(0, 20));
      solid.band(outline, rounding(20, 5));
      solid.cap({ z: 0, up: false }, outline);
      solid.cap({ z: 25, up: true, out: -5 }, outline);
    }),
  );
  // The four corners of its top, and those three below them that can be seen.
  expect(whole.filter(({ width, points }) => width === 0.17 && points.length > 2).length).toBe(7);
});

it('ends a line where it goes behind another body', async () => {
  const { top } = await viewsOf(part => {
    prism(part, 'cover', rectangle(-20, 0, 40, 40), [10, 20]);
    prism(part, 'strip', polygon([-7, -15], [-3, -15], [11, 15], [7, 15]), [0, 5]);
  });
  const isUpright = ({ points }: Line) => points.every(([x]) => x === points[0]?.[0]);
  const placesOf = (lines: readonly Line[]) => lines.flatMap(({ points }) => points.map(([x]) => x));
  const slanted = top.filter(({ points: [from, to] }) => from?.[0] !== to?.[0] && from?.[1] !== to?.[1]);
  expect(Math.min(...placesOf(slanted))).toBeCloseTo(Math.max(...placesOf(top.filter(isUpright))), 1);
});

/** Of loose triangles, as a text file holds them. */
const disc =
  (radius: number, height: number): Build =>
  part => {
    const corner = (i: number, z: number): Vec3 => {
      const angle = (i / 40) * 2 * Math.PI;
      return [radius * Math.cos(angle), radius * Math.sin(angle), z];
    };
    const triangles = Array.from({ length: 40 }, (_, i) => [
      [corner(i, 0), corner(i + 1, 0), corner(i + 1, height)],
      [corner(i, 0), corner(i + 1, height), corner(i, height)],
      [[0, 0, height], corner(i, height), corner(i + 1, height)],
      [[0, 0, 0], corner(i + 1, 0), corner(i, 0)],
    ]).flat(2);
    const V = triangles.flatMap((point, i) => point.map(value => value + ((i % 3) * radius) / 30_000));
    part.mesh(
      'disc',
      { name: 'disc' },
      { V, N: V.map((_, i) => (i % 3) / 2), I: triangles.map((_, i) => i) },
    );
  };

it('draws loose triangles as a surface, though a text file rounds their corners each by itself', async () => {
  const { top } = await viewsOf(disc(30, 9));
  // The disc from the side.
  expect(top.length).toBe(4);
});

it('draws a small pin of loose triangles with its sides, also at 1:5', async () => {
  const { top } = await viewsOf(part => {
    prism(part, 'plate', rectangle(0, 0, 420, 420), [-420, -5]);
    disc(1.5, 3)(part);
  });
  // Those of the plate, and those of the pin from the side.
  expect(top.length).toBe(4 + 4);
});

it.each([
  [20, '4:1'],
  [30, '2.5:1'],
  [80, '1:1'],
  [200, '1:2.5'],
  [300, '1:4'],
  [420, '1:5'],
])('draws a cube of %s mm at %s', async (width, scale) => {
  const page = await pageOf(part => prism(part, 'cube', rectangle(0, 0, width, width, 1), [0, width]));
  expect(page).toContain(`<${Buffer.from(scale).toString('hex')}> Tj`);
});

it('draws a sheet for an empty part, and its Chinese name in the picture, too', async () => {
  const pictures = ['上盖', '底座'].map(async name => (await drawingOf(() => {}, { name })).picture);
  const [one, other] = await Promise.all(pictures);
  expect(one).not.toEqual(other);
});
