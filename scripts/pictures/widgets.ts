import { type Pictures, svg } from './picture.ts';

const brand = '#15325c';
const faint = '#a3acb9';
const tick =
  '<path d="m7.5 12.3 3 3 6-6.4" fill="none" stroke="#fff" stroke-width="2" stroke-linecap="round" stroke-linejoin="round"/>';
const drawing = (content: string) => ({ svg: svg(content), width: 60 });

export default {
  'checkbox-checked.png': drawing(`<rect x="3" y="3" width="18" height="18" rx="4" fill="${brand}"/>${tick}`),
  'checkbox-unchecked.png': drawing(
    `<rect x="4" y="4" width="16" height="16" rx="3.2" fill="#fff" stroke="${faint}" stroke-width="1.6"/>`,
  ),
  'radio-checked.png': drawing(
    `<circle cx="12" cy="12" r="8.4" fill="#fff" stroke="${brand}" stroke-width="1.8"/><circle cx="12" cy="12" r="4.6" fill="${brand}"/>`,
  ),
  'radio-unchecked.png': drawing(
    `<circle cx="12" cy="12" r="8.4" fill="#fff" stroke="${faint}" stroke-width="1.6"/>`,
  ),
} satisfies Pictures;
