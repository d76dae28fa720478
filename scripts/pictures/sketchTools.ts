import {
  block,
  body,
  bold,
  danger,
  dashed,
  ellipse,
  fill,
  ink,
  light,
  line,
  mark,
  points,
  shape,
  toolIcons,
} from './toolPens.ts';

const circle = (x: number, y: number, r: number) => ellipse(x, y, r);
const hexagon = (r: number) => {
  const [x, y] = [r * 0.866, r / 2];
  return `M12 ${12 - r}l${x} ${y}v${r}l${-x} ${y}l${-x} ${-y}v${-r}z`;
};
const slot = 'M7 7.5h10a4.5 4.5 0 0 1 0 9H7a4.5 4.5 0 0 1 0-9z';
const bentSlot = 'M2.5 15a9.8 9.8 0 0 1 19 0 2.8 2.8 0 0 1-5.3 1.5 4.6 4.6 0 0 0-8.4 0A2.8 2.8 0 0 1 2.5 15z';
const plus = (x: number, y: number) => bold(`M${x} ${y - 3.2}v6.4M${x - 3.2} ${y}h6.4`);
const eye = line('M2.5 17.5c4.5-5 14.5-5 19 0-4.5 5-14.5 5-19 0z') + fill(circle(12, 17.5, 1.8), ink);
/** A dimension between two lines. */
const dimension = (y: number) =>
  line(`M4 ${y - 4}v8M20 ${y - 4}v8`) +
  bold(`M5.5 ${y}h13M8 ${y - 2.3}L5.7 ${y} 8 ${y + 2.3}M16 ${y - 2.3}l2.3 2.3L16 ${y + 2.3}`);

const drawing = {
  Line: line('M3.5 18 9.5 7l5 8 6-10') + points([3.5, 18], [9.5, 7], [14.5, 15], [20.5, 5]),
  CornerRect: line('M4 6h16v12H4z') + points([4, 6], [20, 18]),
  CenterRect: line('M4 6h16v12H4z') + points([12, 12], [20, 18]),
  CenterCircle: line(circle(12, 12, 8.5)) + points([12, 12], [18, 6]),
  TwoPntCircle: line(circle(12, 12, 8.5)) + dashed('M3.5 12h17') + points([3.5, 12], [20.5, 12]),
  ThreePntCircle: line(circle(12, 12, 8.5)) + points([12, 3.5], [4.6, 16.2], [19.4, 16.2]),
  CenterArc: line('M4.5 17a9.5 9.5 0 0 1 15 0') + points([12, 20], [4.5, 17], [19.5, 17]),
  ThreePntArc: line('M4 17.5a8.6 8.6 0 0 1 16 0') + points([4, 17.5], [12, 12.2], [20, 17.5]),
  TangentArc: line('M2.5 18h8') + bold('M10.5 18a8 8 0 0 0 8-8.5') + points([10.5, 18], [18.5, 9.5]),
  StraightSlot: line(slot) + points([7, 12], [17, 12]),
  CenterStraightSlot: line(slot) + points([12, 12], [17, 12]),
  CenterArcSlot: line(bentSlot) + points([12, 19.5]),
  ThreeArcSlot: line(bentSlot) + points([5.2, 15.7], [12, 10.2], [18.8, 15.7]),
  InscribedPolygon: dashed(circle(12, 12, 9.5), mark) + line(hexagon(9)),
  CircumscribedPolygon: line(hexagon(10)) + dashed(circle(12, 12, 7.6), mark),
  InterpolationSpline: line('M3.5 16C6 3 10.5 8 12.5 12s5 8 8-5') + points([3.5, 16], [12.5, 12], [20.5, 7]),
  ControlSpline:
    dashed('M3.5 18.5 8 4.5l8 15 4.5-13') +
    line('M3.5 18.5c4-11 6.5-9 8.5-6.5s5.5 4 8.5-5.5') +
    points([8, 4.5], [16, 19.5]),
  Ellipse: line(ellipse(12, 12, 9.5, 6)) + points([12, 12]),
  CenterEllipse: line(ellipse(12, 12, 9.5, 6)) + points([12, 12], [21.5, 12], [12, 6]),
  AxisEllipse: line(ellipse(12, 12, 9.5, 6)) + dashed('M2.5 12h19') + points([2.5, 12], [21.5, 12]),
  EllipseArc:
    line('M2.5 12a9.5 6 0 0 1 19 0') + dashed('M2.5 12a9.5 6 0 0 0 19 0') + points([2.5, 12], [21.5, 12]),
  Point: line('M12 3.5v4M12 16.5v4M3.5 12h4M16.5 12h4') + points([12, 12]),
  SketchText: line('M5 17 12 4l7 13M7.6 12.5h8.8', ink, 2) + dashed('M3 20.5h18', mark),
  ToggleReference: line('M4 15.5 15.5 4') + dashed('M8.5 20 20 8.5', mark),
};

