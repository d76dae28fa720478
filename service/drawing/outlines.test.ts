import { readFileSync } from 'node:fs';
import { inflateSync } from 'node:zlib';
import { expect, it } from 'vitest';
import { convert } from '../cad/convert.ts';
import { asModel } from '../cad/kept.ts';
import { NearestSurface } from '../cad/thumbnail/NearestSurface.ts';
import { normalOf, type Triangle } from '../model/geometry/mesh.ts';
import {
  type Frame,
  placeAll,
  scaled,
  unit,
  type Vec3,
  viewFrom,
  WORLD,
  within,
} from '../model/geometry/vector.ts';
import { Kernel } from '../model/kernel.ts';
import { PartDocument } from '../model/part/PartDocument.ts';
import type { PartPieces } from '../model/part/PartPieces.ts';
import { type Outline, rectangle } from '../model/sweeping/outline.ts';
import { rounding, slope } from '../model/sweeping/section.ts';
import type { Placed } from './Body.ts';
import { bodiesIn } from './bodies.ts';
import { drawView } from './drawView.ts';
import { PdfPage } from './PdfPage.ts';

/** The pixels in a millimetre, and in the width of the picture. */
const [fine, width] = [5, 1000];

/** Which pixels are covered by the bodies. */
function shadowOf(bodies: readonly Placed[], view: Frame): NearestSurface {
  const surface = new NearestSurface(width, width);
  for (const { body, frame } of bodies)
    for (const { mesh } of body.faces) {
      // What lies behind the sheet isn't drawn there.
      const points = placeAll(within(view, frame), mesh.V).map((value, i) =>
        i % 3 === 2 ? value + 1000 : value * fine,
      );
      surface.draw({ points, normals: Float64Array.from(mesh.N) }, mesh.I, 1);
    }
  return surface;
}

/** The pixels beside the lines that are drawn. */
function inkOf(bodies: readonly Placed[], view: Frame): Set<number> {
  const page = new PdfPage(200, 200);
  drawView(page, bodies, view, { hidden: false, pen: 0.35 });
  const content = inflateSync(page.bytes.subarray(page.bytes.indexOf('stream\n') + 7)).toString();
  const ink = new Set<number>();
  for (const path of content.split('\n').filter(mark => mark.endsWith(' S'))) {
    const numbers = (path.match(/[\d.-]+/g) ?? []).map(value => Number(value) * fine);
    for (let at = 2; at < numbers.length; at += 2) {
      const [fromX = 0, fromY = 0, toX = 0, toY = 0] = numbers.slice(at - 2, at + 2);
      const steps = Math.ceil(Math.hypot(toX - fromX, toY - fromY)) || 1;
      for (let step = 0; step <= steps; step += 1)
        for (const [x, y] of around)
          ink.add(
            Math.round(fromY + ((toY - fromY) * step) / steps + y) * width +
              Math.round(fromX + ((toX - fromX) * step) / steps + x),
          );
    }
  }
  return ink;
}
const reach = [-2, -1, 0, 1, 2];
const around = reach.flatMap(x => reach.map(y => [x, y] as const));

