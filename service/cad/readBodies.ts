// The bodies of a part: solids, then shells, loose faces and curves.
import { times } from '../model/geometry/vector.ts';
import { bentMass } from '../model/measuring/bentMass.ts';
import { roughMass } from '../model/measuring/roughMass.ts';
import { bentFace } from './bentFace.ts';
import type { CadBody } from './CadModel.ts';
import type { Look, Looks } from './Looks.ts';
import { attempt, type Library, type Shape, shapesIn } from './library.ts';
import { Outline } from './Outline.ts';
import { withRightSides } from './otherSide.ts';
import { readFace } from './readFace.ts';
import { sewn } from './sewn.ts';
import { solidMass } from './solidMass.ts';
import { refine, triangulate } from './triangulate.ts';

export function readBodies(occ: Library, shape: Shape, looks?: Looks): CadBody[] {
  const follow = (old: Shape, after: Shape) => looks?.follow(old, after);
  const part = sewn(occ, shape, follow);
  const solids = shapesIn(occ, part, 'SOLID').map(solid => withRightSides(occ, solid, follow));
  triangulate(occ, part);
  const open = [...shapesIn(occ, part, 'SHELL', 'SOLID'), ...shapesIn(occ, part, 'FACE', 'SHELL')];
  const curves = shapesIn(occ, part, 'EDGE', 'FACE');
  // The part's name would be that of each of its bodies.
  const whole = { ...looks?.of(shape), name: '' };
  return [
    ...solids.map(solid => readSolid(occ, solid, whole, looks)),
    ...open.map(body => readBody(occ, body, whole, looks)),
    ...(curves.length > 0 ? [readCurves(occ, curves)] : []),
  ];
}

function readSolid(occ: Library, solid: Shape, whole?: Look, looks?: Looks): CadBody {
  const mass = attempt(() => solidMass(occ, solid));
  if (mass) attempt(() => refine(occ, solid, mass.volume));
  const body = readBody(occ, solid, whole, looks);
  const near = body.vertices?.[0];
  const [, volume, ...moment] =
    mass && !mass.center
      ? bentMass(
          body.faces.flatMap(face => bentFace(face, body.edges)),
          near,
        )
      : roughMass(
          body.faces.map(({ mesh }) => mesh),
          near,
        );
  // The library turns some solids inside out.
  if (mass && mass.volume < 0 && volume < 0) return readSolid(occ, solid.Reversed(), whole, looks);
  // Where a file describes a face wrongly, the library counts what isn't there. Free forms with kinks in their edges are up to
  // 5 % off.
  const isTrue = mass && Math.abs(volume / mass.volume - 1) < (mass.center ? 0.05 : 0.005);
  const area = body.faces.reduce((sum, face) => sum + (face.area ?? 0), 0);
  const center = times(moment, 1 / (volume || 1));
  return { ...body, mass: { area, volume, center, ...(isTrue && mass) } };
}

function readBody(occ: Library, shape: Shape, whole: Look = {}, looks?: Looks): CadBody {
  const outline = new Outline(occ);
  const [shell] = shapesIn(occ, shape, 'SHELL');
  const {
    name = '',
    color,
    opacity,
    hidden,
  } = { ...whole, ...(shell && looks?.of(shell)), ...looks?.of(shape) };
  /** A face with a colour of its own is never see-through, so one that looks like its body has none. */
  const colorOf = (face: Shape) => {
    const look = looks?.of(face);
    return look?.color === color && look?.opacity === opacity ? undefined : look?.color;
  };
  const faces = shapesIn(occ, shape, 'FACE').flatMap(face => {
    const read = attempt(() => readFace(occ, face, outline));
    return read ? { ...read, color: colorOf(face) } : [];
  });
  return { name, color, opacity, hidden, faces, edges: outline.edges, vertices: outline.vertices };
}

function readCurves(occ: Library, curves: readonly Shape[]): CadBody {
  const outline = new Outline(occ);
  for (const curve of curves) outline.edge(curve);
  return { name: '', faces: [], edges: outline.edges, vertices: outline.vertices };
}