const editing = {
  Fillet2d: line('M4 4v5.5M14.5 20H20') + dashed('M4 9.5V20h10.5') + bold('M4 9.5A10.5 10.5 0 0 0 14.5 20'),
  ChamferDD2d:
    line('M4 4v6M14 20h6') + dashed('M4 10v10h10') + bold('M4 10l10 10') + points([4, 10], [14, 20]),
  ChamferDA2d:
    line('M4 4v6M14 20h6') + dashed('M4 10v10h10') + bold('M4 10l10 10M10.5 20c0-1.5.4-2.5 1.2-3.2'),
  Trim2d:
    line('M4 7h6M14 7h6M12 3v18') +
    dashed('M10 7h4', danger) +
    bold('M9.8 4.8l4.4 4.4M14.2 4.8 9.8 9.2', danger),
  Extend2d: line('M3 12h6M19.5 4v16') + dashed('M9 12h9.5', mark) + bold('M15.7 9.2l2.8 2.8-2.8 2.8'),
  Offset2d: line('M4 20V4h16') + bold('M9 20V9h11'),
  ConvertEdge: block(12, 7, 8.5, 6) + bold('M3.5 17.5 12 21.5l8.5-4'),
  Mirror2d: line('M9 5 3 12l6 7') + line('M15 5l6 7-6 7', '#7f95b3') + dashed('M12 2.5v19', mark),
  Intersect2d: line('M4 19 20 5M4 5l16 14') + points([12, 12]),
  AddSplinePnt: line('M3 18C6 6 11 8 13 12s5 5 8-2') + points([13, 12]) + plus(18, 18.5),
  DelElement: line('M4.5 7h15M9.5 7V4h5v3M6.5 7l1 13h9l1-13M10.3 11v5.5M13.7 11v5.5'),
  Copy2d: shape('M8.5 8.5h11.5v11.5H8.5z', body) + line('M15.5 8.5V4H4v11.5h4.5'),
  InsertDwgFile: shape('M5 3h9l5 5v13H5z', light, 'M14 3v5h5') + bold('M12 10.5v7M9.5 15l2.5 2.5 2.5-2.5'),
  RepairSketch: line(circle(10, 10, 6.5)) + line('M15 15l5.5 5.5', ink, 2.4) + bold('M7 10l2.2 2.3L13 8'),
};

const constraints = {
  PointOnCurve: line('M3.5 18a14 14 0 0 1 17-9') + points([10.2, 11.6]),
  Coincident: line('M4 4.5 12 12M12 12l8-6.5') + points([12, 12]) + line(circle(12, 12, 5)),
  Parallel: line('M4 19 11 5') + bold('M13 19l7-14'),
  Tangent: line(circle(12, 10, 6.5)) + bold('M3 16.5h18'),
  Horizontal: bold('M3.5 12h17') + line('M3.5 8v8M20.5 8v8'),
  Vertical: bold('M12 3.5v17') + line('M8 3.5h8M8 20.5h8'),
  Perpendicular: line('M3.5 19.5h17') + bold('M12 19.5v-16') + line('M12 15.5h4v4'),
  Equal: bold('M5 9.5h14M5 14.5h14'),
  Fix: shape('M5.5 11h13v9.5h-13z') + line('M8.5 11V7.5a3.5 3.5 0 0 1 7 0V11') + points([12, 15.7]),
  Symmetric: dashed('M12 3v18', mark) + line('M5 7v10M19 7v10') + points([5, 12], [19, 12]),
  Collinear: line('M3.5 19.5l6-5.5M14.5 9.5l6-5.5') + dashed('M9.5 14l5-4.5', mark),
  Penetration: shape('M7 11h14.5L17 19H2.5z', light) + bold('M12 3v12') + points([12, 15]),
  AddConstraint: line('M3.5 17 9 5M11 17l5.5-12') + plus(18.5, 17.5),
};

const dimensions = {
  DimConstraint: dimension(12),
  ShowDimension: dimension(6) + eye,
  ShowConstraint: bold('M7 10 10 3M14 10l3-7') + eye,
  Label: shape('M9 3.5h12v8H9z', light) + line('M12 7.5h6M9 11.5 3.5 20') + points([3.5, 20]),
};

export default toolIcons({ ...drawing, ...editing, ...constraints, ...dimensions });
