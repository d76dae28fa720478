// The library that reads CAD files and knows their exact shapes. It keeps what it gives out until `delete` is called.
import type {
  OpenCascadeInstance,
  TDF_Label,
  TDF_LabelSequence,
  TopAbs_ShapeEnum,
  TopLoc_Location,
  TopoDS_Shape,
} from '@bitbybit-dev/occt';
import startLibrary from '@bitbybit-dev/occt/bitbybit-dev-occt/node.js';
import type { Frame, Vec3 } from '../model/geometry/vector.ts';

export type Library = OpenCascadeInstance;
export type Shape = TopoDS_Shape;
export type Label = TDF_Label;
export type Kind = 'SOLID' | 'SHELL' | 'FACE' | 'WIRE' | 'EDGE' | 'VERTEX';

let library: Promise<Library> | undefined;

/** Once for all files of an archive: each library would take a hundred megabytes. */
export function openLibrary(): Promise<Library> {
  library ??= startLibrary();
  return library;
}

/** All shapes of a kind in a shape, but for those inside one of the other kind. */
export function shapesIn(occ: Library, shape: Shape, kind: Kind, outside: Kind | 'SHAPE' = 'SHAPE'): Shape[] {
  const [wanted, avoided] = [kind, outside].map(
    name => occ.TopAbs_ShapeEnum[`TopAbs_${name}` as never] as unknown as TopAbs_ShapeEnum,
  ) as [TopAbs_ShapeEnum, TopAbs_ShapeEnum];
  const found: Shape[] = [];
  const explorer = new occ.TopExp_Explorer_2(shape, wanted, avoided);
  for (; explorer.More(); explorer.Next()) found.push(explorer.Current());
  explorer.delete();
  return found;
}

/** The same shape at any place. */
export const unplaced = (occ: Library, shape: Shape): Shape =>
  shape.Located(new occ.TopLoc_Location_1(), false);

/** A list of labels that a function of the library fills. */
export function labels(occ: Library, fill: (sequence: TDF_LabelSequence) => unknown): Label[] {
  const sequence = new occ.TDF_LabelSequence_1();
  fill(sequence);
  return Array.from({ length: sequence.Length() }, (_, i) => sequence.Value(i + 1));
}

/** The library reports a failure by a thrown number. What else is thrown is a fault of ours. */
export function attempt<T>(work: () => T): T | undefined {
  try {
    return work();
  } catch (error) {
    if (typeof error === 'number') return undefined;
    throw error;
  }
}

type Coordinates = { X(): number; Y(): number; Z(): number; delete(): void };

export function vectorOf(point: Coordinates): Vec3 {
  const vector: Vec3 = [point.X(), point.Y(), point.Z()];
  point.delete();
  return vector;
}

export function frameOfLocation(location: TopLoc_Location): Frame {
  const transform = location.Transformation();
  const column = (at: number): Vec3 => [
    transform.Value(1, at),
    transform.Value(2, at),
    transform.Value(3, at),
  ];
  const frame = { x: column(1), y: column(2), z: column(3), origin: column(4) };
  transform.delete();
  return frame;
}
