import { typeset } from '../../../scene/text/typeset.ts';
import type { Drawing } from './Drawing.ts';
import { linesOf } from './labelText.ts';

const height = Math.sqrt(3) / 2;
/** The radius of the circle in the triangle, and of the one that stands for all surfaces around. */
const ring = height / 3;

/** The form of the symbol: 2 for a surface that is machined, 3 for one that may not be. */
const [machined, untouched] = [2, 3];

/** The tip stands on the surface. Lengths are counted in lines of text, from the tip. */
export const roughness: Drawing = ({ text, angle = 0, isAllSurfaces }) => {
  const [form = '', ...lines] = linesOf(text);
  const texts = lines.map(line => typeset(line));
  const widthOf = (place: number) => (lines[place] ? (texts[place]?.width ?? 0) : 0);
  const line = typeset('').height;
  const bar = Math.max(widthOf(4), widthOf(5), widthOf(6)) / line;
  const [cos, sin] = [Math.cos((angle * Math.PI) / 180), Math.sin((angle * Math.PI) / 180)];

  /** Where each text has its corner, and on which side of it the text lies: to the right and above for 1. */
  const places = [
    [0.5, height, 1, -1],
    [0.5, height - 1 / 6, -1, 1],
    [0.5, 2 * height, -1, 1],
    [-0.5, height, -1, -1],
    [1, 2 * height, 1, 1],
    [1, height - 1 / 6, 1, 1],
    [0.5 + widthOf(0) / line, height, 1, -1],
  ] as const;

  return (ink, anchor) => {
    if (texts.length === 0) return;
    ink.read(cos, sin);
    const size = line * ink.unit;
    const at = (x: number, y: number) => ({
      x: anchor.x + size * (x * cos - y * sin),
      y: anchor.y + size * (x * sin + y * cos),
    });
    ink.line(at(-0.5, height), at(0, 0), at(1, 2 * height), at(1 + bar, 2 * height));
    if (Number(form) === machined) ink.line(at(-0.5, height), at(0.5, height));
    if (Number(form) === untouched) ink.arc(at(0, height - ring), ring * size);
    if (isAllSurfaces) ink.arc(at(1, 2 * height), ring * size);
    places.forEach(([x, y, right, up], i) => {
      const one = texts[i];
      if (one && lines[i])
        ink.text(one, at(x + (right * one.width) / line / 2, y + (up * one.height) / line / 2));
    });
  };
};
