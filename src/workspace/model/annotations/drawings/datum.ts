import { typeset } from '../../../scene/text/typeset.ts';
import { withSymbols } from '../symbolCodes.ts';
import { ahead, type Drawing, minus, unitOf } from './Drawing.ts';
import { linesOf } from './labelText.ts';

const roundFrame = 3;

/** Half the diagonal of the largest text, so that all of them fit into the frame. */
function reachOf(texts: readonly { width: number; height: number }[]): number {
  return texts.length > 0 ? Math.max(...texts.map(({ width, height }) => Math.hypot(width, height) / 2)) : 10;
}

/** The letter of a datum in a square, or in a circle. */
export const datum: Drawing = ({ text, frameType }) => {
  const texts = linesOf(text).map(line => typeset(line));
  const reach = reachOf(texts);
  return (ink, anchor, leaderStart = { x: 0, y: 0 }) => {
    const r = reach * ink.unit;
    const way = unitOf(minus(anchor, leaderStart));
    const toBorder = frameType === roundFrame ? r : r / (Math.max(Math.abs(way.x), Math.abs(way.y)) || 1);
    const middle = ahead(anchor, way, toBorder);
    if (frameType === roundFrame) ink.arc(middle, r);
    else if (frameType) ink.rectangle(middle, r, r);
    for (const one of texts) ink.text(one, middle);
  };
};

/** A circle whose upper half names the size of the target, and whose lower half the datum. */
export const datumTarget: Drawing = ({ text = '' }) => {
  const texts = linesOf(withSymbols(text))
    .slice(0, 2)
    .map(line => typeset(line));
  const reach = reachOf(texts.map(({ width, height }) => ({ width, height: 2 * height })));
  return (ink, anchor, leaderStart = { x: 0, y: 0 }) => {
    const r = reach * ink.unit;
    const middle = ahead(anchor, unitOf(minus(anchor, leaderStart)), r);
    ink.arc(middle, r);
    ink.line({ x: middle.x - r, y: middle.y }, { x: middle.x + r, y: middle.y });
    texts.forEach((one, i) => {
      const side = (i ? -1 : 1) * ink.turn.up;
      ink.text(one, { x: middle.x, y: middle.y + (side * one.height * ink.unit) / 2 });
    });
  };
};
