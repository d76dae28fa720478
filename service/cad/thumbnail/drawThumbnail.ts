// The picture of a model in the lists, seen as the workspace first shows it, but drawn without a graphics card.
import { PNG } from 'pngjs';
import { InstanceTree } from '../../model/assembly/state.ts';
import { boxAround } from '../../model/geometry/Box.ts';
import type { Triangles } from '../../model/geometry/mesh.ts';
import {
  add,
  dot,
  type Frame,
  middle,
  placeAll,
  pointAt,
  scaled,
  times,
  unit,
  type Vec3,
  viewFrom,
  WORLD,
  within,
} from '../../model/geometry/vector.ts';
import type { CadFace, CadModel } from '../CadModel.ts';
import { NearestSurface, type Seen } from './NearestSurface.ts';
import { height, width } from './size.ts';

/** Each pixel of the picture is the mean of so many in both directions. */
const fineness = 2;

const background: Vec3 = [0xe9, 0xee, 0xf5];
const edge: Vec3 = [0x26, 0x30, 0x3c];
const plainBody = '#c4d0de';

type Piece = {
  readonly mesh: Triangles;
  readonly color: string;
  readonly frame: Frame;
  readonly area: number;
  /** What is behind it can be seen. */
  readonly isClear: boolean;
};
/** What is solid, and what stands before it like glass. */
type Layers = Readonly<Record<'solid' | 'clear', NearestSurface>>;

/** Curves alone give no picture. */
export function drawThumbnail(model: CadModel): Uint8Array | undefined {
  const pieces = piecesOf(model);
  if (pieces.length === 0) return undefined;
  const surface = () => new NearestSurface(width * fineness, height * fineness);
  const layers = { solid: surface(), clear: surface() };
  const view = fitting(pieces, layers.solid);
  // Contacts often lie in a face of their housing, which is larger. The last one shows.
  for (const piece of pieces.sort((one, other) => other.area - one.area)) {
    const layer = piece.isClear ? layers.clear : layers.solid;
    layer.draw(seen(view, piece), piece.mesh.I, Number.parseInt(piece.color.slice(1), 16));
  }
  return PNG.sync.write(pictureOf(layers), { colorType: 2 });
}

function piecesOf({ parts, instances }: CadModel): Piece[] {
  const tree = new InstanceTree({ instances });
  const placed = instances.length
    ? instances
        .filter(({ id }) => tree.isShown(id))
        .map(({ id, proto = '' }) => ({ proto, frame: tree.world(id) }))
    : Object.keys(parts).map(proto => ({ proto, frame: WORLD }));
  return placed.flatMap(({ proto, frame }) =>
    (parts[proto]?.bodies ?? []).flatMap(
      ({ faces, mesh, color: ofBody = plainBody, opacity = 1, hidden }) => {
        if (hidden) return [];
        const all = mesh ? [...faces, { mesh }] : faces;
        return all.map(({ mesh, color = ofBody, area = 0 }: CadFace) => ({
          mesh,
          color,
          frame,
          area,
          isClear: opacity < 0.95,
        }));
      },
    ),
  );
}

const viewer = viewFrom([125, 152, 207], [0, 1, 0]);

function seen(view: Frame, { mesh, frame }: Piece): Seen {
  const own = within(view, frame);
  return { points: placeAll(own, mesh.V), normals: placeAll(scaled(own, 1), mesh.N) };
}

/** The view in which the whole model fits into the picture, with a little room around it. */
function fitting(pieces: readonly Piece[], surface: NearestSurface): Frame {
  const { low, high } = boxAround(pieces.map(piece => seen(viewer, piece).points));
  const scale = 0.82 * Math.min(surface.width / (high[0] - low[0]), surface.height / (high[1] - low[1]));
  const center = times(add(low, high), scale / 2);
  return scaled(viewer, scale, [surface.width / 2 - center[0], surface.height / 2 - center[1], -center[2]]);
}

function pictureOf({ solid, clear }: Layers): PNG {
  const picture = new PNG({ width, height });
  for (let y = 0; y < height; y += 1)
    for (let x = 0; x < width; x += 1) {
      let sum: Vec3 = [0, 0, 0];
      for (let at = 0; at < fineness ** 2; at += 1) {
        // The surface counts its rows from below, the picture from above.
        const row = (height - 1 - y) * fineness + Math.floor(at / fineness);
        const pixel = row * solid.width + x * fineness + (at % fineness);
        const behind = shadeAt(solid, pixel);
        const isBefore = clear.depthAt(pixel) > solid.depthAt(pixel);
        sum = add(sum, isBefore ? middle(behind, shadeAt(clear, pixel)) : behind);
      }
      picture.data.set([...times(sum, 1 / fineness ** 2), 255], 4 * (y * width + x));
    }
  return picture;
}

/** In the viewer's room, light comes through a window at the upper left. */
const window = unit([-0.53, 0.73, 0.43]);

function shadeAt(surface: NearestSurface, pixel: number): Vec3 {
  if (surface.isEdge(pixel)) return edge;
  const color = surface.colorAt(pixel);
  if (color < 0) return background;
  const normal = surface.normalAt(pixel);
  const mirrored = add(times(normal, 2 * normal[2]), [0, 0, -1]);
  const gloss = 0.5 + 0.5 * dot(mirrored, window);
  const light = 0.97 * (0.74 + 0.26 * dot(normal, window));
  const shine = 45 * (0.4 * gloss ** 2 + 0.8 * gloss ** 20);
  const lit = ([16, 8, 0] as const).map(shift => Math.min(255, ((color >> shift) & 255) * light + shine));
  return pointAt(lit, 0);
}
