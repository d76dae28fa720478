// Seamless surfaces: the thread of cosmetic threads, the hatching of cuts, and what appearances name. They are
// light and grey, since a body's colour is multiplied with them.
import { type Picture, type Pictures, stroke, svg } from './picture.ts';

/** Repeats in both directions, so whatever crosses a border has to come in again on the other side. */
const tile = (background: string, content: string, width = 256): Picture => ({
  svg: svg(`<rect width="64" height="64" fill="${background}"/>${content}`, '0 0 64 64'),
  width,
});

/** Random numbers that are the same in each run, so that a picture doesn't change when it is drawn anew. */
function noise(seed: number): () => number {
  let state = seed;
  return () => {
    state = (state * 16807) % 2147483647;
    return state / 2147483647;
  };
}

/** Fine lines along x that wrap around the border. */
function grain(seed: number, count: number, color: string, wave = 0): string {
  const next = noise(seed);
  let lines = '';
  for (let i = 0; i < count; i += 1) {
    const y = next() * 64;
    const bend = (next() - 0.5) * wave;
    const opacity = (0.1 + next() * 0.25).toFixed(2);
    for (const shift of [-64, 0, 64])
      lines +=
        `<path d="M0 ${(y + shift).toFixed(2)}C20 ${(y + shift + bend).toFixed(2)} 44 ${(y + shift - bend).toFixed(2)}` +
        ` 64 ${(y + shift).toFixed(2)}" stroke="${color}" stroke-opacity="${opacity}" fill="none"` +
        ` stroke-width="${(0.2 + next() * 0.6).toFixed(2)}"/>`;
  }
  return lines;
}

function speckle(seed: number, count: number): string {
  const next = noise(seed);
  let dots = '';
  for (let i = 0; i < count; i += 1) {
    const [x, y, r] = [next() * 64, next() * 64, 0.5 + next() * 1.1];
    const color = next() < 0.5 ? '#fff' : '#b4b8bd';
    for (const dx of [-64, 0, 64])
      for (const dy of [-64, 0, 64])
        if (x + dx > -3 && x + dx < 67 && y + dy > -3 && y + dy < 67)
          dots += `<circle cx="${(x + dx).toFixed(2)}" cy="${(y + dy).toFixed(2)}" r="${r.toFixed(2)}" fill="${color}" fill-opacity=".55"/>`;
  }
  return dots;
}

const weave = [0, 16, 32, 48]
  .flatMap(x =>
    [0, 16, 32, 48].map(y =>
      (x + y) % 32 === 0
        ? `<rect x="${x}" y="${y}" width="16" height="16" fill="url(#a)"/>`
        : `<rect x="${x}" y="${y}" width="16" height="16" fill="url(#b)"/>`,
    ),
  )
  .join('');
const gradient = (id: string, x2: number, y2: number) =>
  `<linearGradient id="${id}" x1="0" y1="0" x2="${x2}" y2="${y2}"><stop offset="0" stop-color="#8a8f96"/>` +
  `<stop offset=".5" stop-color="#dfe2e6"/><stop offset="1" stop-color="#8a8f96"/></linearGradient>`;

const lozenge = (x: number, y: number, angle: number) =>
  `<g transform="translate(${x} ${y}) rotate(${angle})"><ellipse rx="11" ry="3.2" fill="#fff" stroke="#9aa0a8"/></g>`;

export default {
  'thread/thread.jpg': tile(
    '#e9ebee',
    [0, 16, 32, 48]
      .map(
        y =>
          `<rect y="${y}" width="64" height="5" fill="#9da4ad"/><rect y="${y + 5}" width="64" height="4" fill="#fff"/>`,
      )
      .join(''),
  ),
  'clipcovers/clipline.jpg': tile(
    '#fff',
    stroke('M-8 8L8 -8M-16 48L48 -16M-16 80L80 -16M16 80L80 16M56 72L72 56', '#4b5563', 2.5),
  ),
  'appearance/metal/brushed.jpg': tile('#e4e6e9', grain(7, 260, '#7d848d')),
  'appearance/metal/knurled.jpg': tile(
    '#e6e8eb',
    [0, 16, 32, 48, 64]
      .map(at =>
        stroke(
          `M${at} 0L${at + 64} 64M${at - 64} 0L${at} 64M${at} 0L${at - 64} 64M${at + 64} 0L${at} 64`,
          '#8f969f',
          1.6,
        ),
      )
      .join(''),
  ),
  'appearance/metal/treadplate.jpg': tile(
    '#d5d8dc',
    [lozenge(16, 16, 45), lozenge(48, 16, -45), lozenge(16, 48, -45), lozenge(48, 48, 45)].join(''),
  ),
  'appearance/plastic/grained.jpg': tile('#dadde1', speckle(11, 900)),
  'appearance/plastic/carbon.jpg': tile(
    '#b0b5bb',
    `<defs>${gradient('a', 1, 0)}${gradient('b', 0, 1)}</defs>${weave}`,
  ),
  'appearance/wood/oak.jpg': tile('#ece4d8', grain(23, 150, '#8c6f4e', 5)),
} satisfies Pictures;
