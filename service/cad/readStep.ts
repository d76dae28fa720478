// Reads a STEP file, with those that it refers to.
import { BodyNames } from './BodyNames.ts';
import { type CadContent, type CadFiles, Unreadable } from './CadModel.ts';
import { type Library, openLibrary } from './library.ts';
import { PartTree } from './PartTree.ts';
import { fileMeant, titleOf, withReferences } from './references.ts';
import { stepTextOf } from './textOf.ts';

export async function readStep(files: CadFiles, name: string): Promise<CadContent> {
  const occ = await openLibrary();
  const path = handOver(occ, files, name);
  const document = new occ.Handle_TDocStd_Document_2(
    new occ.TDocStd_Document(new occ.TCollection_ExtendedString_1()),
  );
  const reader = new occ.STEPCAFControl_Reader_1();
  reader.SetColorMode(true);
  reader.SetNameMode(true);
  if (reader.ReadFile(path) !== occ.IFSelect_ReturnStatus.IFSelect_RetDone) throw new Unreadable('FAILURE');
  if (!reader.Transfer_1(document, new occ.Message_ProgressRange_1())) throw new Unreadable('FAILURE');
  const bodyNames = new BodyNames(occ, reader, stepTextOf(files.get(name)));
  return new PartTree(occ, document.get().Main(), bodyNames).read(titleOf(files, name));
}

/**
 * The library looks for the parts of an assembly by what is written there, and knows neither folders nor the code of old
 * Chinese programs. So each file gets a plain name in one folder.
 */
function handOver(occ: Library, files: CadFiles, name: string): string {
  const given = new Map<string, string>();
  const give = (file: string): string => {
    const known = given.get(file);
    if (known) return known;
    const path = `/file${given.size}.stp`;
    given.set(file, path);
    const text = withReferences(stepTextOf(files.get(file)), written => {
      const part = fileMeant(files, file, written);
      return part && give(part);
    });
    occ.FS.writeFile(path, withColorsOfBodies(withNames(text)));
    return path;
  };
  return give(name);
}

/** The number of a part or an instance and its name, unless that is blank. An apostrophe in a text is written twice. */
const named =
  /(\b(?:PRODUCT|NEXT_ASSEMBLY_USAGE_OCCURRENCE)\s*\(\s*)'[^']*(?:''[^']*)*'(\s*,\s*)('(?!\s*')[^']*(?:''[^']*)*')/g;

/** The library takes a name without a Latin letter or a digit for none, and reads the number in its place. */
const withNames = (text: string): string => text.replace(named, '$1$3$2$3');

const solid = /(#\d+)\s*=\s*(?:MANIFOLD_SOLID_BREP|BREP_WITH_VOIDS)\b/g;
const solidPart = /(#\d+)\s*=\s*ADVANCED_BREP_SHAPE_REPRESENTATION\s*\(\s*'[^']*'\s*,\s*\(([^)]*)\)/g;
const colored = /(STYLED_ITEM\s*\(\s*'[^']*'\s*,\s*\()([^)]*)(\)\s*,\s*(#\d+)\s*\))/g;

/**
 * The library keeps the colour of a part and that of its only body in one place, where the part's would win. So the part gets
 * both, and the last one counts.
 */
function withColorsOfBodies(text: string): string {
  const solids = new Set(Array.from(text.matchAll(solid), ([, id]) => id));
  const colors = new Map(Array.from(text.matchAll(colored), ([, , color, , id]) => [id, color]));
  const ofParts = new Map<string | undefined, string>();
  for (const [, part, items = ''] of text.matchAll(solidPart)) {
    const [body, ...others] = items.split(',').filter(item => solids.has(item.trim()));
    const color = colors.get(body?.trim());
    if (color && others.length === 0) ofParts.set(part, `,${color}`);
  }
  return text.replace(colored, (_, start, own, end, id) => start + own + (ofParts.get(id) ?? '') + end);
}
