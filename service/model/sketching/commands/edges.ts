// Curves that a sketch takes from the model: edges seen from above, and sections of faces.
import { type Command, Refusal, type Run } from '../../commands/command.ts';
import { cross, distance, dot, minus, unit, type Vec2 } from '../../geometry/flat.ts';
import type { Frame } from '../../geometry/vector.ts';
import { EntityKind } from '../../messages/kinds.ts';
import { fitted } from '../../sketchShapes/fitted.ts';
import { at, line, type Shape } from '../../sketchShapes/shapes.ts';
import { Snap } from '../../sketchShapes/spots.ts';
import type { SketchData } from '../../state/sketch.ts';
import { elementIn, liesIn, projected, sectionOfEdge } from '../modelInPlane.ts';
import { chains, near, pointsAlong } from '../outlines/chains.ts';
import { cutsOf } from '../sectionOfFace.ts';
import { Kind } from '../solving/constraints.ts';
import { draw, openSketchOf } from './openSketch.ts';

/** A face that isn't flat is named itself: it brings its edges. */
function edgesOf(run: Run, ids: readonly number[]): number[] {
  const faces = [...run.document.content.entities.values()].flatMap(({ TopoData }) => TopoData?.Faces ?? []);
  const edges = ids.flatMap(id => {
    if (elementIn(run, id).T !== EntityKind.FACE) return id;
    const loops = faces.find(({ ID }) => ID === id)?.Loops ?? [];
    return loops.flatMap(({ Coedges }) => Array.from(Coedges ?? []));
  });
  return [...new Set(edges)];
}

/** A face that lies in the plane of the sketch has its edges there. */
function section(run: Run, id: number, frame: Frame): Shape[] {
  const edges = edgesOf(run, [id]).map(edge => elementIn(run, edge));
  if (edges.length > 0 && edges.every(edge => liesIn(frame, edge)))
    return edges.map(edge => projected(edge, frame));
  const pieces = cutsOf(run.document.content, id, frame).flatMap(([start, end]) =>
    near(start, end) ? [] : line(start, end),
  );
  // Two triangles share a side that lies in the plane.
  const single = new Map(pieces.map(piece => [[...piece.points].sort().join(), piece]));
  const curves = [...single.values()].map((piece, i) => ({ ...piece, id: i + 1 }));
  return chains(curves).flatMap(({ steps, closed }) => {
    const points = pointsAlong(steps);
    const last = steps.at(-1);
    const end = closed ? points[0] : last?.curve.points[last.backward ? 0 : 1];
    return smoothParts(cornersOf(end ? [...points, end] : points)).flatMap(drawnThrough);
  });
}

/**
 * Flat pieces of a face are divided by a diagonal. The section passes through it without turning, so that point isn't
 * a corner.
 */
const cornersOf = (points: readonly Vec2[]): Vec2[] =>
  points.filter((here, i) => {
    const [before, next] = [points[i - 1], points[i + 1]];
    return !before || !next || Math.abs(cross(unit(minus(here, before)), unit(minus(next, here)))) > 1e-6;
  });

/** Divided where the section turns more sharply than bends are drawn: beside a corner a spline would swing out. */
function smoothParts(points: readonly Vec2[]): Vec2[][] {
  const isSharp = (i: number) => {
    const [before, here, next] = points.slice(i - 1, i + 2);
    return before && here && next && dot(unit(minus(here, before)), unit(minus(next, here))) < 0.75;
  };
  const ends = [...points.keys()].filter(i => i === 0 || i === points.length - 1 || isSharp(i));
  return ends.slice(1).map((to, i) => points.slice(ends[i], to + 1));
}

/** A bend has more than one corner. The section through the tip of a flat cone has just one. */
function drawnThrough(points: readonly Vec2[]): Shape[] {
  const shape = fitted(points);
  if (shape.kind !== 'spline' || points.length > 3) return [shape];
  return points.slice(1).map((to, i) => line(points[i] ?? to, to));
}

/** Whether two curves are the same, in either direction and from either tip of an ellipse. */
const covers = (a: Shape, b: Shape): boolean =>
  a.kind === b.kind &&
  [(t: number) => t, (t: number) => 1 - t, (t: number) => (t + 0.5) % 1].some(there =>
    [0, 0.25, 0.5, 1].every(t => distance(at(a, t), at(b, there(t))) < 1e-4),
  );

/** Whether none of those before it lies there already. */
const isFirst = (shape: Shape, i: number, all: readonly Shape[]): boolean =>
  !all.slice(0, i).some(other => covers(other, shape));

/** Whether the sketch has taken that curve from the model already. Another one would lie on it. */
const isTaken = ({ curves, constraints }: SketchData, kind: number, shape: Shape): boolean =>
  constraints.some(
    ({ type, on: [place] }) =>
      type === kind && curves.some(curve => curve.id === place?.id && covers(curve, shape)),
  );

export const edgeCommands: Record<string, Command> = {
  convertEdge: (run, { EdgeIds }) => {
    const { sketch } = openSketchOf(run);
    const { frame } = sketch;
    const edges = edgesOf(run, EdgeIds).map(id => ({ id, shape: projected(elementIn(run, id), frame) }));
    // Seen from above, the edges of an upright face lie on each other, or shrink to a point.
    const shapes = edges.map(({ shape }) => shape);
    const seen = edges.filter(({ shape }, i) => shape.kind !== 'point' && isFirst(shape, i, shapes));
    const wanted = seen.length > 0 ? seen : edges.slice(0, 1);
    const drawn = wanted.filter(({ shape }) => !isTaken(sketch, Kind.CONVERT_EDGE, shape));
    draw(run, {
      shapes: drawn.map(({ shape }) => shape),
      bonds: drawn.map(({ id }, i) => ({
        type: Kind.CONVERT_EDGE,
        leads: true,
        picks: [-1 - i, id].map(pick => ({ id: pick, snap: Snap.ALL })),
      })),
    });
  },
  intersect2d: (run, { FaceId }) => {
    const [element, { sketch }] = [elementIn(run, FaceId), openSketchOf(run)];
    const found =
      element.T === EntityKind.FACE
        ? section(run, FaceId, sketch.frame)
        : sectionOfEdge(element, sketch.frame).filter(isFirst);
    if (found.length === 0) throw new Refusal('所选面与草图平面不相交');
    const shapes = found.filter(shape => !isTaken(sketch, Kind.GROUND, shape));
    const bonds = shapes.map((_, i) => ({
      type: Kind.GROUND,
      leads: true,
      picks: [{ id: -1 - i, snap: Snap.ALL }],
    }));
    draw(run, { shapes, bonds });
  },
};
