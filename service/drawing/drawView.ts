// Draws one view: what is seen of it in solid lines, and what is hidden in dashes, if that is wanted.
import type { Frame } from '../model/vector.ts';
import type { Placed } from './Body.ts';
import { Cover } from './Cover.ts';
import { Ink } from './Ink.ts';
import type { PdfPage } from './PdfPage.ts';
import { alongPath, between, lengthOf, mended, type Path, type Stretch, whole } from './stretches.ts';
import { type Line, shownOf } from './viewLines.ts';

type Wanted = {
  readonly hidden: boolean;
  /** Where faces go over into each other. */
  readonly smooth: boolean;
  /** The width of a solid line. */
  readonly pen: number;
};

type Seen = Line & { readonly seen: readonly Stretch[] };

/** The frame takes the model to its place on the sheet. */
export function drawView(page: PdfPage, bodies: readonly Placed[], view: Frame, wanted: Wanted): void {
  const { pen } = wanted;
  const lines = linesIn(bodies, view);
  const ink = new Ink();
  const drawn = (look: Line['look']) =>
    lines
      .filter(line => line.look === look)
      .map(line => ({ ...line, paths: ink.draw(line.points, line.seen) }));
  const edges = drawn('edge');
  const widths = edges.map(({ points, paths }) => (isDot(points, pen) ? pen / 4 : widthOf(paths, ink, pen)));
  const fine = [...drawn('crossing'), ...(wanted.smooth ? drawn('smooth') : [])];
  const hidden = wanted.hidden
    ? edges
        .filter(({ points }) => !isDot(points, pen))
        .map(({ points, seen }) => ink.draw(points, between(seen, whole(points))))
    : [];

  page.pen(pen / 2, [6 * pen, 2 * pen]);
  for (const path of hidden.flat()) page.line(path);
  page.pen(pen / 2);
  for (const path of fine.flatMap(({ paths }) => paths)) page.line(path);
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
      const { points, tested = points } = line;
      const seen = alongPath(tested, whole(points), (from, to) => cover.seen(from, to));
      return { ...line, seen: mended(points, seen, least) };
    });
}

const isDot = (path: Path, pen: number) => lengthOf(path) < 2 * pen;

/** Small features would turn black if they were drawn as boldly as the rest. */
function widthOf(paths: readonly Path[], ink: Ink, pen: number): number {
  if (ink.isCrowded(paths, pen)) return pen / 4;
  return ink.isCrowded(paths, 2 * pen) ? pen / 2 : pen;
}
