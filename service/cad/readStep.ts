// Reads a STEP file: the tree of its assembly, and each part once.

import type { Placed } from '../model/samples/sample.ts';
import type { CadFiles, CadModel, CadPart } from './CadModel.ts';
import { Unreadable } from './CadModel.ts';
import { frameOfLocation, type Label, type Library, labels, openLibrary } from './library.ts';
import { readBodies } from './readBodies.ts';

export async function readStep(files: CadFiles, name: string): Promise<CadModel> {
  const occ = await openLibrary();
  for (const [path, content] of files) occ.FS.writeFile(`/${path}`, content);
  const document = new occ.Handle_TDocStd_Document_2(
    new occ.TDocStd_Document(new occ.TCollection_ExtendedString_1()),
  );
  const reader = new occ.STEPCAFControl_Reader_1();
  reader.SetColorMode(true);
  reader.SetNameMode(true);
  if (reader.ReadFile(`/${name}`) !== occ.IFSelect_ReturnStatus.IFSelect_RetDone)
    throw new Unreadable('FAILURE');
  if (!reader.Transfer_1(document, new occ.Message_ProgressRange_1())) throw new Unreadable('FAILURE');
  return new Tree(occ, document.get().Main()).read();
}

/** Walks from the shapes at the top down to the parts. */
class Tree {
  private readonly parts: Record<string, CadPart> = {};
  private readonly instances: Placed[] = [];
  private readonly occ: Library;
  private readonly root: Label;

  constructor(occ: Library, root: Label) {
    this.occ = occ;
    this.root = root;
  }

  read(): CadModel {
    const tool = this.occ.XCAFDoc_DocumentTool.ShapeTool(this.root).get();
    const tops = labels(this.occ, sequence => tool.GetFreeShapes(sequence));
    const [top] = tops;
    if (!top) throw new Unreadable('FAILURE');
    if (tops.length > 1) for (const label of tops) this.place(label, label);
    else if (this.isAssembly(top)) this.placeAll(top);
    else this.part(top);
    return { parts: this.parts, instances: this.instances, missing: [] };
  }

  private isAssembly(label: Label): boolean {
    return this.occ.XCAFDoc_ShapeTool.IsAssembly(label);
  }

  private placeAll(assembly: Label, parent?: string): void {
    const { XCAFDoc_ShapeTool: tool, TDF_Label } = this.occ;
    for (const component of labels(this.occ, sequence => tool.GetComponents(assembly, sequence, false))) {
      const shown = new TDF_Label();
      if (tool.GetReferredShape(component, shown)) this.place(component, shown, parent);
    }
  }

  /** A sub-assembly only holds others. */
  private place(component: Label, shown: Label, parent?: string): void {
    const id = String(this.instances.length + 1);
    const frame = frameOfLocation(this.occ.XCAFDoc_ShapeTool.GetLocation(component));
    const name = this.nameOf(component) || this.nameOf(shown);
    const isAssembly = this.isAssembly(shown);
    this.instances.push({
      id,
      name,
      frame,
      ...(parent && { parent }),
      ...(!isAssembly && { proto: this.part(shown) }),
    });
    if (isAssembly) this.placeAll(shown, id);
  }

  private part(label: Label): string {
    const key = `part${label.Tag()}`;
    this.parts[key] ??= {
      name: this.nameOf(label),
      bodies: readBodies(this.occ, this.occ.XCAFDoc_ShapeTool.GetShape_2(label)),
    };
    return key;
  }

  private nameOf(label: Label): string {
    const { occ } = this;
    const attribute = new occ.Handle_TDF_Attribute_1();
    if (!label.FindAttribute_1(occ.TDataStd_Name.GetID(), attribute)) return '';
    const name = attribute.get() as InstanceType<Library['TDataStd_Name']>;
    return occ.BitByBitDev.ConvertAsciiString(new occ.TCollection_AsciiString_13(name.Get(), 0)).trim();
  }
}
