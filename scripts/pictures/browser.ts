// Icons of the project lists. The bars are dark, so what stands on them is white.
import { type Pictures, stroke, svg } from './picture.ts';

const brand = '#15325c';
const soft = '#6b7686';
const faint = '#c3ccd8';

const png = (content: string, width = 96) => ({ svg: svg(content), width });
/** A tab's icon: filled when it is chosen, with the lines inside in the colour of the bar. */
const tab = (name: string, d: string, inside = '') => {
  const filled = `<g fill="#fff">${stroke(d, '#fff', 1.6).replace('fill="none"', '')}</g>`;
  return {
    [`newUI/${name}_1.png`]: png(filled + stroke(inside, brand, 1.4)),
    [`newUI/${name}_2.png`]: png(
      `<g opacity=".62">${stroke(d, '#fff', 1.6)}${stroke(inside, '#fff', 1.4)}</g>`,
    ),
  };
};

const folder = `
  <path d="M1.5 6.2C1.5 5 2.4 4 3.6 4h5.1c.6 0 1.2.3 1.6.8l1.2 1.5h8.9c1.2 0 2.1.9 2.1 2.1V10h-21z" fill="#5f86bd"/>
  <rect x="1.5" y="7.9" width="21" height="12.6" rx="2" fill="#8fb0dc"/>
  <path d="M1.5 9.9a2 2 0 0 1 2-2h17a2 2 0 0 1 2 2v.6h-21z" fill="#b3cbea"/>`;

/** A block with a bore, seen from above: what a project looks like that has no picture of its own. */
const block = (line: string) =>
  stroke(
    `<path d="m120 38 46 24v44l-46 26-46-26V62z"/><path d="m74 62 46 25 46-25M120 87v45"/><ellipse cx="120" cy="62" rx="17" ry="9"/>`,
    line,
    3,
  );

/** Stands for a project or document without a picture of its own. */
const unseen = svg(
  `<rect width="240" height="140" fill="#eaeff6"/><g transform="translate(0 -15)">${block('#9db0c9')}</g>`,
  '0 0 240 140',
);

/** A sheet of paper with a folded corner. */
const sheet = (inside: string, line: string, fill: string) =>
  `<path d="M5 4.500A1.500 1.500 0 0 1 6.500 3H14l5 5v11.500a1.500 1.500 0 0 1-1.500 1.500h-11A1.500 1.500 0 0 1 5 19.500z" fill="${fill}"/>` +
  stroke(`M14 3.500V8h4.500${inside}`, line, 1.6);

/** A cube, seen from above one of its edges: light comes from the left. */
const cube = (x: number, y: number, size: number, [top, left, right]: readonly string[]) => {
  const [half, quarter] = [size / 2, size / 4];
  return (
    `<path d="M${x} ${y - half}l${half} ${quarter}-${half} ${quarter}-${half}-${quarter}z" fill="${top}"/>` +
    `<path d="M${x - half} ${y - quarter}l${half} ${quarter}v${half}l-${half}-${quarter}z" fill="${left}"/>` +
    `<path d="M${x + half} ${y - quarter}l-${half} ${quarter}v${half}l${half}-${quarter}z" fill="${right}"/>`
  );
};
const blue = ['#9dc0f2', '#5b8fdb', '#2f6fde'];
const amber = ['#fbd38a', '#f0ad3e', '#d88b16'];

