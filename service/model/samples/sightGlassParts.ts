// The small parts of the sight glass, each a body or two of one piece.
import { circle, type Outline, polygon, type Vec2 } from '../profile.ts';
import type { Solid } from '../Solid.ts';
import { slope, wall } from '../section.ts';
import type { Sample } from './sample.ts';

const steel = '#9aa5b1';

type Look = { Color: string; Opacity?: string };

function simple(name: string, type: string, look: Look, make: (solid: Solid) => void): Sample {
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

export const tube = (length: number): Sample =>
  simple('玻璃管', 'Extrude', { Color: '#8fd3f4', Opacity: '0.3' }, solid =>
    sleeve(solid, circle(0, 0, 39), circle(0, 0, 33), length),
  );

export const guard = (length: number): Sample =>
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

export const rod = (length: number): Sample =>
  simple('拉杆', 'Revolve', { Color: steel }, solid => {
    const shaft = circle(0, 0, 6);
    solid.cap({ z: 0, up: false, out: -1 }, shaft);
    solid.band(shaft, slope(1, 0, -1));
    solid.band(shaft, wall(1, length - 1));
    solid.band(shaft, slope(length - 1, length, -1));
    solid.cap({ z: length, up: true, out: -1 }, shaft);
  });

/** Turns in the stream and shows that something flows. */
export const wheel = simple('指示叶轮', 'Extrude', { Color: '#e4572e' }, solid => {
  const [blades, hole] = [8, circle(0, 0, 3)];
  const rim = around(blades, (_, angle) => [
    at(9, angle),
    at(27, angle + 0.16),
    at(27, angle + 0.3),
    at(9, angle + 0.3),
  ]);
  sleeve(solid, rim, hole, 14);
});
