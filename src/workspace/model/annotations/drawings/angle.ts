/*
 * Turns the record of an angular dimension into an arc with two extension lines, two arrow heads
 * and a value in degrees. The outer function works out once what depends on the record alone. The
 * function it returns takes the place of the text, whose distance from the centre becomes the
 * radius of the arc.
 */
import { Vector3 } from 'three';
import { pointsOf } from '../DimensionParams.ts';
import { ahead, angleTo, type Drawing, headsInside, minus, reversed, unitOf } from './Drawing.ts';
import { rounded, valueText } from './valueText.ts';

/** Draws an arc from the first line to the second, counter-clockwise. */
export const angle: Drawing = (record, flat) => {
  const text = valueText(`${rounded(Math.abs(record.systemValue ?? 0))}°`, record);
  const center = flat(new Vector3(...(record.centerPnt ?? [])));
  const [from1, to1, from2, to2] = pointsOf(record.geomPnts).map(flat);
  const lines = [
    [from1 ?? center, to1 ?? center],
    [from2 ?? center, to2 ?? center],
  ] as const;
  const [first, second] = lines.map(([from, to]) => unitOf(minus(to, from))) as [Vector3, Vector3];
  const [start, opening] = [angleTo(first), turnBetween(first, second)];
  const isInside = headsInside(record, true);

  return (ink, anchor) => {
    const way = unitOf(minus(anchor, center));
    const radius = Math.hypot(anchor.x - center.x, anchor.y - center.y);
    ink.read(way.y, -way.x);
    ink.standing(text, anchor);

    const ends = [ahead(center, first, radius), ahead(center, second, radius)] as const;
    lines.forEach(([from, to], i) => {
      const away = (point: Vector3) => Math.hypot(point.x - anchor.x, point.y - anchor.y);
      ink.styledLine(away(from) < away(to) ? from : to, ends[i] ?? center);
    });
    // The arc grows to reach a text outside the opening: with 40° open and the text at 70° it
    // sweeps 70°, with the text at 20° it stays at 40°.
    const sweep = Math.max(opening, turnBetween(first, way));
    ink.arc(center, radius, start, start + sweep, ink.styled);

    // Both tangents point into the opening, so heads that stand inside need them reversed.
    const ways = [
      { x: -first.y, y: first.x },
      { x: second.y, y: -second.x },
    ] as const;
    const [one, other] = isInside ? ways.map(reversed) : ways;
    ink.arrow(record.leftArrowType, ends[0], one ?? first);
    ink.arrow(record.rightArrowType, ends[1], other ?? second);
  };
};

/**
 * Dot and cross product serve as cosine and sine, so the turn is counter-clockwise: from (0, 1) to
 * (1, 0) it is 270°, not 90°.
 */
const turnBetween = (from: { x: number; y: number }, to: { x: number; y: number }) =>
  angleTo({ x: from.x * to.x + from.y * to.y, y: from.x * to.y - from.y * to.x });
