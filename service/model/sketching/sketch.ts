// Sketches of the local service: curves in the sketch's own plane, and the elements that are sent for them.
import { fill, type Outline, type Segment, type Vec2 } from '../profile.ts';
import type { Plain } from '../records.ts';
import { type Frame, middle, minus, place, size, turn, unit, type Vec3 } from '../vector.ts';

const [REGION, CURVE, POINT] = [7, 8, 22];
const [LINE, CIRCLE, ARC] = [10, 11, 12];

export type SketchCurve = { readonly id: number; readonly reference?: boolean } & (
  | Segment
  | { readonly kind: 'point'; readonly at: Vec2 }
);

/** A curve before it has its id. */
export type Shape = SketchCurve extends infer Curve
  ? Curve extends SketchCurve
    ? Omit<Curve, 'id'>
    : never
  : never;

export type SketchData = {
  readonly frame: Frame;
  readonly curves: readonly SketchCurve[];
  /** Closed outlines are shown as filled areas: the outer one, then its holes. */
  readonly regions?: readonly (readonly Outline[])[];
};

/** A sketch of closed outlines. Its curves get their ids when the part is opened. */
export function sketchOf(frame: Frame, ...outlines: readonly Outline[]): SketchData {
  return { frame, curves: outlines.flat().map(segment => ({ ...segment, id: 0 })), regions: [outlines] };
}

export function regionElement(
  region: readonly Outline[],
  { frame }: SketchData,
  ID: number,
  FID: number,
): Plain<'ElementData'> {
  const { points, triangles } = fill(region);
  const V = points.flatMap(([x, y]) => place(frame, [x, y, 0]));
  return {
    ID,
    T: REGION,
    FID,
    Visible: true,
    G: 50,
    D: [{ T: 't', V, N: points.flatMap(() => frame.z), I: triangles }],
  };
}

const pointAt = ([x, y]: Vec2, radius: number, angle: number): Vec2 => [
  x + radius * Math.cos(angle),
  y + radius * Math.sin(angle),
];

export function curveElement(curve: SketchCurve, frame: Frame, FID: number): Plain<'ElementData'> {
  const space = ([x, y]: Vec2): Vec3 => place(frame, [x, y, 0]);
  const Message = { Index: curve.id, Reference: curve.reference ?? false, Status: 1, SnapStatus: [1, 1, 1] };
  const common = { ID: curve.id, FID, Visible: true };
  if (curve.kind === 'point') {
    const at = space(curve.at);
    return { ...common, T: POINT, G: 1, A: { Message, Point: at }, D: [{ T: 'p', V: at }] };
  }
  if (curve.kind === 'line') {
    const [SP, EP] = [space(curve.from), space(curve.to)];
    const direction = unit(minus(EP, SP));
    const Geom = { L: size(minus(EP, SP)), SP, EP, MP: middle(SP, EP), SV: direction, EV: direction };
    return {
      ...common,
      T: CURVE,
      G: LINE,
      A: { Message, Geom },
      D: [{ T: 'c', V: [...SP, ...EP], I: [0, 1] }],
    };
  }
  const { center, radius, from, sweep } = curve;
  const full = Math.abs(sweep) >= 2 * Math.PI - 1e-9;
  const pieces = Math.max(8, Math.ceil((Math.abs(sweep) / Math.PI) * 32));
  const points = Array.from({ length: pieces + 1 }, (_, i) =>
    space(pointAt(center, radius, from + (sweep * i) / pieces)),
  );
  const tangent = (angle: number): Vec3 => turn(frame, [-Math.sin(angle), Math.cos(angle), 0]);
  return {
    ...common,
    T: CURVE,
    G: full ? CIRCLE : ARC,
    A: {
      Message,
      Geom: {
        L: radius * Math.abs(sweep),
        SP: points[0],
        EP: points.at(-1),
        MP: space(pointAt(center, radius, from + sweep / 2)),
        SV: tangent(from),
        EV: tangent(from + sweep),
      },
      Curve: { kind: 'AttributeArcData', SA: from, EA: from + sweep, R: radius, CP: space(center) },
    },
    D: [{ T: 'c', V: points.flat(), I: Array.from({ length: pieces }, (_, i) => [i, i + 1]).flat() }],
  };
}
