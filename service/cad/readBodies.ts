// The bodies of a part: solids, then shells, then loose faces and curves.
import type { CadBody, CadMass } from './CadModel.ts';
import { type Library, type Shape, shapesIn, vectorOf } from './library.ts';
import { Outline } from './Outline.ts';
import { readFace } from './readFace.ts';
import { triangulate } from './triangulate.ts';

export function readBodies(occ: Library, part: Shape): CadBody[] {
  triangulate(occ, part);
  const solids = shapesIn(occ, part, 'SOLID');
  const open = [...shapesIn(occ, part, 'SHELL', 'SOLID'), ...shapesIn(occ, part, 'FACE', 'SHELL')];
  return [
    ...solids.map(solid => ({ ...readBody(occ, solid), mass: massOf(occ, solid) })),
    ...open.map(shape => readBody(occ, shape)),
  ];
}

function readBody(occ: Library, shape: Shape): CadBody {
  const outline = new Outline(occ);
  const faces = shapesIn(occ, shape, 'FACE').flatMap(face => readFace(occ, face, outline) ?? []);
  return { name: '', faces, edges: outline.edges, vertices: outline.vertices };
}

function massOf(occ: Library, solid: Shape): CadMass {
  const figures = new occ.GProp_GProps_1();
  occ.BRepGProp.SurfaceProperties_1(solid, figures, false, false);
  const area = figures.Mass();
  occ.BRepGProp.VolumeProperties_2(solid, figures, 1e-4, false, false);
  return { area, volume: figures.Mass(), center: vectorOf(figures.CentreOfMass()) };
}
