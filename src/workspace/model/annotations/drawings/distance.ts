import { Plane, Vector3 } from 'three';
import { type DrawingRecord, pointsOf } from '../DimensionParams.ts';
import { type Drawing, headsInside } from './Drawing.ts';
import { rounded, valueText } from './valueText.ts';

/** When neither reference names an element, the plain points are measured. */
function measuredPoints({ geomPnts, geometries, refPlane = [] }: DrawingRecord): Vector3[] {
  const [from = new Vector3(), to = from, other = to] = pointsOf(geomPnts);
  const [first, second] = geometries;
  if (!first || !second) return [from, to];
  if (!first.GeomId && !second.GeomId) return [from, other];
  const [, , normal, origin] = pointsOf(refPlane);
  // The picked points may lie in front of the plane or behind it. Extension lines from there would be slanted.
  const plane = normal && origin && new Plane().setFromNormalAndCoplanarPoint(normal, origin);
  return [first, second].map(({ PickPnt }, i) => {
    const point = pointsOf(PickPnt)[0] ?? (i ? to : from);
    return plane ? plane.projectPoint(point, new Vector3()) : point;
  });
}

/** The plane's x axis is the direction in which it measures. */
export const distance: Drawing = (record, flat) => {
  const text = valueText(rounded(record.systemValue ?? 0), record);
  const [left = new Vector3(), right = left] = measuredPoints(record)
    .map(flat)
    .sort((a, b) => a.x - b.x);
  const isInside = headsInside(record, true);

  return (ink, { x, y }) => {
    ink.read(1, 0);
    ink.standing(text, { x, y });

    const half = (text.width * ink.unit) / 2;
    const [begins, ends] = [x - half, x + half];
    // The line runs under the whole text. If the text is wider than the distance, only the line under the text is
    // drawn.
    const isCovered = begins <= left.x && ends >= right.x;
    const from = isCovered || begins < left.x ? begins : left.x;
    const to = isCovered || ends > right.x ? ends : right.x;
    ink.styledLine({ x: from, y }, { x: to, y });

    const overshoot = (text.height * ink.unit) / 2;
    for (const point of [left, right]) {
      const side = Math.sign(y - point.y);
      ink.styledLine(point, { x: point.x, y: y + side * overshoot });
    }
    const out = isInside ? -1 : 1;
    ink.arrow(record.leftArrowType, { x: left.x, y }, { x: out, y: 0 });
    ink.arrow(record.rightArrowType, { x: right.x, y }, { x: -out, y: 0 });
  };
};
