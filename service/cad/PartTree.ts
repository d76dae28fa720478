// Walks through what the library has read, from the top down to the parts. Each part is read once.
import { isShift, size } from '../model/geometry/vector.ts';
import type { Placed } from '../model/part/models.ts';
import type { BodyNames } from './BodyNames.ts';
import { type CadBody, type CadContent, type CadPart, isSinglePart, Unreadable } from './CadModel.ts';
import { type Look, Looks, mayOnlyCount } from './Looks.ts';
import { frameOfLocation, type Label, type Library, labels } from './library.ts';
import { readBodies } from './readBodies.ts';

export class PartTree {
  private readonly parts: Record<string, CadPart> = {};
  private readonly instances: Placed[] = [];
  private looks: Looks;
  private readonly occ: Library;
  private readonly root: Label;
  private readonly bodyNames: BodyNames;

  constructor(occ: Library, root: Label, bodyNames: BodyNames) {
    this.occ = occ;
    this.root = root;
    this.bodyNames = bodyNames;
    this.looks = new Looks(occ, root, bodyNames);
  }

  /** What stands alone and has no name gets the title. */
  read(title: string): CadContent {
    const tool = this.occ.XCAFDoc_DocumentTool.ShapeTool(this.root).get();
    const tops = labels(this.occ, sequence => tool.GetFreeShapes(sequence));
    const [top] = tops;
    if (!top) throw new Unreadable('FAILURE');
    if (tops.length > 1) for (const label of tops) this.place(label, label);
    else if (this.isAssembly(top) && !this.holdsOnePart(top)) this.placeAll(top);
    else this.part(top, title);
    const single = tops.length === 1 && isSinglePart(this.instances) ? this.readPart(top, title) : undefined;
    const name = tops.length === 1 ? this.titleOf(top, title) : title;
    return { name, parts: this.parts, instances: this.instances, single };
  }

  /** Some programs write a part as an assembly of its pieces, which have no names. */
  private isAssembly(label: Label): boolean {
    return this.componentsOf(label).some(labels => this.isNamed(labels) || this.isAssembly(labels[1]));
  }

  /** Or they only count the pieces, none of which has been moved. */
  private isNamed(labels: readonly [component: Label, shown: Label]): boolean {
    const name = this.nameOf(labels);
    return !mayOnlyCount(name) || (name !== '' && this.isMoved(labels[0]));
  }

  private isMoved(component: Label): boolean {
    const frame = frameOfLocation(this.occ.XCAFDoc_ShapeTool.GetLocation(component));
    return !isShift(frame) || size(frame.origin) > 0;
  }

  /** The name of an instance, or else that of its part. */
  private nameOf(labels: readonly Label[]): string {
    return labels.map(label => this.looks.nameOf(label)).find(name => name !== '') ?? '';
  }

  private holdsOnePart(label: Label): boolean {
    const [[, shown] = [], ...others] = this.componentsOf(label);
    return shown !== undefined && others.length === 0 && !this.isAssembly(shown);
  }

  private componentsOf(label: Label): (readonly [component: Label, shown: Label])[] {
    const { XCAFDoc_ShapeTool: tool, TDF_Label } = this.occ;
    return labels(this.occ, sequence => tool.GetComponents(label, sequence, false)).flatMap(component => {
      const shown = new TDF_Label();
      return tool.GetReferredShape(component, shown) ? [[component, shown] as const] : [];
    });
  }

  private placeAll(assembly: Label, parent?: string): void {
    for (const [component, shown] of this.componentsOf(assembly)) this.place(component, shown, parent);
  }

  /** A sub-assembly only holds others. */
  private place(component: Label, shown: Label, parent?: string): void {
    const id = String(this.instances.length + 1);
    const name = this.nameOf([component, shown]) || `零件${id}`;
    const frame = frameOfLocation(this.occ.XCAFDoc_ShapeTool.GetLocation(component));
    const hidden = component !== shown && this.looks.isHidden(component);
    const placed = { id, name, frame, ...(parent && { parent }), ...(hidden && { hidden }) };
    if (this.isAssembly(shown)) {
      this.instances.push(placed);
      this.placeAll(shown, id);
      return;
    }
    const proto = this.painted(this.part(shown), this.looks.colorOf(component));
    const isEmpty = this.parts[proto]?.bodies.length === 0;
    this.instances.push({ ...placed, proto, ...(isEmpty && { unloaded: true }) });
  }

  private part(label: Label, title = ''): string {
    const key = `part${label.Tag()}`;
    this.parts[key] ??= this.readPart(label, title);
    return key;
  }

  private readPart(label: Label, title: string): CadPart {
    // Another part may have the same pieces in other colours.
    this.looks = new Looks(this.occ, this.root, this.bodyNames);
    this.learn(label);
    const shape = this.occ.XCAFDoc_ShapeTool.GetShape_2(label);
    return { name: this.titleOf(label, title), bodies: readBodies(this.occ, shape, this.looks) };
  }

  private titleOf(label: Label, title: string): string {
    const name = this.looks.nameOf(label);
    return (mayOnlyCount(name) && title) || name;
  }

  /** An instance with a colour of its own shows a part of that colour. */
  private painted(key: string, { color, opacity }: Look): string {
    const { name = '', bodies = [] } = this.parts[key] ?? {};
    if (!color || bodies.every(body => body.color === color)) return key;
    const paint = (body: CadBody): CadBody => ({
      ...body,
      color,
      opacity,
      faces: body.faces.map(face => ({ ...face, color: undefined })),
    });
    this.parts[key + color] ??= { name, bodies: bodies.map(paint) };
    return key + color;
  }

  private learn(label: Label, place = new this.occ.TopLoc_Location_1()): void {
    for (const [component, shown] of this.componentsOf(label)) {
      this.learn(shown, place.Multiplied(this.occ.XCAFDoc_ShapeTool.GetLocation(component)));
      if (!this.isAssembly(shown)) this.looks.paint(component, place);
    }
    this.looks.learn(label);
  }
}
