// The lower half of an electronics housing: a shell with screw bosses, ribs and a field of ventilation slots.

import type { PartModel } from '../part/models.ts';
import { circle, rectangle } from '../sweeping/outline.ts';
import { rounding, wall } from '../sweeping/section.ts';

const [WIDTH, DEPTH, HEIGHT, THICKNESS, RADIUS] = [160, 100, 45, 4, 12];
const [COLUMNS, ROWS] = [14, 4];

const grid = <T>(columns: number, rows: number, make: (x: number, y: number) => T): T[] =>
  Array.from({ length: columns * rows }, (_, i) =>
    make((i % columns) - (columns - 1) / 2, Math.floor(i / columns) - (rows - 1) / 2),
  );

export const housing: PartModel = {
  features: [
    { key: 'shell', type: 'Extrude', name: '壳体' },
    { key: 'bosses', type: 'Extrude', name: '螺柱' },
    { key: 'ribs', type: 'Rib', name: '加强筋' },
    { key: 'vents', type: 'Pattern', name: '散热孔' },
    { key: 'edge', type: 'Fillet', name: '底边圆角' },
  ],

  build(part) {
    if (!part.has('shell')) return;
    part.solid('shell', { name: '下壳', look: { Color: '#8fa3b5' } }, solid => {
      const shapes = <T>(feature: string, made: T[]) => (part.has(feature) ? made : []);
      const outer = rectangle(0, 0, WIDTH, DEPTH, RADIUS);
      const inner = rectangle(0, 0, WIDTH - 2 * THICKNESS, DEPTH - 2 * THICKNESS, RADIUS - THICKNESS);
      const vents = shapes(
        'vents',
        grid(COLUMNS, ROWS, (x, y) => rectangle(x * 8, y * 15, 3, 11, 1.5)),
      );
      const ribs = shapes(
        'ribs',
        grid(2, 5, (x, y) => rectangle(x * 134, y * 10, 8, 2)),
      );
      const bosses = shapes(
        'bosses',
        grid(2, 2, (x, y) => [x * 134, y * 76] as const),
      );
      const radius = part.has('edge') ? 3 : 0;
      const on = (outlines: ReturnType<typeof circle>[]) => outlines.map(outline => ({ outline }));

      solid.band(outer, wall(radius, HEIGHT));
      solid.band(inner, wall(THICKNESS, HEIGHT, -1));
      solid.cap({ z: HEIGHT, up: true }, outer, on([inner]));
      solid.cap({ z: 0, up: false, out: -radius }, outer, on(vents));
      solid.cap(
        { z: THICKNESS, up: true },
        inner,
        on([...vents, ...ribs, ...bosses.map(([x, y]) => circle(x, y, 5))]),
      );

      solid.feature = part.feature('bosses');
      for (const [x, y] of bosses) {
        const [boss, hole] = [circle(x, y, 5), circle(x, y, 2)];
        solid.band(boss, wall(THICKNESS, 30));
        solid.band(hole, wall(12, 30, -1));
        solid.cap({ z: 30, up: true }, boss, on([hole]));
        solid.cap({ z: 12, up: true }, hole);
      }
      solid.feature = part.feature('ribs');
      for (const rib of ribs) {
        solid.band(rib, wall(THICKNESS, 14));
        solid.cap({ z: 14, up: true }, rib);
      }
      solid.feature = part.feature('vents');
      for (const vent of vents) solid.band(vent, wall(0, THICKNESS, -1));
      solid.feature = part.feature('edge');
      if (radius > 0) solid.band(outer, rounding(radius, -radius));
    });
  },
};
