// A welding-neck flange: a disc with bolt holes and a hub that rises from it in a hollow.

import type { PartModel } from '../part/models.ts';
import { circle } from '../sweeping/outline.ts';
import { hollow, rounding, wall } from '../sweeping/section.ts';

const [DISC, HUB, BORE, NECK] = [80, 42, 30, 60];
export const DISC_HEIGHT = 16;
export const [BOLTS, BOLT_CIRCLE] = [8, 62];
export const boltAngle = (i: number): number => ((i + 0.5) / BOLTS) * 2 * Math.PI;

export const flange: PartModel = {
  features: [
    { key: 'disc', type: 'Extrude', name: '法兰盘' },
    { key: 'hub', type: 'Extrude', name: '颈部' },
    { key: 'bolts', type: 'Hole', name: '螺栓孔' },
    { key: 'fillet', type: 'Fillet', name: '圆角' },
  ],

  build(part) {
    if (!part.has('disc')) return;
    part.solid('disc', { name: '法兰' }, solid => {
      const [disc, hub, bore] = [circle(0, 0, DISC), circle(0, 0, HUB), circle(0, 0, BORE)];
      const radius = part.has('fillet') ? 3 : 0;
      const bolts = part.has('bolts')
        ? Array.from({ length: BOLTS }, (_, i) => {
            const angle = boltAngle(i);
            return circle(BOLT_CIRCLE * Math.cos(angle), BOLT_CIRCLE * Math.sin(angle), 7);
          })
        : [];
      const holes = bolts.map(outline => ({ outline }));
      const top = part.has('hub') ? NECK : DISC_HEIGHT;

      solid.band(disc, wall(0, DISC_HEIGHT - radius));
      solid.band(bore, wall(0, top, -1));
      solid.cap({ z: 0, up: false }, disc, [{ outline: bore }, ...holes]);
      solid.cap({ z: DISC_HEIGHT, up: true, out: -radius }, disc, [
        part.has('hub') ? { outline: hub, out: 2 * radius } : { outline: bore },
        ...holes,
      ]);
      if (part.has('hub')) {
        solid.feature = part.feature('hub');
        solid.band(hub, wall(DISC_HEIGHT + 2 * radius, top));
        solid.cap({ z: top, up: true }, hub, [{ outline: bore }]);
      }
      solid.feature = part.feature('bolts');
      for (const bolt of bolts) solid.band(bolt, wall(0, DISC_HEIGHT, -1));
      if (radius === 0) return;
      solid.feature = part.feature('fillet');
      solid.band(disc, rounding(DISC_HEIGHT - radius, radius));
      if (part.has('hub')) solid.band(hub, hollow(DISC_HEIGHT, 2 * radius));
    });
  },
};
