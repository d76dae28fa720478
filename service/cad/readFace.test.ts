import { expect, it } from 'vitest';
import { areaOf } from '../model/geometry/mesh.ts';
import { pointsOf } from '../model/geometry/vector.ts';
import { openLibrary, shapesIn } from './library.ts';
import { Outline } from './Outline.ts';
import { readBodies } from './readBodies.ts';
import { readFace } from './readFace.ts';
import { triangulate } from './triangulate.ts';

it.each([50, 5, 1])(
  'leaves a hole of %i mm open that reaches a hair beyond the rim of its plane',
  async size => {
    const occ = await openLibrary();
    const rectangle = (left: number, low: number, right: number, high: number) => {
      const rim = new occ.BRepBuilderAPI_MakePolygon_1();
      for (const [x, y] of [
        [left, low],
        [right, low],
        [right, high],
        [left, high],
      ] as const)
        rim.Add_1(new occ.gp_Pnt_3(x, y, 0));
      rim.Close();
      return rim.Wire();
    };
    const plane = new occ.gp_Pln_3(new occ.gp_Pnt_1(), new occ.gp_Dir_4(0, 0, 1));
    const face = new occ.BRepBuilderAPI_MakeFace_16(plane, rectangle(0, 0, 100, 100), true).Face();
    new occ.BRep_Builder().Add(face, rectangle(40, -1e-4, 40 + size, size).Reversed());
    const [body] = readBodies(occ, face);
    expect(body?.faces.map(({ mesh }) => areaOf(mesh))).toEqual([expect.closeTo(10_000 - size ** 2, 1)]);
  },
);

it('leaves no gap between a plane that the library has left out and its neighbours', async () => {
  const occ = await openLibrary();
  const axes = new occ.gp_Ax2_3(new occ.gp_Pnt_3(50, 50, 0), new occ.gp_Dir_4(0, 0, 1));
  const bore = new occ.BRepPrimAPI_MakeCylinder_3(axes, 30, 10).Shape();
  const block = new occ.BRepPrimAPI_MakeBox_2(100, 100, 10).Shape();
  const plate = new occ.BRepAlgoAPI_Cut_3(block, bore, new occ.Message_ProgressRange_1()).Shape();
  const faces = shapesIn(occ, plate, 'FACE');
  const isPierced = (face: (typeof faces)[number]) => shapesIn(occ, face, 'WIRE').length > 1;
  const others = new occ.TopTools_ListOfShape_1();
  // Beside something large, a small bore gets few corners.
  others.Append_1(new occ.BRepPrimAPI_MakeBox_2(1000, 1000, 10).Shape());
  for (const face of faces) if (!isPierced(face)) others.Append_1(face);
  triangulate(occ, occ.BitByBitDev.BitListOfShapesToCompound(others));
  const outline = new Outline(occ);
  const cornersOf = (face: (typeof faces)[number]) =>
    pointsOf(readFace(occ, face, outline)?.mesh.V ?? []).map(point => point.map(at => at.toFixed(6)).join());
  const planes = faces.filter(isPierced).map(cornersOf);
  const beside = faces.filter(face => !isPierced(face)).flatMap(cornersOf);
  expect(planes.map(({ length }) => length > 12)).toEqual([true, true]);
  expect(beside).toEqual(expect.arrayContaining(planes.flat()));
});

it('knows how long an ellipse is', async () => {
  const occ = await openLibrary();
  const axes = new occ.gp_Ax2_3(new occ.gp_Pnt_1(), new occ.gp_Dir_4(0, 0, 1));
  const ellipse = new occ.BRepBuilderAPI_MakeEdge_12(new occ.gp_Elips_2(axes, 20, 10)).Edge();
  expect(readBodies(occ, ellipse)[0]?.edges?.[0]?.length).toBeCloseTo(96.8844822);
});

it.each([
  ['a circle', 5, 2 * Math.PI, 1],
  ['a short arc', 1000, 0.02, 1],
  ['a circle that is a hair off', 5, 2 * Math.PI, 1.00001],
  ['an ellipse that is nearly a circle', 5, 2 * Math.PI, 1.0001],
])('knows %s that is written as a spline', async (_, radius, angle, width) => {
  const occ = await openLibrary();
  const axes = new occ.gp_Ax2_3(new occ.gp_Pnt_3(30, 20, 0), new occ.gp_Dir_4(0, 1, 1));
  const round = new occ.BRepPrimAPI_MakeCylinder_4(axes, radius, 10, angle).Shape();
  const stretch = new occ.gp_GTrsf_1();
  stretch.SetValue(1, 1, width);
  const [body] = readBodies(occ, new occ.BRepBuilderAPI_GTransform_2(round, stretch, true).Shape());
  const center = [30, 20, 0].map(at => expect.closeTo(at));
  const expected =
    width < 1.0001 ? { kind: 'circle', radius: expect.closeTo(radius), center } : { kind: 'other' };
  expect(body?.edges).toContainEqual(expect.objectContaining(expected));
  const [wall, ...planes] = body?.faces.map(({ surface }) => surface) ?? [];
  expect(wall).toMatchObject(
    width < 1.0001 ? { kind: 'cylinder', radius: expect.closeTo(radius) } : expected,
  );
  expect(new Set(planes.map(plane => plane?.kind))).toEqual(new Set(['plane']));
});

it('measures a body whose rim goes round sharp corners in a single edge', async () => {
  const occ = await openLibrary();
  const corners = [
    [0, 0],
    [40, 0],
    [40, 10],
    [15, 10],
    [15, 30],
    [0, 30],
    [0, 0],
  ] as const;
  const poles = new occ.TColgp_Array1OfPnt_2(1, corners.length);
  const knots = new occ.TColStd_Array1OfReal_2(1, corners.length);
  const counts = new occ.TColStd_Array1OfInteger_2(1, corners.length);
  for (const [i, [x, y]] of corners.entries()) {
    poles.SetValue(i + 1, new occ.gp_Pnt_3(x, y, 0));
    knots.SetValue(i + 1, i);
    counts.SetValue(i + 1, i % (corners.length - 1) === 0 ? 2 : 1);
  }
  const curve = new occ.Handle_Geom_Curve_2(new occ.Geom_BSplineCurve_1(poles, knots, counts, 1, false));
  const rim = new occ.BRepBuilderAPI_MakeWire_2(new occ.BRepBuilderAPI_MakeEdge_24(curve).Edge()).Wire();
  const face = new occ.BRepBuilderAPI_MakeFace_15(rim, true).Face();
  const prism = new occ.BRepPrimAPI_MakePrism_1(face, new occ.gp_Vec_4(0, 0, 12), false, true).Shape();
  const [body] = readBodies(occ, prism);
  const areas = body?.faces.map(({ area = 0 }) => area);
  expect(areas).toEqual([140 * 12, 700, 700].map(area => expect.closeTo(area, 0)));
  expect((body?.mass?.volume ?? 0) / (700 * 12)).toBeCloseTo(1, 2);
});
