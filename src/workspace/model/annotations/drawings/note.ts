import { Color, type Vector2Like } from 'three';
import { Colors } from '../../../scene/colors.ts';
import { typeset } from '../../../scene/text/typeset.ts';
import type { Ink } from '../Ink.ts';
import { ahead, type Drawing } from './Drawing.ts';
import { styleOf } from './labelText.ts';

/** The service's numbers for frames. Any other number means that there is none. */
const [circular, rectangular, flag, examination] = [1, 3, 4, 5];

/** Draws around a text of half the width w and half the height h. */
type Frame = (ink: Ink, middle: Vector2Like, w: number, h: number) => void;

const frames: Partial<Record<number, Frame>> = {
  [circular]: (ink, middle, w, h) => ink.arc(middle, Math.max(w, h)),
  [rectangular]: (ink, middle, w, h) => ink.rectangle(middle, w, h),
  [flag]: (ink, { x, y }, w, h) => {
    const tip = { x: x - w - h, y };
    ink.line(
      tip,
      { x: x - w, y: y + h },
      { x: x + w, y: y + h },
      { x: x + w, y: y - h },
      { x: x - w, y: y - h },
      tip,
    );
  },
  [examination]: (ink, { x, y }, w, h) => {
    const quarter = Math.PI / 2;
    ink.arc({ x: x - w, y }, h, quarter, 3 * quarter);
    ink.arc({ x: x + w, y }, h, -quarter, quarter);
    for (const side of [h, -h]) ink.line({ x: x - w, y: y + side }, { x: x + w, y: y + side });
  },
};
const pointed: ReadonlySet<number> = new Set([flag, examination]);

/** The distance between added lines, as a multiple of the text's height. */
const linePitch = 0.7;
const addedColor = new Color(Colors.DIMENSION.PREVIEW);

/** Its text, or the frame around it, begins where the leader ends. */
export const note: Drawing = record => {
  const { frameType = 0, text = '', furtherLines = [] } = record;
  const style = styleOf(record);
  const block = typeset(record.dimensionType === 'Label_std' ? text.replaceAll('*^*', '\n') : text, style);
  return (ink, anchor) => {
    const margin = frameType ? 3 : 0;
    const [w, h] = [(block.width / 2 + margin) * ink.unit, (block.height * ink.unit) / 2];
    const middle = ahead(anchor, { x: 1, y: 0 }, pointed.has(frameType) ? w + h : w);
    frames[frameType]?.(ink, middle, w, h);
    ink.text(block, middle);
    const pitch = linePitch * block.height * ink.unit * ink.turn.up;
    for (const [i, line] of furtherLines.entries())
      ink.text(typeset(line, style), { x: middle.x, y: middle.y - pitch * (i + 1) }, addedColor);
  };
};
