// A board on which every kind of dimension, arrow, tolerance, frame and symbol is shown once.

import type { Vec2 } from '../geometry/flat.ts';
import { TOP } from '../geometry/standardPlanes.ts';
import { WORLD } from '../geometry/vector.ts';
import type { PartModel } from '../part/models.ts';
import { type Outline, rectangle } from '../sweeping/outline.ts';
import { wall } from '../sweeping/section.ts';
import { cells } from './legendCells.ts';

const [COLUMNS, WIDTH, HEIGHT, DEPTH] = [4, 64, 40, 6];
const ROWS = Math.ceil(cells.length / COLUMNS);

/** The board stands on the ground, and its first cell is at the top left. */
const middleOf = (place: number): Vec2 => [
  ((place % COLUMNS) - (COLUMNS - 1) / 2) * WIDTH,
  (ROWS - Math.floor(place / COLUMNS) - 0.5) * HEIGHT,
];

const shifted = (outline: Outline, [dx, dy]: Vec2): Outline => {
  const shift = ([x, y]: Vec2): Vec2 => [x + dx, y + dy];
  return outline.map(segment =>
    segment.kind === 'line'
      ? { ...segment, from: shift(segment.from), to: shift(segment.to) }
      : { ...segment, center: shift(segment.center) },
  );
};

const drawn = cells.map(([name, cell], place) => {
  const type = cell.hole ? 'Dimension' : 'Label';
  return { key: `annotation${place}`, name, type, cell, middle: middleOf(place) };
});

export const legend: PartModel = {
  features: [
    { key: 'board', type: 'Extrude', name: '标牌' },
    ...drawn.map(({ key, name, type }) => ({ key, name, type })),
  ],

  build(part) {
    if (!part.has('board')) return;
    part.solid('board', { name: '标牌' }, solid => {
      solid.frame = WORLD;
      const rim = rectangle(0, (ROWS * HEIGHT) / 2, COLUMNS * WIDTH, ROWS * HEIGHT, 8);
      const holes = drawn.flatMap(({ cell, middle }) => (cell.hole ? [shifted(cell.hole, middle)] : []));
      const outlines = holes.map(outline => ({ outline }));
      solid.band(rim, wall(-DEPTH, 0));
      for (const hole of holes) solid.band(hole, wall(-DEPTH, 0, -1));
      solid.cap({ z: -DEPTH, up: false }, rim, outlines);
      solid.cap({ z: 0, up: true }, rim, outlines);
    });
    for (const { key, cell, middle } of drawn) if (part.has(key)) part.annotation(key, cell.draw(middle));

    const keys = (type: string) => drawn.filter(one => one.type === type).map(({ key }) => key);
    const origin = [0, (ROWS * HEIGHT) / 2, 0] as const;
    part.view('前视图', 'BaseView', { ...WORLD, origin }, [...keys('Dimension'), ...keys('Label')]);
    part.view('上视图', 'BaseView', { ...TOP, origin }, []);
    part.view('尺寸', 'CustomView', { ...WORLD, origin: [...middleOf(9), 0] }, keys('Dimension'));
    part.view('标注', 'CustomView', { ...WORLD, origin: [...middleOf(33), 0] }, keys('Label'));
  },
};
