// Draws one view: what is seen of it in solid lines, and what is hidden in dashes, if that is wanted.
import type { Frame } from '../model/vector.ts';
import type { Placed } from './Body.ts';
import { Cover } from './Cover.ts';
import { Ink, same } from './Ink.ts';
import type { PdfPage } from './PdfPage.ts';
import {
  alongPath,
  between,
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

type Seen = Line & { readonly seen: readonly Stretch[] };

/** The frame takes the model to its place on the sheet. */
export function drawView(page: PdfPage, bodies: readonly Placed[], view: Frame, wanted: Wanted): void {
  const { pen } = wanted;
  const lines = linesIn(bodies, view);
  const ink = new Ink();
  const drawn = (look: Line['look'], distance?: number) =>
    lines
      .filter(line => line.look === look)
      .map(line => ({ ...line, paths: ink.draw(line.points, line.seen, distance) }));
  const edges = [...drawn('edge'), ...drawn('steep', 2 * pen)];
  const widths = edges.map(({ paths }) => widthOf(paths, ink, pen));
  const crossings = drawn('crossing').flatMap(({ paths }) => paths);
  const smooth = drawSmooth(lines, ink, 2 * pen);
  const hidden = wanted.hidden
    ? edges
        .filter(({ points }) => lengthOf(points) > 2 * pen)
        .map(({ points, seen }) => ink.draw(points, between(seen, whole(points))))
    : [];

  page.pen(pen / 2, [6 * pen, 2 * pen]);
  for (const path of hidden.flat()) page.line(path);
  page.pen(pen / 2);
  for (const path of [...crossings, ...smooth]) page.line(path);
  for (const [i, { paths }] of edges.entries()) {
    page.pen(widths[i] ?? pen);
    for (const path of paths) page.line(path);
  }
}

/** Shorter stretches than that would be specks. */
const least = 0.4;

/** Of lines that lie behind each other the nearest comes first: it is seen whole, and the others are the same line. */
function linesIn(bodies: readonly Placed[], view: Frame): Seen[] {
  const shown = bodies.map(body => shownOf(body, view));
  const cover = new Cover(shown.flatMap(({ surfaces }) => surfaces));
  const depthOf = ({ points }: Line) => points.reduce((sum, [, , z]) => sum + z, 0) / points.length;
  return shown
    .flatMap(({ lines }) => lines.map(line => ({ line, depth: depthOf(line) })))
    .sort((a, b) => b.depth - a.depth)
    .map(({ line }) => {
      const { points } = line;
      // The far rim of a steep wall lies right beside the triangles that would hide it.
      const ways = [points, shifted(points, same), shifted(points, -same)];
      const seen = ways.flatMap(way => alongPath(way, whole(way), (from, to) => cover.seen(from, to)));
      return { ...line, seen: mended(points, together(seen, whole(points)), least) };
    });
}

/** They show no true edge, so they keep their distance from all others, and end before they meet an outline. */
function drawSmooth(lines: readonly Seen[], ink: Ink, distance: number): Path[] {
  return lines
    .filter(({ look }) => look === 'smooth')
    .map(({ points, seen }) => ({ points, free: ink.apart(points, seen, distance) }))
    .flatMap(({ points, free }) => ink.draw(points, free, distance))
    .filter(path => lengthOf(path) > 2 * distance);
}

/** Small features would turn black if they were drawn as boldly as the rest. */
function widthOf(paths: readonly Path[], ink: Ink, pen: number): number {
  if (ink.isCrowded(paths, pen)) return pen / 4;
  return ink.isCrowded(paths, 2 * pen) ? pen / 2 : pen;
}
