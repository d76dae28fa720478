// A hexagon bolt, the part that assemblies place many times.

import type { Vec2 } from '../geometry/flat.ts';
import type { PartModel } from '../part/models.ts';
import { circle, polygon } from '../sweeping/outline.ts';
import { slope, wall } from '../sweeping/section.ts';

const [HEAD, SHANK, RADIUS, FLATS] = [8, 40, 6, 19];

const brass = '#b8860b';

export const bolt: PartModel = {
  planeHalf: 26,
  features: [
    { key: 'head', type: 'Extrude', name: '六角头' },
    { key: 'thread', type: 'Thread', name: '螺纹' },
  ],

  build(part) {
    if (!part.has('head')) return;
    part.solid('head', { name: '螺栓', look: { Color: brass } }, solid => {
      const corners = Array.from({ length: 6 }, (_, i): Vec2 => {
        const angle = (i / 6) * 2 * Math.PI;
        return [(FLATS / Math.sqrt(3)) * Math.cos(angle), (FLATS / Math.sqrt(3)) * Math.sin(angle)];
      });
      const [head, shank] = [polygon(...corners), circle(0, 0, RADIUS)];
      solid.band(head, wall(0, HEAD));
      solid.cap({ z: HEAD, up: true }, head);
      solid.cap({ z: 0, up: false }, head, [{ outline: shank }]);
      solid.band(shank, wall(-12, 0));
      solid.thread = part.has('thread');
      // A texture is drawn in the face's own colour, not in the body's.
      if (solid.thread) solid.look = { Color: brass };
      solid.feature = part.feature(solid.thread ? 'thread' : 'head');
      solid.band(shank, wall(1 - SHANK, -12));
      solid.thread = false;
      solid.look = {};
      solid.band(shank, slope(1 - SHANK, -SHANK, -1));
      solid.cap({ z: -SHANK, up: false, out: -1 }, shank);
    });
  },
};
