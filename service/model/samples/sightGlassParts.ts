// The small parts of the sight glass, each a body or two of one piece.

import type { Vec2 } from '../geometry/flat.ts';
import { TOP } from '../geometry/standardPlanes.ts';
import type { PartModel } from '../part/models.ts';
import { circle, type Outline, polygon } from '../sweeping/outline.ts';
import type { Solid } from '../sweeping/Solid.ts';
import { slope, wall } from '../sweeping/section.ts';
import { sketchOf } from './sketchOf.ts';

const steel = '#9aa5b1';

type Look = { Color: string; Opacity?: string };

function simple(name: string, type: string, look: Look, make: (solid: Solid) => void): PartModel {
  return {
    planeHalf: 40,
    features: [{ key: 'body', type, name }],
    build: part => part.has('body') && part.solid('body', { name, look }, make),
  };
}

/** Stands on the top plane, open inside. */
function sleeve(solid: Solid, outer: Outline, inner: Outline, height: number): void {
  solid.band(outer, wall(0, height));
  solid.band(inner, wall(0, height, -1));
  solid.cap({ z: 0, up: false }, outer, [{ outline: inner }]);
  solid.cap({ z: height, up: true }, outer, [{ outline: inner }]);
}

const around = (count: number, point: (i: number, angle: number) => Vec2[]): Outline =>
  polygon(...Array.from({ length: count }, (_, i) => point(i, (i / count) * 2 * Math.PI)).flat());
const at = (radius: number, angle: number): Vec2 => [radius * Math.cos(angle), radius * Math.sin(angle)];

export const GASKET = 3;
export const gasket = simple('密封垫', 'Extrude', { Color: '#3b4148' }, solid =>
  sleeve(solid, circle(0, 0, 41), circle(0, 0, 30), GASKET),
);

export const tube = (length: number): PartModel =>
  simple('玻璃管', 'Extrude', { Color: '#8fd3f4', Opacity: '0.3' }, solid =>
    sleeve(solid, circle(0, 0, 39), circle(0, 0, 33), length),
  );

export const guard = (length: number): PartModel =>
  simple('防护罩', 'Extrude', { Color: '#f2c14e' }, solid =>
    sleeve(solid, circle(0, 0, 88), circle(0, 0, 86), length),
  );

export const NUT = 10;
export const nut = simple('螺母', 'Extrude', { Color: steel }, solid =>
  sleeve(
    solid,
    around(6, (_, angle) => [at(12, angle)]),
    circle(0, 0, 6),
    NUT,
  ),
);

export const rod = (length: number): PartModel =>
  simple('拉杆', 'Revolve', { Color: steel }, solid => {
    const shaft = circle(0, 0, 6);
    solid.cap({ z: 0, up: false, out: -1 }, shaft);
    solid.band(shaft, slope(1, 0, -1));
    solid.band(shaft, wall(1, length - 1));
    solid.band(shaft, slope(length - 1, length, -1));
    solid.cap({ z: length, up: true, out: -1 }, shaft);
  });

const [BLADES, TIP, BORE, WIDTH] = [8, 27, 3, 14];

/** Turns in the stream and shows that something flows. It has a bit of all that a part shows besides its bodies. */
export const wheel: PartModel = {
  planeHalf: 40,
  features: [
    { key: 'outline', type: 'Sketch', name: '草图1', sketch: sketchOf(TOP, circle(0, 0, TIP)) },
    { key: 'body', type: 'Extrude', name: '指示叶轮' },
    { key: 'middle', type: 'DatumPlane', name: '基准面1' },
    { key: 'axle', type: 'DatumLine', name: '基准轴1' },
    { key: 'size', type: 'Dimension', name: '宽度1' },
    { key: 'note', type: 'Label', name: '注释1' },
  ],

  build(part) {
    if (part.has('body'))
      part.solid('body', { name: '指示叶轮', look: { Color: '#e4572e' } }, solid => {
        const rim = around(BLADES, (_, angle) => [
          at(9, angle),
          at(TIP, angle + 0.16),
          at(TIP, angle + 0.3),
          at(9, angle + 0.3),
        ]);
        sleeve(solid, rim, circle(0, 0, BORE), WIDTH);
      });
    if (part.has('middle'))
      part.datumPlane('middle', { ...TOP, origin: [0, WIDTH / 2, 0] }, { half: TIP + 5 });
    if (part.has('axle')) part.datumLine('axle', [0, -10, 0], [0, WIDTH + 10, 0]);
    if (part.has('size'))
      part.annotation('size', {
        Type: 'Vertical',
        Value: WIDTH,
        Direction: [0, 1, 0],
        GeomPnts: [...[TIP, 0, 0], ...[TIP, WIDTH, 0]],
        Position: [TIP + 14, WIDTH / 2, 0],
      });
    if (part.has('note'))
      part.annotation('note', {
        Type: 'Label_std',
        Text: '动平衡',
        GeomPnts: [-TIP, 0, 0, -TIP - 14, -14, 0],
        Position: [-TIP - 14, -14, 0],
        LeadType: 1,
      });
  },
};
