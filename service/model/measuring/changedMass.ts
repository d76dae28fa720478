// Exact figures of faces and bodies after faces have moved: they have changed by as much as what the faces enclose.
import type { Exact, Mesh } from '../geometry/mesh.ts';
import { add, minus, times, type Vec3 } from '../geometry/vector.ts';
import type { Plain } from '../messages/records.ts';
import { bentMass } from './bentMass.ts';
import { faceBits } from './bitsOf.ts';
import { type Face, facesOf, outlineOf } from './outlineOf.ts';

type Elements = ReadonlyMap<number, Plain<'ElementData'>>;
type Part = {
  readonly elements: Elements;
  readonly made: ReadonlyMap<number, Plain<'EntityData'>>;
  readonly exact: ReadonlyMap<number, Exact>;
};

/** Worked out when somebody asks: a dragging finger makes many parts that nobody measures. */
export class ChangedFigures {
  private readonly before: Part;
  private readonly after: Elements;
  private readonly found = new Map<number, Exact | undefined>();

  /** Takes a part whose figures are known, and its elements as they are now. */
  constructor({ elements, made, exact }: Part, after: Elements) {
    this.before = { elements, made, exact };
    this.after = after;
  }

  has(id: number): boolean {
    return this.before.exact.has(id);
  }

  get(id: number): Exact | undefined {
    if (!this.found.has(id)) this.found.set(id, this.find(id));
    return this.found.get(id);
  }

  private find(id: number): Exact | undefined {
    const { exact, made, elements } = this.before;
    const known = exact.get(id);
    if (!known) return undefined;
    const ids = made.get(id)?.TopoData?.Faces?.map(({ ID = 0 }) => ID) ?? [id];
    const changed = ids.filter(face => elements.get(face) !== this.after.get(face));
    if (changed.length === 0) return known;
    const { center = [0, 0, 0], volume } = known;
    const faces = facesOf(made);
    const moved = changed.flatMap(face => faces.get(face) ?? []);
    const bitsIn = (part: Elements) => moved.flatMap(face => bitsOf(face, part));
    const [old, now] = [bentMass(bitsIn(elements), center), bentMass(bitsIn(this.after), center)];
    const area = known.area + now[0] - old[0];
    if (volume === undefined) return { area };
    const all = volume + now[1] - old[1];
    const moment: Vec3 = [now[2] - old[2], now[3] - old[3], now[4] - old[4]];
    const aside = minus(moment, times(center, now[1] - old[1]));
    return { area, volume: all, center: add(center, times(aside, 1 / (all || 1))) };
  }
}

export function bitsOf(face: Face, elements: Elements) {
  const mesh = elements.get(face.ID ?? 0)?.D?.[0] as Mesh | undefined;
  return mesh ? faceBits(mesh, outlineOf(face, elements)) : [];
}
