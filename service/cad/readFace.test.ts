import { expect, it } from 'vitest';
import { areaOf } from '../model/geometry/mesh.ts';
import { openLibrary } from './library.ts';
import { readBodies } from './readBodies.ts';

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

it('knows how long an ellipse is', async () => {
  const occ = await openLibrary();
  const axes = new occ.gp_Ax2_3(new occ.gp_Pnt_1(), new occ.gp_Dir_4(0, 0, 1));
  const ellipse = new occ.BRepBuilderAPI_MakeEdge_12(new occ.gp_Elips_2(axes, 20, 10)).Edge();
  expect(readBodies(occ, ellipse)[0]?.edges?.[0]?.length).toBeCloseTo(96.8844822);
});
