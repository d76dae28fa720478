// An engineering drawing of a part: the front, left, top and isometric view by first-angle projection.
import { drawPdf } from '../cad/thumbnail/drawPdf.ts';
import type { PlainMessage } from '../model/records.ts';
import { cross, type Frame, times, unit, type Vec3, within } from '../model/vector.ts';
import type { Placed } from './Body.ts';
import { bodiesIn } from './bodies.ts';
import { withCrossings } from './crossings.ts';
import { drawView } from './drawView.ts';
import { PdfPage } from './PdfPage.ts';
import { block, type Choice, drawFrame, margin, type Sheet, sheetOf } from './sheet.ts';

/** Without a model the sheet stays empty. */
export type Order = {
  readonly name: string;
  readonly choice: Choice;
  readonly model?: PlainMessage | undefined;
};

/** The least room around the views. */
const gap = 10;

/** A direction towards the viewer, and what is up for him. */
const view = (towards: Vec3, up: Vec3): Frame => {
  const z = unit(towards);
  const x = unit(cross(up, z));
  const y = cross(z, x);
  return { x: [x[0], y[0], z[0]], y: [x[1], y[1], z[1]], z: [x[2], y[2], z[2]], origin: [0, 0, 0] };
};
const views = {
  front: view([0, 0, 1], [0, 1, 0]),
  left: view([-1, 0, 0], [0, 1, 0]),
  top: view([0, 1, 0], [0, 0, -1]),
  whole: view([1, 1, 1], [0, 1, 0]),
};
type View = keyof typeof views;

export type Drawing = {
  readonly pages: Uint8Array;
  /** For the lists. */
  readonly picture: Uint8Array;
};

export async function drawing(order: Order): Promise<Drawing> {
  const pages = draw(order);
  return { pages, picture: await drawPdf(pages) };
}

function draw({ name, choice, model }: Order): Buffer {
  const sheet = sheetOf(choice);
  const bodies = model ? bodiesIn(model) : [];
  const page = new PdfPage(sheet.width, sheet.height);
  const scale =
    bodies.length > 0 ? drawViews(page, bodies, sheet, choice.hiddenLinesVisible === 1) : undefined;
  drawFrame(page, sheet, name, scale);
  return page.bytes;
}

type Box = { readonly middle: readonly [number, number]; readonly width: number; readonly height: number };

function boxIn(view: Frame, placed: readonly Placed[]): Box {
  let [left, right, low, high] = [Infinity, -Infinity, Infinity, -Infinity];
  for (const { body, frame } of placed) {
    const { x, y, z, origin } = within(view, frame);
    const lists = [...body.faces.map(({ mesh }) => mesh.V), ...body.edges.map(({ points }) => points)];
    for (const points of lists)
      for (let at = 0; at < points.length; at += 3) {
        const [a, b, c] = [points[at] as number, points[at + 1] as number, points[at + 2] as number];
        const [across, up] = [a * x[0] + b * y[0] + c * z[0], a * x[1] + b * y[1] + c * z[1]];
        left = Math.min(left, across + origin[0]);
        right = Math.max(right, across + origin[0]);
        low = Math.min(low, up + origin[1]);
        high = Math.max(high, up + origin[1]);
      }
  }
  return { middle: [(left + right) / 2, (low + high) / 2], width: right - left, height: high - low };
}

/** The front view stands above the top view and beside the left one. */
function drawViews(page: PdfPage, placed: readonly Placed[], sheet: Sheet, withHidden: boolean): string {
  const bodies = withCrossings(placed);
  const { width, height, pen } = sheet;
  const boxes = Object.fromEntries(
    Object.entries(views).map(([name, frame]) => [name, boxIn(frame, bodies)]),
  ) as Record<View, Box>;
  const { front, left, top, whole } = boxes;
  const columns = [front.width, Math.max(left.width, whole.width)] as const;
  const rows = [front.height, Math.max(top.height, whole.height)] as const;
  const [roomX, roomY] = [width - margin.left - margin.other, height - 2 * margin.other - block.height];
  const scale = standardScale(
    Math.min((roomX - 3 * gap) / (columns[0] + columns[1]), (roomY - 3 * gap) / (rows[0] + rows[1])),
  );
  const spaceX = (roomX - scale * (columns[0] + columns[1])) / 3;
  const spaceY = (roomY - scale * (rows[0] + rows[1])) / 3;
  const x = [
    margin.left + spaceX + (scale * columns[0]) / 2,
    width - margin.other - spaceX - (scale * columns[1]) / 2,
  ] as const;
  const y = [
    height - margin.other - spaceY - (scale * rows[0]) / 2,
    margin.other + block.height + spaceY + (scale * rows[1]) / 2,
  ] as const;
  const places = { front: [x[0], y[0]], left: [x[1], y[0]], top: [x[0], y[1]], whole: [x[1], y[1]] } as const;
  for (const [name, frame] of Object.entries(views) as [View, Frame][]) {
    const { middle } = boxes[name];
    const [atX, atY] = places[name];
    const onSheet: Frame = {
      x: times(frame.x, scale),
      y: times(frame.y, scale),
      z: times(frame.z, scale),
      origin: [atX - scale * middle[0], atY - scale * middle[1], 0],
    };
    const isWhole = name === 'whole';
    drawView(page, bodies, onSheet, {
      hidden: withHidden && !isWhole,
      smooth: isWhole,
      pen,
    });
  }
  return scale < 1 ? `1:${+(1 / scale).toPrecision(2)}` : `${+scale.toPrecision(2)}:1`;
}

const steps = [5, 4, 2.5, 2, 1];

/** The largest usual scale that isn't above the limit. A single point would fit at any. */
function standardScale(limit: number): number {
  const most = Math.min(limit, 1000);
  const power = 10 ** Math.floor(Math.log10(most));
  return (steps.find(step => step * power <= most) ?? 1) * power;
}
