import { expect, it } from 'vitest';
import { openLibrary, type Shape, shapesIn } from './library.ts';
import { withRightSides } from './otherSide.ts';
import { readBodies } from './readBodies.ts';
import { solidMass } from './solidMass.ts';
import { areaOf } from './surfaceOf.ts';

it('weighs a free form exactly, also among many plain holes', async () => {
  const occ = await openLibrary();
  const rod = (radius: number, x = 0, y = 0): Shape => {
    const axes = new occ.gp_Ax2_3(new occ.gp_Pnt_3(x, y, 0), new occ.gp_Dir_4(0, 0, 1));
    return new occ.BRepPrimAPI_MakeCylinder_3(axes, radius, 10).Shape();
  };
  // Stretched to an ellipse, its wall is a free form.
  const stretch = new occ.gp_GTrsf_1();
  stretch.SetValue(1, 1, 2);
  const oval = new occ.BRepBuilderAPI_GTransform_2(rod(10), stretch, true).Shape();
  const holes = new occ.TopTools_ListOfShape_1();
  for (let at = 0; at < 64; at += 1) holes.Append_1(rod(0.5, 2 * (at % 8) - 7, 2 * Math.floor(at / 8) - 7));
  const tool = occ.BitByBitDev.BitListOfShapesToCompound(holes);
  const part = new occ.BRepAlgoAPI_Cut_3(oval, tool, new occ.Message_ProgressRange_1()).Shape();
  const [solid = part] = shapesIn(occ, part, 'SOLID');
  const volume = 2000 * Math.PI - 64 * 2.5 * Math.PI;
  expect(solidMass(occ, solid).volume / volume).toBeCloseTo(1, 5);

  const [wall = oval] = shapesIn(occ, oval, 'FACE');
  // The ellipse is 96.8844822 around.
  expect(areaOf(occ, wall, 'free form') / 968.844822).toBeCloseTo(1, 3);
});

it('weighs an ellipse that was pulled along a line', async () => {
  const occ = await openLibrary();
  const axes = new occ.gp_Ax2_3(new occ.gp_Pnt_1(), new occ.gp_Dir_4(0, 0, 1));
  const rim = new occ.BRepBuilderAPI_MakeEdge_12(new occ.gp_Elips_2(axes, 20, 10)).Edge();
  const face = new occ.BRepBuilderAPI_MakeFace_15(new occ.BRepBuilderAPI_MakeWire_2(rim).Wire(), true).Face();
  const rod = new occ.BRepPrimAPI_MakePrism_1(face, new occ.gp_Vec_4(0, 0, 12), false, true).Shape();
  const mass = readBodies(occ, rod)[0]?.mass;
  expect((mass?.area ?? 0) / (400 * Math.PI + 12 * 96.8844822)).toBeCloseTo(1, 5);
  expect(mass?.center).toEqual([0, 0, 6].map(value => expect.closeTo(value, 3)));
});

it('weighs a body nearly rightly that is bounded by a single edge with kinks', async () => {
  const occ = await openLibrary();
  const sides = 20;
  const [points, knots] = [new occ.TColgp_Array1OfPnt_2(0, sides), new occ.TColStd_Array1OfReal_2(0, sides)];
  const counts = new occ.TColStd_Array1OfInteger_2(0, sides);
  for (let i = 0; i <= sides; i += 1) {
    const angle = (2 * Math.PI * (i % sides)) / sides;
    points.SetValue(i, new occ.gp_Pnt_3(38 * Math.cos(angle), 38 * Math.sin(angle), 0));
    knots.SetValue(i, i);
    counts.SetValue(i, i % sides === 0 ? 2 : 1);
  }
  const curve = new occ.Handle_Geom_Curve_2(new occ.Geom_BSplineCurve_1(points, knots, counts, 1, false));
  const rim = new occ.BRepBuilderAPI_MakeEdge_24(curve).Edge();
  const face = new occ.BRepBuilderAPI_MakeFace_15(new occ.BRepBuilderAPI_MakeWire_2(rim).Wire(), true).Face();
  const rod = new occ.BRepPrimAPI_MakePrism_1(face, new occ.gp_Vec_4(0, 0, 10), false, true).Shape();
  const volume = 10 * (sides / 2) * 38 ** 2 * Math.sin((2 * Math.PI) / sides);
  expect(Math.abs((readBodies(occ, rod)[0]?.mass?.volume ?? 0) / volume - 1)).toBeLessThan(0.003);
});

it('weighs a box rightly of which one side or all are turned over, or that is only a closed shell', async () => {
  const occ = await openLibrary();
  const box = new occ.BRepPrimAPI_MakeBox_2(10, 20, 30).Shape();
  const [builder, shell, solid] = [new occ.BRep_Builder(), new occ.TopoDS_Shell(), new occ.TopoDS_Solid()];
  builder.MakeShell(shell);
  for (const [i, side] of shapesIn(occ, box, 'FACE').entries())
    builder.Add(shell, i === 0 ? side.Reversed() : side);
  shell.Closed_2(true);
  builder.MakeSolid(solid);
  builder.Add(solid, shell);
  expect(solidMass(occ, withRightSides(occ, solid)).volume).toBeCloseTo(6000);
  const [closed = box] = shapesIn(occ, box, 'SHELL');
  for (const body of [box.Reversed(), closed])
    expect(readBodies(occ, body)[0]?.mass?.volume).toBeCloseTo(6000);
});