export default {
  'documents/part.png': png(cube(12, 12, 18, blue), 72),
  'documents/assembly.png': png(
    cube(12, 6.8, 9.6, amber) + cube(6.9, 15.9, 9.6, blue) + cube(17.1, 15.9, 9.6, blue),
    72,
  ),
  'documents/drawing.png': png(sheet('M8.500 12.500h7M8.500 16.500h4.500', '#2b8a62', '#cdeede'), 72),
  'documents/toConvert.png': png(
    sheet('M8.500 12.700h6.500l-1.800-1.800M15 16.300H8.500l1.800 1.800', '#6b7686', '#e3e8ef'),
    72,
  ),
  'documents/folder.png': png(folder, 72),
  ...tab(
    'project',
    'm12 3 8 4.4v9.2L12 21l-8-4.4V7.4z',
    'm4.500 7.700 7.500 4.100 7.500-4.100M12 11.800v8.700',
  ),
  ...tab(
    'task',
    'M6.5 4h11A1.5 1.5 0 0 1 19 5.500v13a1.500 1.500 0 0 1-1.500 1.500h-11A1.500 1.500 0 0 1 5 18.500v-13A1.500 1.500 0 0 1 6.500 4z',
    'M8.500 8.500h7M8.500 12h7M8.500 15.500h4',
  ),
  ...tab(
    'my',
    '<circle cx="12" cy="8" r="4"/><path d="M4.500 20.500c0-4 3.300-6.500 7.500-6.500s7.500 2.500 7.500 6.500z"/>',
  ),
  'search.png': png(stroke('<circle cx="11" cy="11" r="5.600"/><path d="m15.200 15.200 4 4"/>', '#fff')),
  'help.png': png(
    stroke(
      '<circle cx="12" cy="12" r="8.500"/><path d="M9.600 9.800a2.400 2.400 0 1 1 3.400 2.200c-.7.4-1 .8-1 1.500M12 16.300v.1"/>',
      '#fff',
    ),
  ),
  'sort.png': png(stroke('M4 7h10M4 12h7M4 17h4M17.500 7v10.500m-3-3 3 3 3-3', '#fff')),
  'delete-btn.png': png(
    stroke(
      'M4.500 7h15M9.500 7V4.500h5V7M6.500 7l.8 12.500h9.400L17.500 7M10.300 10.500v5.500M13.700 10.500v5.500',
      '#fff',
      1.6,
    ),
  ),
  'file.png': { svg: svg(folder), width: 210 },
  'share.png': png(
    stroke(
      '<circle cx="17.500" cy="5.500" r="2.500"/><circle cx="6.500" cy="12" r="2.500"/><circle cx="17.500" cy="18.500" r="2.500"/><path d="m8.700 10.700 6.600-3.900M8.700 13.300l6.600 3.900"/>',
      soft,
    ),
  ),
  'info.png': png(stroke('<circle cx="12" cy="12" r="8.500"/><path d="M12 11.200v5M12 7.900v.1"/>', soft)),
  'close.png': png(stroke('m5 5 14 14M19 5 5 19', soft, 2)),
  'orderUp.png': png(stroke('M12 19V5m-5.500 5.500L12 5l5.500 5.500', brand, 2)),
  'orderDown.png': png(stroke('M12 5v14m-5.500-5.500L12 19l5.500-5.500', brand, 2)),
  'remove.png': png(stroke('m5 5 14 14M19 5 5 19', '#e5484d', 2.2)),
  'moren1.png': { svg: unseen, width: 480, height: 280 },
  /** The service gives this address to whatever has no picture. */
  'placeholder.jpg': { svg: unseen, width: 480, height: 280 },
  /** Stands for the rows of a list that is still loading. */
  'unknownRow.svg': svg(
    '<path d="M12 71.500h366" stroke="#e6ebf2"/><g fill="#e6ebf2"><rect x="12" y="8" width="120" height="56" rx="5"/>' +
      '<rect x="146" y="18" width="130" height="14" rx="4"/><rect x="146" y="42" width="90" height="10" rx="4"/></g>',
    '0 0 390 72',
  ),
  'null.png': {
    svg: svg(
      `<ellipse cx="120" cy="146" rx="82" ry="10" fill="#e6ebf2"/>${block(faint)}` +
        stroke('M52 48h18M61 39v18M178 40h12M184 34v12M188 112h8', faint, 3),
      '0 0 240 160',
    ),
    width: 720,
    height: 480,
  },
} satisfies Pictures;
