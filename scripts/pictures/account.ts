// A computer that shows a part, for the screen on which a phone signs the computer in.
import { type Pictures, stroke, svg } from './picture.ts';

const part = `
  <path d="m74 31 17 9.800-17 9.800-17-9.800z" fill="#dbe7fb"/>
  <path d="m57 40.800 17 9.800v17L57 57.800z" fill="#8fb4ec"/>
  <path d="m91 40.800-17 9.800v17l17-9.800z" fill="#4f86dc"/>`;

export default {
  'computer.svg': {
    svg: svg(
      `<rect x="14" y="10" width="120" height="80" rx="7" fill="#15325c"/>
      <rect x="20" y="16" width="108" height="68" rx="2" fill="#f3f7fd"/>
      ${part}
      ${stroke('M62 90v14M86 90v14M46 105h56', '#15325c', 5)}`,
      '0 0 148 112',
    ),
  },
} satisfies Pictures;
