import {
  block,
  body,
  bold,
  cut,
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
  sheet,
  square,
  toolIcons,
} from './toolPens.ts';

const plane = 'M7 8h14.5L17 19H2.5z';
const wave = 'M3.5 8c3-4 5.5 3 8.5 0s5.5-3 8.5 0';
const wall = `${wave}v9c-3-3-5.5 3-8.5 0s-5.5-4-8.5 0z`;
const turn = 'M7.5 4.3c2.5-1.7 6.5-1.7 9 0M16.9 1.7v2.9H14';
const drum = 'M4 10v6c0 2 3.6 3.7 8 3.7s8-1.7 8-3.7v-6';
const loft = 'M8 5.5 3.5 17c0 2 3.8 3.6 8.5 3.6s8.5-1.6 8.5-3.6L16 5.5z';

/** Draws the same feature three times: for adding material, for removing it and for making a surface. */
const revolve = (colour: string, top: string, arrow = mark) =>
  shape(drum, colour) + shape(ellipse(12, 10, 8, 3.7), top) + bold(turn, arrow);
const sweep = (colour: string, path = mark) => {
  const tube = 'M6 17.5c0-6 2.5-5.5 6-5.5s6 .5 6-5.5';
  return line(tube, ink, 8.5) + line(tube, colour, 5.5) + bold(tube, path);
};
const lofted = (colour: string, profile = mark) =>
  shape(loft, colour) +
  bold(`${ellipse(12, 5.5, 4, 1.7)}M3.5 17c0 2 3.8 3.6 8.5 3.6s8.5-1.6 8.5-3.6`, profile);
/** Copies of the square that comes first. */
const pattern = (...at: [x: number, y: number][]) =>
  at.map(([x, y], i) => shape(square(x, y, 5), i === 0 ? body : '#fff')).join('');

const solids = {
  Sketch: shape(plane, light) + bold('M7.5 15.5l3.5-4 2.5 2.5 4-3.5'),
  Extrude: block(12, 13.5, 8, 4) + bold('M12 12.5V3M9.3 5.6 12 2.9l2.7 2.7'),
  ExtrudeCut: block(12, 13.5, 8, 4, cut) + bold('M12 2.5v9.5M9.3 9.3 12 12l2.7-2.7', danger),
  Revolve: revolve(body, light),
  RevolveCut: revolve(cut, '#fff', danger),
  Sweep: sweep(body),
  SweepCut: sweep(cut, danger),
  Loft: lofted(body),
  LoftCut: lofted(cut, danger),
  Shell: block(12, 7.5, 8.5, 9) + shape('m12 5.3 4.4 2.2L12 9.7 7.6 7.5z', ink),
  Thicken:
    shape('M3 11l9-4 9 4v2.5l-9 4-9-4z', body, 'M3 11l9 4 9-4M12 15v2.5') +
    bold('M12 9V2.5M10 4.5l2-2 2 2M12 19.5v2.5'),
  Boolean:
    shape(ellipse(9, 12, 6)) +
    shape(ellipse(15, 12, 6), light) +
    fill('M12 6.8a6 6 0 0 1 0 10.4 6 6 0 0 1 0-10.4z', mark) +
    line(ellipse(9, 12, 6) + ellipse(15, 12, 6)),
  Transform:
    shape(square(8.5, 8.5, 7)) +
    bold(
      'M12 6V2M10.3 3.5 12 1.8l1.7 1.7M12 18v4M10.3 20.5l1.7 1.7 1.7-1.7M6 12H2M3.5 10.3 1.8 12l1.7 1.7M18 12h4M20.5 10.3l1.7 1.7-1.7 1.7',
    ),
  Mirror: shape('M9 6v12H2.5z') + shape('M15 6v12h6.5z', '#fff') + dashed('M12 3v18', mark),
  Draft: shape('M8 4.5h8l4 15H4z') + dashed('M16 4.5v15', mark),
  Split:
    shape('M10.5 5 3 8.5v8.5l7.5 3.5z') +
    shape('M13.5 5 21 8.5v8.5l-7.5 3.5z', light) +
    dashed('M12 2.5v19', mark),
  Hole: block(12, 9.5, 9, 7) + shape(ellipse(12, 9.5, 3.6, 1.8), mark),
  SolidRib: shape('M3.5 3.5h4v13h13v4h-17z') + shape('M7.5 7.5l9 9h-9z', mark),
  Chamfer: shape('M4 20V4h8l8 8v8z') + bold('M12 4l8 8'),
  Fillet: shape('M4 20V4h6a10 10 0 0 1 10 10v6z') + bold('M10 4a10 10 0 0 1 10 10'),
  DerivedPart: block(8.5, 13.5, 6, 5) + bold('M9 6c3-3.5 8-3 10 1.5M19.6 3.5v4.3h-4.3'),
};

