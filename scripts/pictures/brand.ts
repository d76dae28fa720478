// The app's own mark, the splash that shows it, and the marks of the other ways to sign in.
import { type Pictures, svg } from './picture.ts';

const brand = '#15325c';

/** A plate with a bore, seen from a corner: the first part that everybody models. */
const plate = `
  <path d="m50 21 32 18.5-32 18.5-32-18.500z" fill="#fff"/>
  <path d="m18 39.5 32 18.500v21L18 60.500z" fill="#8fb4ec"/>
  <path d="M82 39.5 50 58v21l32-18.500z" fill="#4f86dc"/>
  <clipPath id="bore"><ellipse cx="50" cy="39.5" rx="15" ry="8.7"/></clipPath>
  <g clip-path="url(#bore)">
    <rect width="100" height="100" fill="#8fb4ec"/>
    <ellipse cx="50" cy="45.5" rx="15" ry="8.7" fill="${brand}"/>
  </g>`;
const mark = `<rect width="100" height="100" rx="22" fill="${brand}"/>${plate}`;

// Lines of a drawing that lead to the mark from both sides.
const grid = Array.from({ length: 9 }, (_, i) => {
  const y = 120 + i * 70;
  return `M-20 ${y}l430 248M410 ${y}l-430 248`;
}).join('');

const splash = svg(
  `<defs>
    <radialGradient id="clear" cx=".5" cy=".47" r=".55">
      <stop offset=".3" stop-color="#fff"/><stop offset="1" stop-color="#fff" stop-opacity="0"/>
    </radialGradient>
    <linearGradient id="ends" x2="0" y2="1">
      <stop offset="0" stop-color="#fff"/><stop offset=".3" stop-color="#fff" stop-opacity="0"/>
      <stop offset=".7" stop-color="#fff" stop-opacity="0"/><stop offset="1" stop-color="#fff"/>
    </linearGradient>
  </defs>
  <rect width="390" height="780" fill="#fff"/>
  <path d="${grid}" stroke="#dbe5f3" fill="none"/>
  <rect width="390" height="780" fill="url(#clear)"/>
  <rect width="390" height="780" fill="url(#ends)"/>
  <svg x="145" y="262" width="100" height="100" viewBox="0 0 100 100">${mark}</svg>
  <g text-anchor="middle" font-family="Noto Sans, Noto Sans CJK SC, sans-serif">
    <text x="196" y="410" font-size="30" font-weight="600" letter-spacing="2" fill="${brand}">Volmera</text>
    <text x="198" y="440" font-size="14" letter-spacing="5" fill="#6b7686">在线三维设计</text>
  </g>`,
  '0 0 390 780',
);

const bubbles = `
  <path d="M17.6 9.2C11.3 9.2 6.4 13.2 6.4 18.200c0 2.9 1.6 5.4 4.2 7.100l-1 3.5 4-2.100c1.2.3 2.6.5 4 .5h.5a7.9 7.9 0 0 1-.3-2.100c0-4.7 4.5-8.4 10-8.400h.7c-.9-4.3-5.4-7.5-10.9-7.500z" fill="#fff"/>
  <path d="M38 25.200c0-4.2-4.2-7.5-9.2-7.500s-9.2 3.3-9.2 7.5 4.2 7.5 9.2 7.500c1.1 0 2.2-.2 3.2-.5l3.2 1.8-.8-3c2.2-1.4 3.6-3.5 3.6-5.800z" fill="#fff"/>`;
const apple = `
  <path d="M22 15.400c-1.7-1.3-3.7-1.7-5.5-1.2-3.7 1-5.4 4.7-4.8 9 .7 5 4 10 7 10 1.3 0 2-.7 3.3-.7s2 .7 3.3.7c3 0 6.3-5 7-10 .6-4.3-1.1-8-4.8-9-1.8-.5-3.8-.1-5.5 1.200z" fill="#fff"/>
  <path d="M22 13.200c0-3 1.9-5.2 5.2-5.6.1 3.2-1.9 5.5-5.2 5.600z" fill="#fff"/>`;
const badge = (colour: string, content: string) => ({
  svg: svg(`<circle cx="22" cy="22" r="22" fill="${colour}"/>${content}`, '0 0 44 44'),
  width: 132,
});

// Phones cut an icon into their own shape: colour reaches its edges, and the plate stays clear of them.
const icon = `<rect width="100" height="100" fill="${brand}"/>${plate}`;
const layer = `<g transform="translate(50 50) scale(.62) translate(-50 -50)">${plate}</g>`;
const launch = `<rect width="1000" height="1000" fill="#fff"/><svg x="455" y="455" width="90" height="90" viewBox="0 0 100 100">${mark}</svg>`;

export default {
  '../../scripts/phone/icon.png': { svg: svg(icon, '0 0 100 100'), width: 1024 },
  '../../scripts/phone/iconSmall.png': { svg: svg(mark, '0 0 100 100'), width: 192 },
  '../../scripts/phone/iconLayer.png': { svg: svg(layer, '0 0 100 100'), width: 432 },
  '../../scripts/phone/launch.png': { svg: svg(launch, '0 0 1000 1000'), width: 2732 },
  'logo.svg': { svg: svg(mark, '0 0 100 100') },
  'startUp.webp': { svg: splash, width: 1170, height: 2340 },
  'wxicon.png': badge('#2aae67', bubbles),
  'apple-login.png': badge('#111418', apple),
} satisfies Pictures;
