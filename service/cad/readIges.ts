// Reads an IGES file. It holds one part.
import { type CadContent, type CadFiles, Unreadable } from './CadModel.ts';
import { openLibrary } from './library.ts';
import { readBodies } from './readBodies.ts';
import { titleOf } from './references.ts';
import { textOf } from './textOf.ts';

/** The last line. Without it the file was cut off, and the library would read what is left. */
const end = /^.{72}T/m;

export async function readIges(files: CadFiles, name: string): Promise<CadContent> {
  if (!end.test(textOf(files.get(name)))) throw new Unreadable('FAILURE');
  const occ = await openLibrary();
  occ.FS.writeFile('/in.igs', files.get(name) ?? '');
  const reader = new occ.IGESControl_Reader_1();
  if (reader.ReadFile('/in.igs') !== occ.IFSelect_ReturnStatus.IFSelect_RetDone)
    throw new Unreadable('FAILURE');
  reader.TransferRoots(new occ.Message_ProgressRange_1());
  const shape = reader.OneShape();
  const bodies = shape.IsNull() ? [] : readBodies(occ, shape);
  return { parts: { part: { name: titleOf(files, name), bodies } }, instances: [] };
}
