// Where the views stand on the sheet, and in which scale.
import { boxAround } from '../model/geometry/Box.ts';
import { type Frame, middle, placeAll, scaled, viewFrom, within } from '../model/geometry/vector.ts';
import type { Placed } from './Body.ts';
import { block, margin, type Sheet } from './sheet.ts';

/** The least room around the views. */
const gap = 10;

const isometric = viewFrom([1, 1, 1], [0, 1, 0]);
/** In the order in which they stand on the sheet, row by row. */
const views = [
  viewFrom([0, 0, 1], [0, 1, 0]),
  viewFrom([-1, 0, 0], [0, 1, 0]),
  viewFrom([0, 1, 0], [0, 0, -1]),
  isometric,
];

type Arrangement = {
  readonly scale: number;
  /** They take the model to the sheet. */
  readonly views: readonly { readonly frame: Frame; readonly isIsometric: boolean }[];
};

/** By first-angle projection the left view stands to the right of the front view, and the top view below it. */
export function arranged(bodies: readonly Placed[], { width, height }: Sheet): Arrangement {
  const boxes = views.map(frame => boxIn(frame, bodies));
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
  const placed = views.map((frame, i) => {
    const [middleX, middleY] = boxes[i]?.middle ?? [0, 0];
    const origin = [(x[i % 2] ?? 0) - scale * middleX, (y[i >> 1] ?? 0) - scale * middleY, 0] as const;
    return { frame: scaled(frame, scale, origin), isIsometric: frame === isometric };
  });
  return { scale, views: placed };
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
  const lists = placed.flatMap(({ body: { faces, edges }, frame }) => {
    const own = within(view, frame);
    return [...faces.map(({ mesh }) => mesh.V), ...edges.map(({ points }) => points)].map(points =>
      placeAll(own, points),
    );
  });
  const { low, high } = boxAround(lists);
  return { middle: middle(low, high), width: high[0] - low[0], height: high[1] - low[1] };
}
