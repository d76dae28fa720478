// Draws one view: what is seen of it in solid lines, and what is hidden in dashes, if that is wanted.
import type { Frame } from '../model/geometry/vector.ts';
import type { Placed } from './Body.ts';
import { Cover } from './Cover.ts';
import { Ink, leastGap } from './Ink.ts';
import type { PdfPage } from './PdfPage.ts';
import {
  between,
  cut,
  lengthOf,
  mended,
  type Path,
  type Stretch,
  shifted,
  together,
  whole,
} from './stretches.ts';
import { type Line, shownOf } from './viewLines.ts';

type Wanted = {
  readonly hidden: boolean;
  /** The width of a solid line. */
  readonly pen: number;
};

type Seen = Line & { readonly seen: readonly Path[]; readonly hidden: readonly Path[] };
type Drawn = { readonly paths: readonly Path[]; readonly width: number };

/** The frame takes the model to the sheet. */
export function drawView(page: PdfPage, bodies: readonly Placed[], view: Frame, wanted: Wanted): void {
  const { pen } = wanted;
  const lines = linesIn(bodies, view);
  const those = (look: Line['look']) => lines.filter(line => line.look === look);
  const ink = new Ink();
  const edges = [...those('outline'), ...those('edge'), ...those('hidden')];
  const bold = drawEdges(edges, ink, pen);
  const smooth = drawSmooth([...those('steep'), ...those('smooth')], ink, pen);
  const crossings = those('crossing').map(({ seen }) => ({ paths: ink.drawNew(seen), width: pen / 2 }));
  const solid = [...smooth, ...crossings, ...bold].map(({ paths, width }) => ({
    // A short line that leads nowhere is what is left of one that had no room beside another.
    paths: paths.filter(path => lengthOf(path) > 3 * pen || ink.isJoined(path, pen / 2)),
    width,
  }));

  if (wanted.hidden) {
    page.pen(pen / 2, [6 * pen, 2 * pen]);
    for (const { points, hidden } of edges) {
      if (lengthOf(points) < 2 * pen) continue;
      for (const path of ink.drawNew(hidden)) page.line(path);
    }
  }
  for (const { paths, width } of solid.sort((a, b) => a.width - b.width)) {
    page.pen(width);
    for (const path of paths) page.line(path);
  }
}

/** An outline is bold. An edge beside another line is thin: two bold ones would look like one that is bolder. */
function drawEdges(lines: readonly Seen[], ink: Ink, pen: number): Drawn[] {
  const drawn = lines.map(({ look, seen }) => {
    // Lines that would touch all along are one.
    const paths = ink.free(seen, ink.isBeside(seen, pen) ? pen : leastGap);
    const isThin = look === 'edge' && ink.isBeside(paths, 2 * pen);
    ink.draw(paths);
    return { paths, isThin };
  });
  // The rim of a hole in a steep wall may come before the longer one of the wall.
  const kept = drawn.map(line => ({ ...line, paths: ink.withoutParts(line.paths, pen) }));
  // Small features would turn black if they were drawn as boldly as the rest.
  return kept.map(({ paths, isThin }) => ({
    paths,
    width: isThin || ink.isBetween(paths, 2 * pen) ? pen / 2 : pen,
  }));
}

/**
 * Smooth lines are thin. But where two of them fall together, the wall or the rounding between them is too narrow to be
 * seen: then the first, a steep one if there is any, stands for both as an edge.
 */
function drawSmooth(lines: readonly Seen[], ink: Ink, pen: number): Drawn[] {
  const smooth = new Ink();
  const drawn = lines.map(({ seen }) => {
    const wanted = ink.free(seen, 2 * pen);
    const paths = smooth.isBeside(wanted, 2 * pen) ? [] : smooth.free(wanted, 2 * pen);
    smooth.draw(paths);
    return { wanted, paths };
  });
  for (const { paths } of drawn) ink.draw(paths);
  // Backwards, because a line stands only for those that came later and found no room beside it.
  const leftOut = new Ink();
  return drawn.reverse().map(({ wanted, paths }) => {
    if (paths.length === 0) leftOut.draw(wanted);
    return { paths, width: leftOut.isBeside(paths, 2 * pen) ? pen : pen / 2 };
  });
}

/** Shorter stretches than that would be specks. */
const leastLength = 0.4;
/** How far outside an outline is tested. */
const beside = 0.05;

/** Of lines that lie behind each other the nearest comes first: it is seen whole, and the others are the same line. */
function linesIn(bodies: readonly Placed[], view: Frame): Seen[] {
  const shown = bodies.map(body => shownOf(body, view));
  const cover = new Cover(shown.flatMap(({ surfaces }) => surfaces));
  // By its nearest point each half of a tube's outer rim comes before the inner one.
  const nearest = ({ points }: Line) => points.reduce((most, [, , z]) => Math.max(most, z), -Infinity);
  return shown
    .flatMap(({ lines }) => lines.map(line => ({ line, depth: nearest(line) })))
    .sort((a, b) => b.depth - a.depth)
    .map(({ line }) => {
      const { points, owners, look } = line;
      if (look === 'hidden') return { ...line, seen: [], hidden: [points] };
      const seen = mended(
        points,
        look === 'outline' ? outlineSeen(line, cover) : cover.seen(points, owners),
        leastLength,
      );
      const pieces = (stretches: readonly Stretch[]) => stretches.map(stretch => cut(points, stretch));
      return { ...line, seen: pieces(seen), hidden: pieces(between(seen, whole(points))) };
    });
}

/** Triangles that only come near to a round surface would hide its outline, so it is also seen where one of its sides is. */
function outlineSeen({ points, owners }: Line, cover: Cover): Stretch[] {
  let seen = cover.seen(points, owners);
  for (const aside of [beside, -beside])
    if (between(seen, whole(points)).length > 0)
      seen = together([...seen, ...cover.seen(shifted(points, aside), owners)], whole(points));
  return seen;
}
