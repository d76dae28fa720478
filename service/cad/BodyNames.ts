// The names that a STEP file gives to the bodies in its parts. The library tells only those of the parts themselves.
import type { STEPCAFControl_Reader } from '@bitbybit-dev/occt';
import { type Library, type Shape, unplaced } from './library.ts';
import { plainText } from './references.ts';

/** Each record of the file, with the name of those that are bodies. */
const record =
  /;(?:\s|\/\*(?:[^*]|\*(?!\/))*\*\/)*#\d+\s*=\s*(?:(?:MANIFOLD_SOLID_BREP|BREP_WITH_VOIDS|FACETED_BREP|SHELL_BASED_SURFACE_MODEL)\s*\(\s*'((?:[^']|'')+)')?/g;

export class BodyNames {
  private readonly names: string[] = [];
  private readonly shapes;
  private readonly occ: Library;

  /** The reader has read the text and made its shapes. */
  constructor(occ: Library, reader: STEPCAFControl_Reader, text: string) {
    this.occ = occ;
    this.shapes = new occ.TopTools_IndexedMapOfShape_1();
    const bodies = reader.ChangeReader();
    let place = 0;
    for (const [, name] of text.matchAll(record)) {
      place += 1;
      // It knows the body already, and only finds it by the place of its record.
      if (!name || !bodies.TransferOne(place, new occ.Message_ProgressRange_1())) continue;
      this.names[this.shapes.Add(unplaced(occ, bodies.Shape(bodies.NbShapes())))] = plainText(name).trim();
    }
  }

  of(body: Shape): string {
    return this.names[this.shapes.FindIndex(unplaced(this.occ, body))] ?? '';
  }
}