const patterns = {
  LinearPattern: pattern([2.5, 7], [9.5, 7], [16.5, 7]) + bold('M3 17.5h17M17.5 15l2.7 2.5-2.7 2.5'),
  CircularPattern: pattern([9.5, 2], [17, 7.5], [14.3, 16.3], [4.7, 16.3], [2, 7.5]) + points([12, 12.5]),
  CurvePattern: dashed('M4 19c2-10 10-3 16-14', mark) + pattern([2, 15], [9, 9.5], [16.5, 3]),
  SketchDrivenPattern:
    pattern([3, 4], [15, 3], [9.5, 10], [3.5, 16], [16, 15]) +
    points([5.5, 6.5], [17.5, 5.5], [12, 12.5], [6, 18.5], [18.5, 17.5]),
  AssSketchDrivenPattern:
    block(6.5, 6, 4, 3) +
    block(17.5, 7, 4, 3, light) +
    block(12, 15.5, 4, 3, light) +
    points([6.5, 6], [17.5, 7], [12, 15.5]),
};

const datums = {
  DatumPlane: shape(plane, '#fde4bd'),
  DatumLine: line('M4 20l3.5-3.5M10 14l.5-.5M13 11l4.5-4.5M19.7 4.3l.3-.3', mark, 2) + dashed('M3 8.5h18'),
};

const surfaces = {
  ExtrudeSurface: shape(wall, sheet) + bold(wave),
  RevolveSurface: revolve(sheet, '#fff'),
  SweepSurface:
    shape('M3 17C4 9 10 13 12.5 4L21 7.5C18 17 12 13 11 20.5z', sheet) + bold('M3 17C4 9 10 13 12.5 4'),
  LoftSurface:
    shape('M5 5.5c4 3 8-2.5 13 0l3 12c-6-3-10 3.5-18 .5z', sheet) +
    bold('M5 5.5c4 3 8-2.5 13 0M21 17.5c-6-3-10 3.5-18 .5'),
  OffsetSurface:
    shape('M8 12.5h13.5L17 20.5H3.5z', light) +
    shape('M8 5h13.5L17 13H3.5z', sheet) +
    bold('M12 18v-7.5M9.8 12.5l2.2-2.2 2.2 2.2'),
  FillSurface: shape('M4 8l7-4.5 9 4-2 11-10 2z', sheet) + bold('M4 8l7-4.5 9 4-2 11-10 2z'),
  BoundarySurface:
    shape('M4 6c5 3 11-3 16 0-2 5 2 8 0 13-5-3-11 3-16 0 2-5-2-8 0-13z', sheet) +
    points([4, 6], [20, 6], [20, 19], [4, 19]),
  ExtendSurface:
    shape('M3 6.5h9l-2 11H3z', sheet) +
    dashed('M12 6.5h9l-2 11h-9') +
    bold('M12.5 12h6M16.3 9.7l2.3 2.3-2.3 2.3'),
  TrimSurface:
    shape('M3.5 5h10c-4 5 1 9-3 14h-7z', sheet) +
    dashed('M13.5 5h7v14h-10') +
    bold('M13.5 5c-4 5 1 9-3 14', danger),
  PlaneSurface: shape(plane, sheet),
  KnitSurface:
    shape('M3 5.5h9v13H3z', sheet) +
    shape('M12 5.5h9v13h-9z', light) +
    bold('M9.5 8.5h5M9.5 12h5M9.5 15.5h5'),
  SurfaceCut:
    block(12, 8, 8.5, 8, cut) + shape('M1.5 14.5c5-4 8 2 11-1s6-3 10-1l-2 3.5c-4-2-6 0-9 2s-6-1-9 0z', sheet),
  DeleteSurface: shape(plane, sheet) + bold('M9 10.5l6 6M15 10.5l-6 6', danger),
};

