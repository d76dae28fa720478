/*
 * Draws the dimensions of round shapes, a radius with one arrow head and a diameter with two. Both
 * first derive the text and the centre from the record, then return a function that takes the
 * place of the text. That place gives the direction `inwards`, from which the points on the
 * circle, the reading direction and the arrow heads follow.
 */
import { type Vector2Like, Vector3 } from 'three';
import { pointsOf } from '../DimensionParams.ts';
import { ahead, angleTo, type Drawing, headsInside, minus, reversed, unitOf } from './Drawing.ts';
import { rounded, valueText } from './valueText.ts';

const wholeTurn = 2 * Math.PI;

/** The direction from the text to the centre. A text that stands on the centre takes the angle `middle`. */
function wayIn(center: Vector2Like, anchor: Vector2Like, middle: number): Vector2Like {
  const way = minus(center, anchor);
  // Without a distance there is no direction to normalise. The signs are negative because the
  // result points inwards: for `middle` 0 it is (-1, 0), which puts the near point on the positive
  // x side.
  return way.x || way.y ? unitOf(way) : { x: -Math.cos(middle), y: -Math.sin(middle) };
}

/** Draws a leader from the text to the centre. The arc is prolonged if the text stands beside its end. */
export const radius: Drawing = (record, flat) => {
  const size = record.systemValue ?? 0;
  const text = valueText(`R${rounded(size)}`, record);
  const center = flat(new Vector3(...(record.centerPnt ?? [])));
  const [first = center, last = first] = pointsOf(record.geomPnts).map(flat);
  const start = angleTo(minus(first, center));
  // Counter-clockwise angle from the first end of the arc. The added turn keeps the remainder from
  // being negative.
  const fromStart = (point: Vector2Like) => (angleTo(minus(point, center)) - start + wholeTurn) % wholeTurn;
  const span = fromStart(last);

  return (ink, anchor) => {
    const inwards = wayIn(center, anchor, start + span / 2);
    const [near, far] = [ahead(center, inwards, -size), ahead(center, inwards, size)];
    const at = fromStart(near);
    // True where the far point, not the near one, lies on the arc. With a span of 90° that is a
    // text between 180° and 270°; with a span above 180° it is the whole gap.
    const isOpposite = span > Math.PI ? at > span : at > Math.PI && at < Math.PI + span;
    ink.read(-inwards.x, -inwards.y);
    ink.standing(text, anchor);

    const isWithin = Math.hypot(anchor.x - center.x, anchor.y - center.y) < size;
    // Half a text width beyond the anchor, away from the centre, so that the line runs under the
    // whole text.
    const outerEnd = ahead(anchor, inwards, (-text.width * ink.unit) / 2);
    ink.styledLine(isWithin ? near : outerEnd, isOpposite ? far : center);
    if (span <= Math.PI && at > span && !isOpposite) {
      // The middle of the gap is at half a turn plus half the span, and the arc is prolonged from
      // the nearer end. With a span of 90°, a text at 120° adds 90° to 120°, and one at 300° adds
      // 300° to 360°.
      const [from, to] = at < Math.PI + span / 2 ? [span, at] : [at, wholeTurn];
      ink.arc(center, size, start + from, start + to, ink.styled);
    }

    const tip = isOpposite ? far : near;
    const towardsCenter = isOpposite ? reversed(inwards) : inwards;
    const isInside = headsInside(record, isWithin);
    ink.arrow(record.leftArrowType, tip, isInside ? reversed(towardsCenter) : towardsCenter);
  };
};

/** Draws a line from the text through the centre to the far side. */
export const diameter: Drawing = (record, flat) => {
  // The record holds the whole diameter; the points below need half of it.
  const size = (record.systemValue ?? 0) / 2;
  const text = valueText(`Ø${rounded(2 * size)}`, record);
  const center = flat(new Vector3(...(record.centerPnt ?? [])));

  return (ink, anchor) => {
    const inwards = wayIn(center, anchor, 0);
    const [near, far] = [ahead(center, inwards, -size), ahead(center, inwards, size)];
    ink.read(-inwards.x, -inwards.y);
    ink.standing(text, anchor);

    const isWithin = Math.hypot(anchor.x - center.x, anchor.y - center.y) < size;
    ink.styledLine(isWithin ? near : ahead(anchor, inwards, (-text.width * ink.unit) / 2), far);
    const isInside = headsInside(record, isWithin);
    const way = isInside ? reversed(inwards) : inwards;
    ink.arrow(record.leftArrowType, near, way);
    ink.arrow(record.rightArrowType, far, reversed(way));
  };
};
