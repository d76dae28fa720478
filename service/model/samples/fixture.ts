// A clamping fixture with a bit of everything that a part can hold.
// It has a sketch, datums, a thread, coloured and see-through faces, a hidden body and a scanned mesh.
import type { Mesh } from '../geometry/mesh.ts';
import { TOP } from '../geometry/standardPlanes.ts';
import { cross, minus, unit, type Vec3 } from '../geometry/vector.ts';
import type { PartModel } from '../part/models.ts';
import { circle, rectangle } from '../sweeping/outline.ts';
import { rounding, slope, wall } from '../sweeping/section.ts';
import { sketchOf } from './sketchOf.ts';

const [PLATE, STUD] = [14, 60];

/** A grip with eight flutes, as a scanner would bring it. */
function grip(center: Vec3, radius: number): Mesh {
  const [rows, columns] = [36, 96];
  const point = (row: number, column: number): Vec3 => {
    const [latitude, longitude] = [(row / rows) * Math.PI, (column / columns) * 2 * Math.PI];
    const size = radius * (1 + 0.07 * Math.cos(8 * longitude) * Math.sin(latitude) ** 2);
    const ring = size * Math.sin(latitude);
    return [
      center[0] + ring * Math.cos(longitude),
      center[1] + 0.7 * size * Math.cos(latitude),
      center[2] - ring * Math.sin(longitude),
    ];
  };
  const mesh: Mesh = { V: [], N: [], I: [] };
  for (let row = 0; row <= rows; row += 1)
    for (let column = 0; column <= columns; column += 1) {
      // At a pole the row is a single point without a direction, so the direction is taken a little beside it.
      const inside = Math.min(Math.max(row, 0.01), rows - 0.01);
      const along = minus(point(inside + 0.005, column), point(inside - 0.005, column));
      const around = minus(point(inside, column + 0.005), point(inside, column - 0.005));
      mesh.V.push(...point(row, column));
      mesh.N.push(...unit(cross(along, around)));
      if (row === 0 || column === 0) continue;
      const here = row * (columns + 1) + column;
      const above = here - columns - 1;
      mesh.I.push(above - 1, here - 1, here, above - 1, here, above);
    }
  return mesh;
}

export const fixture: PartModel = {
  planeHalf: 70,
  features: [
    {
      key: 'outline',
      type: 'Sketch',
      name: '草图1',
      sketch: sketchOf(TOP, rectangle(0, 0, 120, 80, 10), circle(0, 0, 9)),
    },
    { key: 'plate', type: 'Extrude', name: '底板' },
    { key: 'plane', type: 'DatumPlane', name: '基准面1' },
    { key: 'axis', type: 'DatumLine', name: '基准轴1' },
    { key: 'stud', type: 'Extrude', name: '螺杆' },
    { key: 'thread', type: 'Thread', name: '螺纹' },
    { key: 'washer', type: 'Extrude', name: '垫圈' },
    { key: 'cover', type: 'Extrude', name: '护罩' },
    { key: 'grip', type: 'Mesh', name: '手柄网格' },
  ],
  variables: [
    {
      VariableName: 'height',
      VariableExpression: String(PLATE),
      VariableType: 'Length',
      VariableUnit: 'mm',
      VariableValue: PLATE,
      SystemValue: PLATE,
    },
  ],

  build(part) {
    const height = part.variable('height', PLATE);
    const [plate, hole, shaft] = [rectangle(0, 0, 120, 80, 10), circle(0, 0, 9), circle(0, 0, 8)];
    if (part.has('plate'))
      part.solid('plate', { name: '底板' }, solid => {
        solid.band(plate, wall(0, height - 2));
        solid.band(plate, rounding(height - 2, 2));
        solid.cap({ z: 0, up: false }, plate, [{ outline: hole }]);
        solid.look = { Color: '#c0392b' };
        solid.cap({ z: height, up: true, out: -2 }, plate, [{ outline: hole, out: 2 }]);
        solid.look = {};
        solid.band(hole, wall(0, height - 2, -1));
        solid.band(hole, slope(height - 2, height, 2, -1));
      });
    if (part.has('plane')) part.datumPlane('plane', { ...TOP, origin: [0, STUD, 0] }, { half: 40 });
    if (part.has('axis')) part.datumLine('axis', [0, -8, 0], [0, 98, 0]);
    if (part.has('stud'))
      part.solid('stud', { name: '螺杆', look: { Color: '#d4af37' } }, solid => {
        solid.cap({ z: -10, up: false }, shaft);
        solid.band(shaft, wall(-10, 20));
        solid.thread = part.has('thread');
        solid.feature = part.feature(solid.thread ? 'thread' : 'stud');
        solid.band(shaft, wall(20, STUD));
        solid.thread = false;
        solid.feature = part.feature('stud');
        solid.band(shaft, slope(STUD, STUD + 2, -2));
        solid.cap({ z: STUD + 2, up: true, out: -2 }, shaft);
      });
    if (part.has('washer'))
      part.solid('washer', { name: '垫圈', hidden: true }, solid => {
        const rim = circle(0, 0, 16);
        solid.band(rim, wall(height, height + 3));
        solid.band(hole, wall(height, height + 3, -1));
        solid.cap({ z: height, up: false }, rim, [{ outline: hole }]);
        solid.cap({ z: height + 3, up: true }, rim, [{ outline: hole }]);
      });
    if (part.has('cover'))
      part.solid('cover', { name: '护罩', look: { Color: '#5dade2', Opacity: '0.4' } }, solid => {
        const box = rectangle(0, 0, 70, 50, 6);
        solid.band(box, wall(height + 4, 40));
        solid.cap({ z: height + 4, up: false }, box, [{ outline: hole }]);
        solid.cap({ z: 40, up: true }, box, [{ outline: hole }]);
        solid.band(hole, wall(height + 4, 40, -1));
      });
    if (part.has('grip'))
      part.mesh('grip', { name: '手柄', look: { Color: '#34495e' } }, grip([0, 78, 0], 20));
  },
};
