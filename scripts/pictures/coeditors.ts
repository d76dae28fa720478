import { type Pictures, svg } from './picture.ts';

const finger = (x: number, y: number, height: number) =>
  `<rect x="${x}" y="${y}" width="3.2" height="${height}" rx="1.6"/>`;

export default {
  // Filled with the colour of whoever points. The finger's tip is the middle of the upper edge.
  'hand-pointer.svg': {
    svg: svg(
      `${finger(10.4, 0, 14)}${finger(14, 7.6, 6)}${finger(17.6, 8.8, 5)}
      <path d="M10.4 12.6h10.4v4.4a6.5 6.5 0 0 1-6.5 6.5h-1a6.5 6.5 0 0 1-5-2.4l-4.6-6.2a1.7 1.7 0 0 1 2.6-2.2l4.1 3.6z"/>`,
    ),
  },
} satisfies Pictures;