const built: Readonly<Record<string, (part: PartPieces) => void>> = {
  /** Moulded: from the parting line in the middle its walls lean inward by half a degree, up to round rims. */
  lid: part =>
    part.solid('lid', { name: '盖' }, solid => {
      solid.frame = WORLD;
      const outline = rectangle(0, 0, 90, 60, 8);
      const lean = 20 * Math.tan(Math.PI / 360);
      for (const way of [1, -1]) {
        solid.band(outline, slope(0, 20 * way, -lean));
        solid.band(
          outline,
          rounding(20 * way, 3 * way).map(point => ({ ...point, out: point.out - lean })),
        );
        solid.cap({ z: 23 * way, up: way > 0, out: -lean - 3 }, outline);
      }
    }),
  /** Of its far rim only the part is seen where the circle begins and ends. */
  cup: part =>
    part.solid('cup', { name: '杯' }, solid => {
      solid.frame = WORLD;
      const rim: Outline = [
        { kind: 'arc', center: [0, 0], radius: 20, from: Math.PI / 4, sweep: 2 * Math.PI },
      ];
      solid.band(rim, slope(0, 40, 5));
      solid.cap({ z: 0, up: false }, rim);
      solid.cap({ z: 40, up: true, out: 5 }, rim);
    }),
  /** Loose triangles whose sides are shorter than anybody sees. */
  disc: part => {
    const count = 500;
    const rim = (i: number, z: number): Vec3 => {
      const angle = (i / count) * 2 * Math.PI;
      return [25 * Math.cos(angle), 25 * Math.sin(angle), z];
    };
    const corners = Array.from({ length: count }, (_, i): Triangle[] => [
      [rim(i, 0), rim(i + 1, 0), rim(i + 1, 9)],
      [rim(i, 0), rim(i + 1, 9), rim(i, 9)],
      [[0, 0, 9], rim(i, 9), rim(i + 1, 9)],
      [[0, 0, 0], rim(i + 1, 0), rim(i, 0)],
    ]).flat();
    part.mesh('disc', { name: '圆盘' }, meshOf(corners));
  },
  /** Loose triangles, too: its wall is widest now at the upper end, now at the lower one. */
  ring: part => {
    const corner = (i: number, z: number): Vec3 => {
      const out = (Math.abs(z) > 5 ? 24 : 25) + Math.max(0, Math.sign(z) * Math.sin((i * Math.PI) / 4)) / 10;
      return [out * Math.cos((i * Math.PI) / 120), out * Math.sin((i * Math.PI) / 120), z];
    };
    const corners = Array.from({ length: 240 }, (_, i) =>
      [-8, -5, 5].flatMap((low, band): Triangle[] => {
        const high = [-5, 5, 8][band] ?? 0;
        const [a, b, c, d] = [corner(i, low), corner(i + 1, low), corner(i + 1, high), corner(i, high)];
        const isRising = Math.cos(((i + 0.5) * Math.PI) / 4) > 0;
        return isRising
          ? [
              [a, b, d],
              [b, c, d],
            ]
          : [
              [a, b, c],
              [a, c, d],
            ];
      }),
    ).flat();
    part.mesh('ring', { name: '环' }, meshOf(corners));
  },
};

const meshOf = (corners: readonly Triangle[]) => ({
  V: corners.flat(2),
  N: corners.flatMap(triangle => [1, 2, 3].flatMap(() => unit(normalOf(triangle)))),
  I: corners.flat().map((_, i) => i),
});

async function modelOf(name: string) {
  const build = built[name];
  if (build) return new PartDocument({ features: [], build }).whole;
  if (!name.endsWith('.step')) return new Kernel().document(name).whole;
  const { model } = await convert(new Map([[name, readFileSync(`service/cad/${name}`)]]), name);
  return new Kernel(() => asModel(model)).document(name).whole;
}

it.each([
  ['coil.step', 7],
  ['flange', 0.8],
  ['fixture', 1],
  ['joint', 0.8],
  ['lid', 1],
  ['cup', 1],
  ['disc', 1],
  ['ring', 1],
])('the outlines of %s have no gaps', async (name, scale) => {
  const bodies = bodiesIn(await modelOf(name));
  for (const direction of [
    [0, 0, 1],
    [1, 1, 1],
    [3, 2, 5],
  ] as const) {
    const view = scaled(viewFrom(direction, [0, 1, 0]), scale, [100, 100, 0]);
    const [surface, ink] = [shadowOf(bodies, view), inkOf(bodies, view)];
    const isEmpty = (pixel: number) => surface.colorAt(pixel) < 0;
    const ends = Array.from({ length: width * width }, (_, pixel) => pixel).filter(
      pixel => !isEmpty(pixel) && [1, -1, width, -width].some(way => isEmpty(pixel + way)),
    );
    expect(ends.length).toBeGreaterThan(500);
    const bare = ends.filter(pixel => !ink.has(pixel));
    // Between two triangles a pixel may be left out.
    expect(bare.length / ends.length, String(direction)).toBeLessThan(0.005);
  }
});
