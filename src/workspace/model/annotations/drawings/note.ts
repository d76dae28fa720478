import type { Vector2Like } from 'three';
import { typeset } from '../../../scene/text/typeset.ts';
import type { Ink } from '../Ink.ts';
import { ahead, type Drawing } from './Drawing.ts';
import { styleOf } from './labelText.ts';

export const FrameStyle = { Circular: 1, Square: 2, Rectangle: 3, Flag: 4, Examination: 5 } as const;

/** Draws around a text of half the width w and half the height h, and gives how far the frame reaches to its left. */
type Frame = (ink: Ink, middle: Vector2Like, w: number, h: number) => void;

const closed = (ink: Ink, { x, y }: Vector2Like, corners: readonly (readonly [number, number])[]) =>
  ink.line(...[...corners, ...corners.slice(0, 1)].map(([dx, dy]) => ({ x: x + dx, y: y + dy })));

const frames: Partial<Record<number, Frame>> = {
  [FrameStyle.Circular]: (ink, middle, w, h) => ink.arc(middle, Math.max(w, h)),
  [FrameStyle.Rectangle]: (ink, middle, w, h) =>
    closed(ink, middle, [
      [-w, h],
      [w, h],
      [w, -h],
      [-w, -h],
    ]),
  [FrameStyle.Flag]: (ink, middle, w, h) =>
    closed(ink, middle, [
      [-w - h, 0],
      [-w, h],
      [w, h],
      [w, -h],
      [-w, -h],
    ]),
  [FrameStyle.Examination]: (ink, { x, y }, w, h) => {
    const quarter = Math.PI / 2;
    ink.arc({ x: x - w, y }, h, quarter, 3 * quarter);
    ink.arc({ x: x + w, y }, h, -quarter, quarter);
    for (const side of [h, -h]) ink.line({ x: x - w, y: y + side }, { x: x + w, y: y + side });
  },
};
const pointed: ReadonlySet<number> = new Set([FrameStyle.Flag, FrameStyle.Examination]);

/** Its text, or the frame around it, begins where the leader ends. */
export const note: Drawing = record => {
  const { frameType = 0, text = '' } = record;
  const block = typeset(
    record.dimensionType === 'Label_std' ? text.replaceAll('*^*', '\n') : text,
    styleOf(record),
  );
  return (ink, anchor) => {
    const margin = frameType ? 3 : 0;
    const [w, h] = [(block.width / 2 + margin) * ink.unit, (block.height * ink.unit) / 2];
    const middle = ahead(anchor, { x: 1, y: 0 }, pointed.has(frameType) ? w + h : w);
    frames[frameType]?.(ink, middle, w, h);
    ink.text(block, middle);
  };
};
