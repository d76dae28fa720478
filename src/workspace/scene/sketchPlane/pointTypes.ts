/** The role of a point that belongs to a curve. Constraint records carry it as their snap type. */
export const PointOnCurveType = {
  Point: 1,
  Start: 2,
  End: 3,
  Middle: 4,
  Center: 5,
  OnCurve: 7,
  SplineStartDir: 8,
  SplineEndDir: 9,
  Interpolation: 10,
  Control: 11,
  SnapPoint: 20,
  EllipseSplitPoint1: 21,
  EllipseSplitPoint2: 22,
  EllipseSplitPoint3: 23,
  EllipseSplitPoint4: 24,
  FastCapture: 90,
} as const;
export type PointOnCurveType = (typeof PointOnCurveType)[keyof typeof PointOnCurveType];

/** The points that cut an ellipse into quarters. */
export function isEllipseSplitPoint(type: number | undefined): boolean {
  return (
    type !== undefined &&
    type >= PointOnCurveType.EllipseSplitPoint1 &&
    type <= PointOnCurveType.EllipseSplitPoint4
  );
}
