/** Features, mates and tools with a picture of their own, which has their name. */
// biome-ignore format: a list of words reads better in rows
const own: ReadonlySet<string> = new Set([
  'Sketch', 'Fillet', 'Chamfer', 'Extrude', 'ExtrudeCut', 'Revolve', 'RevolveCut', 'Sweep', 'SweepCut',
  'Loft', 'LoftCut', 'Shell', 'Thicken', 'Boolean', 'Transform', 'LinearPattern', 'CircularPattern',
  'CurvePattern', 'SketchDrivenPattern', 'Mirror', 'DatumPlane', 'DatumLine', 'Draft', 'Split', 'Hole',
  'SolidRib', 'ExtrudeSurface', 'RevolveSurface', 'OffsetSurface', 'FillSurface', 'SweepSurface',
  'BoundarySurface', 'ExtendSurface', 'TrimSurface', 'PlaneSurface', 'KnitSurface', 'LoftSurface',
  'SurfaceCut', 'DeleteSurface', 'SplineCurve', 'ProjectCurve', 'CompositeCurve', 'ConnectCurve',
  'HelixCurve', 'SplitLine', 'DerivedPart', 'VariableList', 'Box', 'Cylinder', 'Cone', 'Sphere', 'Wedge',
  'Pyramid', 'Torus', 'Insert', 'Mate', 'distance', 'angular', 'coaxial', 'AssSketchDrivenPattern',
  'AssemblyCheckInterference', 'Line', 'CornerRect', 'CenterRect', 'CenterCircle', 'TwoPntCircle',
  'ThreePntCircle', 'CenterArc', 'ThreePntArc', 'TangentArc', 'InscribedPolygon', 'CircumscribedPolygon',
  'InterpolationSpline', 'ControlSpline', 'Ellipse', 'CenterEllipse', 'AxisEllipse', 'EllipseArc', 'Point',
  'ToggleReference', 'DimConstraint', 'PointOnCurve', 'Coincident', 'Parallel', 'Tangent', 'Horizontal',
  'Vertical', 'Perpendicular', 'Equal', 'Fix', 'Fillet2d', 'Trim2d', 'Extend2d', 'Offset2d', 'ConvertEdge',
  'Mirror2d', 'DelElement', 'Copy2d', 'AddSplinePnt', 'ChamferDD2d', 'ChamferDA2d', 'Intersect2d',
  'ShowDimension', 'ShowConstraint', 'AddConstraint', 'CenterArcSlot', 'ThreeArcSlot', 'StraightSlot',
  'CenterStraightSlot', 'RepairSketch', 'Label', 'SketchText', 'Symmetric', 'InsertDwgFile', 'Collinear',
  'Penetration', 'Default',
]);

/**
 * Names that share a picture with another. Two mates have pictures of other names, because some disks take small and
 * capital letters for the same.
 */
const others: Partial<Record<string, string>> = {
  AssExtrudeCut: 'ExtrudeCut',
  AssLinearPattern: 'LinearPattern',
  AssCircularPattern: 'CircularPattern',
  AssCurvePattern: 'CurvePattern',
  MirrorSolid: 'Mirror',
  XYZSplineCurve: 'SplineCurve',
  Replace: 'DerivedPart',
  parallel: 'Parallel',
  perpentdicular: 'Perpendicular',
  Dimension: 'DimConstraint',
  coincident: 'mateCoincident',
  tangent: 'mateTangent',
};

/** The path of an icon under public/images. All names without a picture get the same one. */
export function featureIcon(name: string): string {
  const picture = others[name] ?? (own.has(name) ? name : 'Default');
  return `icons-new/${picture}.png`;
}
