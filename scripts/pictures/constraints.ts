// Symbols of sketch constraints (1) and the plates behind them (2). On the screen they are twelve pixels wide and
// take their colours from materials, so they are white and drawn with a heavy pen.
import { type Picture, type Pictures, stroke, svg } from './picture.ts';

const pen = (d: string) => stroke(d, '#fff', 3);
const dot = (x: number, y: number, r = 3) => `<circle cx="${x}" cy="${y}" r="${r}" fill="#fff"/>`;

const symbols: Record<string, string> = {
  Coincident: `${pen('<circle cx="12" cy="12" r="6.5"/>')}${dot(12, 12, 2.25)}`,
  Horizontal: pen('M5 12H19M5 9V15M19 9V15'),
  Vertical: pen('M12 5V19M9 5H15M9 19H15'),
  Parallel: pen('M6 19L11 5M13 19L18 5'),
  Tangent: pen('<path d="M5 6H19"/><circle cx="12" cy="13.5" r="5.5"/>'),
  Equal: pen('M6 9H18M6 15H18'),
  Perpendicular: pen('M12 6V18M5.5 18H18.5'),
  PointOnObject: `${pen('M5 18L19 6')}${dot(12, 12, 4)}`,
  Fix: `${pen('M8.5 11V8.5A3.5 3.5 0 0 1 15.5 8.5V11')}<rect x="5.5" y="10.5" width="13" height="9" rx="2" fill="#fff"/>`,
  Symmetry: `${pen('M12 5V19')}<path d="M4 7.5L9 12L4 16.5ZM20 7.5L15 12L20 16.5Z" fill="#fff"/>`,
  Offset: pen('M6 18V6H18M12 18V12H18'),
  Collinear: `${pen('M5 19L9 15M15 9L19 5')}${dot(12, 12, 2)}`,
  Penetration: pen('<path d="M12 5V12M12 18.5V19.5"/><ellipse cx="12" cy="13" rx="7" ry="3.5"/>'),
  Intersection: `${pen('M6 6L18 18M18 6L6 18')}${dot(12, 12, 3.5)}`,
};
const convertEdge = pen('M6 19H18M12 5V13.5M8.5 10.5L12 14L15.5 10.5');

const plate = '<rect x="0.5" y="0.5" width="23" height="23" rx="6" fill="#fff"/>';
const sprite = (content: string): Picture => ({ svg: svg(content), width: 64 });
/** A texture made from an SVG has the size that the file names. */
const sized = (content: string): Picture => ({
  svg: svg(content).replace('<svg ', '<svg width="64" height="64" '),
});

const folder = 'sketch/constraint';
const pictures: Pictures = {
  [`${folder}/ConvertEdge1.svg`]: sized(convertEdge),
  [`${folder}/ConvertEdge2.svg`]: sized(plate),
};
for (const [name, symbol] of Object.entries(symbols)) {
  pictures[`${folder}/${name}1.png`] = sprite(symbol);
  pictures[`${folder}/${name}2.png`] = sprite(plate);
}

export default pictures;
