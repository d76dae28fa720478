// Draws one view: what is seen of it in solid lines, and what is hidden in dashes, if that is wanted.
import type { Frame, Vec3 } from '../model/vector.ts';
import type { Placed } from './Body.ts';
import { Cover } from './Cover.ts';
import { Ink } from './Ink.ts';
import type { PdfPage } from './PdfPage.ts';
import { alongPath, between, cut, lengthOf, mended, type Stretch, whole } from './stretches.ts';
import { type Line, shownOf } from './viewLines.ts';

export type Wanted = {
  readonly hidden: boolean;
  /** Where faces go over into each other. */
  readonly smooth: boolean;
  /** The width of a solid line. */
  readonly pen: number;
};

/** Shorter stretches than that would be specks. */
const least = 0.4;

/** The frame takes the model to its place on the sheet. */
export function drawView(page: PdfPage, bodies: readonly Placed[], view: Frame, wanted: Wanted): void {
  const shown = bodies.map(body => shownOf(body, view));
  const cover = new Cover(shown.flatMap(({ surfaces }) => surfaces));
  const lines = shown
    .flatMap(({ lines }) => lines)
    .map(line => {
      const visible = alongPath(line.tested ?? line.points, whole(line.points), (from, to) =>
        cover.seen(from, to),
      );
      const depth = line.points.reduce((sum, [, , z]) => sum + z, 0) / line.points.length;
      return { line, seen: mended(line.points, visible, least), depth };
    })
    // Of lines that lie behind each other the nearest is seen whole, and the others are the same line.
    .sort((a, b) => b.depth - a.depth);
  const { pen } = wanted;
  const ink = new Ink();
  const draw = (line: Line, stretches: readonly Stretch[]): Vec3[][] => {
    const paths = stretches
      .flatMap(stretch => alongPath(line.points, stretch, (from, to) => ink.missing(from, to)))
      .map(stretch => cut(line.points, stretch))
      // An edge that leads away from the viewer would leave a dot.
      .filter(path => lengthOf(path) > 0.05);
    for (const path of paths) ink.add(path);
    return paths;
  };
  const drawSeen = (look: Line['look']) =>
    lines
      .filter(({ line }) => line.look === look)
      .map(({ line, seen }) => ({ line, seen, paths: draw(line, seen) }));
  const edges = drawSeen('edge');
  // Small features would turn black if they were drawn as boldly as the rest.
  const bold = edges.map(({ line, paths }) => {
    const isDot = lengthOf(line.points) < 2 * pen;
    const width =
      isDot || ink.isCrowded(paths, pen) ? pen / 4 : ink.isCrowded(paths, 2 * pen) ? pen / 2 : pen;
    return { width, paths };
  });
  const fine = [...drawSeen('crossing'), ...(wanted.smooth ? drawSeen('smooth') : [])];
  const hidden = wanted.hidden
    ? edges.map(({ line, seen }) => ({ paths: draw(line, between(seen, whole(line.points))) }))
    : [];

  const put = ({ paths }: { paths: readonly Vec3[][] }) => {
    for (const path of paths) page.line(path);
  };
  page.pen(pen / 2, [6 * pen, 2 * pen]);
  hidden.forEach(put);
  page.pen(pen / 2);
  fine.forEach(put);
  for (const { width, paths } of bold) {
    page.pen(width);
    put({ paths });
  }
}
