import type { PartModel } from '../../service/model/part/models.ts';
import { circle, rectangle } from '../../service/model/sweeping/outline.ts';
import { wall } from '../../service/model/sweeping/section.ts';

const [SIDE, STEP] = [12, 20];
const colors = ['Default', '#c0392b', '#d4af37'];
const keys = Array.from({ length: SIDE * SIDE }, (_, i) => `body${i}`);

/** A field of 144 plates and pins that touch each other. Some tops have a colour of their own, one body is see-through. */
export const crowd: PartModel = {
  features: keys.map(key => ({ key, type: 'Extrude', name: key })),
  build(part) {
    for (const [i, key] of keys.entries()) {
      if (!part.has(key)) continue;
      const [x, y] = [STEP * (i % SIDE) - 110, STEP * Math.floor(i / SIDE) - 110];
      const look = { Color: colors[i % 3], Opacity: i === 40 ? '0.4' : '1' };
      part.solid(key, { name: key, look }, solid => {
        const outline = i % 2 ? rectangle(x, y, STEP, STEP) : circle(x, y, 11);
        const height = 10 + (i % 5) * 4;
        solid.band(outline, wall(0, height));
        solid.cap({ z: 0, up: false }, outline);
        if (i % 7 === 0) solid.look = { Color: '#2980b9' };
        solid.cap({ z: height, up: true }, outline);
      });
    }
  },
};
