// Icons of what people do together: pointing, comments, drawings that are made of a model.
import { type Pictures, stroke, svg } from './picture.ts';
import { danger, fill, ink, light } from './toolPens.ts';

const finger = (x: number, y: number, height: number) =>
  `<rect x="${x}" y="${y}" width="3.2" height="${height}" rx="1.6"/>`;

/** A sheet with a frame and a title block, in the form of a tile. */
const sheet = (views: string) => ({
  svg: svg(
    `<path d="M4 4h64v40H4z" fill="#fff"/>${stroke('M4 4h64v40H4zM48 44v-7h20', '#8fa9cf', 1)}${views}`,
    '0 0 72 48',
  ),
  width: 216,
  height: 144,
});
const view = (d: string) => fill(d, light) + stroke(d, ink, 1.1);

export default {
  // Filled with the colour of whoever points. The finger's tip is the middle of the upper edge.
  'hand-pointer.svg': {
    svg: svg(
      `${finger(10.4, 0, 14)}${finger(14, 7.6, 6)}${finger(17.6, 8.8, 5)}
      <path d="M10.4 12.6h10.4v4.4a6.5 6.5 0 0 1-6.5 6.5h-1a6.5 6.5 0 0 1-5-2.4l-4.6-6.2a1.7 1.7 0 0 1 2.6-2.2l4.1 3.6z"/>`,
    ),
  },
  'send.png': {
    svg: svg(
      `${fill('M3.5 12 21 3.5l-5.5 17-3.800-6.700z', '#2f6fde')}${stroke('M21 3.5l-9.300 10.300', '#fff', 1.3)}`,
    ),
    width: 90,
  },
  'delete.png': {
    svg: svg(stroke('M4 6.5h16M9 6.5V4h6v2.5M6 6.5 7 20.5h10l1-14M10 10.5v6M14 10.5v6', danger)),
    width: 60,
  },
  'five-view.png': sheet(
    view('M10 9h17v9H10zM10 23h17v13H10zM33 23h10v13H33z') +
      view('m56 11 7 3.5v8L56 26l-7-3.5v-8z') +
      stroke('m49 14.5 7 3.5 7-3.5M56 18v8', ink, 1.1),
  ),
  'no-view.png': sheet(''),
} satisfies Pictures;
