// Reads a STEP file. The files that it refers to are found beside it.
import { isUtf8 } from 'node:buffer';
import { type CadContent, type CadFiles, Unreadable } from './CadModel.ts';
import { openLibrary } from './library.ts';
import { PartTree } from './PartTree.ts';
import { textOf } from './textOf.ts';

export async function readStep(files: CadFiles, name: string): Promise<CadContent> {
  const occ = await openLibrary();
  // Old Chinese programs write names in a code that the library doesn't know.
  for (const [path, content] of files)
    occ.FS.writeFile(`/${path}`, isUtf8(content) ? content : textOf(content));
  const document = new occ.Handle_TDocStd_Document_2(
    new occ.TDocStd_Document(new occ.TCollection_ExtendedString_1()),
  );
  const reader = new occ.STEPCAFControl_Reader_1();
  reader.SetColorMode(true);
  reader.SetNameMode(true);
  if (reader.ReadFile(`/${name}`) !== occ.IFSelect_ReturnStatus.IFSelect_RetDone)
    throw new Unreadable('FAILURE');
  if (!reader.Transfer_1(document, new occ.Message_ProgressRange_1())) throw new Unreadable('FAILURE');
  return new PartTree(occ, document.get().Main()).read();
}
