// Where the views stand on the sheet, and in which scale.
import { cross, type Frame, times, unit, type Vec3, within } from '../model/vector.ts';
import type { Placed } from './Body.ts';
import { block, margin, type Sheet } from './sheet.ts';

/** The least room around the views. */
const gap = 10;

/** A direction towards the viewer, and what is up for him. */
const view = (towards: Vec3, up: Vec3): Frame => {
  const z = unit(towards);
  const x = unit(cross(up, z));
  const y = cross(z, x);
  return { x: [x[0], y[0], z[0]], y: [x[1], y[1], z[1]], z: [x[2], y[2], z[2]], origin: [0, 0, 0] };
};
const [front, left, top, whole] = [
  view([0, 0, 1], [0, 1, 0]),
  view([-1, 0, 0], [0, 1, 0]),
  view([0, 1, 0], [0, 0, -1]),
  view([1, 1, 1], [0, 1, 0]),
];

type Arrangement = {
  readonly scale: number;
  /** They take the model to the sheet. */
  readonly views: readonly { readonly frame: Frame; readonly isWhole: boolean }[];
};

/** By first-angle projection the left view stands to the right of the front view, and the top view below it. */
export function arranged(bodies: readonly Placed[], { width, height }: Sheet): Arrangement {
  const boxes = [front, left, top, whole].map(frame => boxIn(frame, bodies));
  const size = (side: 'width' | 'height', ...places: number[]) =>
    Math.max(...places.map(place => boxes[place]?.[side] ?? 0));
  const columns = [size('width', 0, 2), size('width', 1, 3)] as const;
  const rows = [size('height', 0, 1), size('height', 2, 3)] as const;
  const room = [width - margin.left - margin.other, height - 2 * margin.other - block.height] as const;
  const [across, up] = [columns[0] + columns[1], rows[0] + rows[1]];
  const scale = usualScale(Math.min((room[0] - 3 * gap) / across, (room[1] - 3 * gap) / up));
  const [spaceX, spaceY] = [(room[0] - scale * across) / 3, (room[1] - scale * up) / 3];
  const x = [
    margin.left + spaceX + (scale * columns[0]) / 2,
    width - margin.other - spaceX - (scale * columns[1]) / 2,
  ];
  const y = [
    height - margin.other - spaceY - (scale * rows[0]) / 2,
    margin.other + block.height + spaceY + (scale * rows[1]) / 2,
  ];
  const views = [front, left, top, whole].map((frame, i) => {
    const [middleX, middleY] = boxes[i]?.middle ?? [0, 0];
    const origin: Vec3 = [(x[i % 2] ?? 0) - scale * middleX, (y[i >> 1] ?? 0) - scale * middleY, 0];
    const axes = { x: times(frame.x, scale), y: times(frame.y, scale), z: times(frame.z, scale) };
    return { frame: { ...axes, origin }, isWhole: frame === whole };
  });
  return { scale, views };
}

const steps = [5, 4, 2.5, 2, 1];

/** The largest usual scale that isn't above the limit. A single point would fit at any. */
function usualScale(limit: number): number {
  const most = Math.min(limit, 1000);
  const power = 10 ** Math.floor(Math.log10(most));
  return (steps.find(step => step * power <= most) ?? 1) * power;
}

export const nameOf = (scale: number): string =>
  scale < 1 ? `1:${+(1 / scale).toPrecision(2)}` : `${+scale.toPrecision(2)}:1`;

function boxIn(view: Frame, placed: readonly Placed[]) {
  let [left, right, low, high] = [Infinity, -Infinity, Infinity, -Infinity];
  for (const { body, frame } of placed) {
    const { x, y, z, origin } = within(view, frame);
    const lists = [...body.faces.map(({ mesh }) => mesh.V), ...body.edges.map(({ points }) => points)];
    for (const points of lists)
      for (let at = 0; at < points.length; at += 3) {
        const [a, b, c] = [points[at] as number, points[at + 1] as number, points[at + 2] as number];
        const across = a * x[0] + b * y[0] + c * z[0] + origin[0];
        const up = a * x[1] + b * y[1] + c * z[1] + origin[1];
        [left, right] = [Math.min(left, across), Math.max(right, across)];
        [low, high] = [Math.min(low, up), Math.max(high, up)];
      }
  }
  return { middle: [(left + right) / 2, (low + high) / 2] as const, width: right - left, height: high - low };
}