const helix = 'M6 20.5c12 0 14-3 12-4.5S6 14.5 6 12.7s12 .5 12-1.5S6 9.5 6 7.7s12 .5 12-1.5';
const curves = {
  SplineCurve: line('M3.5 17C6 3 11 8 12.5 12.5s5 8 8-6') + points([3.5, 17], [12.5, 12.5], [20.5, 6.5]),
  ProjectCurve:
    fill('M7 14h14.5l-3 7H3.5z', light) +
    line('M4.5 6.5c5-6 8 4 14-1.5') +
    dashed('M4.5 7v10M18.5 5.5v10') +
    bold('M4.5 18c5-5 8 3 14-2'),
  CompositeCurve:
    line('M3 18c2-7 5-8 8-7') +
    bold('M11 11l4.5 3') +
    line('M15.5 14C19 14 20 10 21 5') +
    points([11, 11], [15.5, 14]),
  ConnectCurve: line('M3 19l5-5M16 9c2-1 3-3 5-5') + bold('M8 14c4-4 4-3 8-5') + points([8, 14], [16, 9]),
  HelixCurve: line(helix) + dashed('M12 2v20', mark),
  SplitLine: block(12, 8, 8.5, 8) + bold('M3.5 12.5l8.5 4.2 8.5-4.2'),
};

const primitives = {
  Box: block(12, 7.5, 8.5, 9),
  Cylinder: shape('M5 6.5v11c0 1.9 3.1 3.5 7 3.5s7-1.6 7-3.5v-11') + shape(ellipse(12, 6.5, 7, 3.3), light),
  Cone: shape('M12 2.5 4 17.5c0 1.9 3.6 3.5 8 3.5s8-1.6 8-3.5z'),
  Sphere: shape(ellipse(12, 12, 9)) + line('M3 12c0 2 4 3.5 9 3.5s9-1.5 9-3.5'),
  Wedge: shape('M3.5 18.5 9 6l11.5 6.5v4.5L10 21.5z', body, 'M9 6l1 11M10 17v4.5M10 17l10.5-4.5M3.5 18.5'),
  Pyramid: shape('M12 3 3 16l9 5 9-5z', body, 'M12 3v18'),
  Torus:
    shape(ellipse(12, 12, 9.5, 6.5)) +
    shape(ellipse(12, 11, 4, 1.9), '#fff') +
    line('M7 10.5c1 3.5 9 3.5 10 0'),
};

const assembly = {
  Insert: block(9.5, 12.5, 7, 5.5) + bold('M18 3v7M14.5 6.5h7'),
  Mate: shape('M2.5 9h9v9h-9z') + shape('M12.5 9h9v9h-9z', light) + bold('M12 5v16M7 5.5h3M17 5.5h-3'),
  AssemblyCheckInterference:
    shape(square(3, 3, 11.5)) + shape(square(9.5, 9.5, 11.5), light) + shape(square(9.5, 9.5, 5), danger),
  mateCoincident:
    shape('M3 13l9-4 9 4-9 4z', light) +
    shape('M3 11l9-4 9 4-9 4z') +
    bold('M12 2v5M10 5l2 2 2-2M12 22v-4.5M10 19.5l2-2 2 2'),
  mateTangent: shape(ellipse(12, 9, 6)) + bold('M3 15h18'),
  distance:
    shape('M3 4h4v16H3z') + shape('M17 4h4v16h-4z') + bold('M8.5 12h7M10.3 10l-2 2 2 2M13.7 10l2 2-2 2'),
  angular: line('M4 19.5h16.5M4 19.5 16 5') + bold('M12.5 19.5c0-3-1-5-2.8-6.7'),
  coaxial: shape(ellipse(12, 12, 9), light) + shape(ellipse(12, 12, 4.5)) + bold('M12 9.5v5M9.5 12h5'),
};

export default toolIcons({
  ...solids,
  ...patterns,
  ...datums,
  ...surfaces,
  ...curves,
  ...primitives,
  ...assembly,
  VariableList: line('M3.5 6l5.5 7M9 6l-5.5 7M12.5 8h8M12.5 11h8') + bold('M3.5 18h17'),
  Default: shape(ellipse(12, 12, 8.5), light) + shape(square(8.5, 8.5, 7)),
});
