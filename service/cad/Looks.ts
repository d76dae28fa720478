// The names and colours that a file gives to a part and to its bodies and faces, and what it hides.
import type { TDataStd_Name, TopLoc_Location, XCAFDoc_ColorType } from '@bitbybit-dev/occt';
import type { BodyNames } from './BodyNames.ts';
import { type Label, type Library, labels, type Shape, shapesIn, unplaced } from './library.ts';

export type Look = {
  readonly name?: string;
  readonly color?: string;
  readonly opacity?: number;
  readonly hidden?: true;
};

/** Words that programs write where a part, an instance or a body has no name. */
const noName =
  /^(=>\[.*|(NAUO|#|\*[A-Z]+)\d*|NONE|SOLID|SHELL|COMPOUND|FACE|\(Unsaved\)|Open CASCADE STEP translator.*)$/;
/** Whether a name is only a number, or none at all: programs count so what has no name. */
export const mayOnlyCount = (name: string): boolean => /^\d{0,2}$/.test(name);
const named = (name: string): string => (noName.test(name) ? '' : name);

export class Looks {
  private readonly looks: Look[] = [];
  private readonly shapes;
  private readonly occ: Library;
  private readonly colors;
  private readonly bodyNames: BodyNames;

  constructor(occ: Library, root: Label, bodyNames: BodyNames) {
    this.occ = occ;
    this.bodyNames = bodyNames;
    this.shapes = new occ.TopTools_IndexedMapOfShape_1();
    this.colors = occ.XCAFDoc_DocumentTool.ColorTool(root).get();
  }

  /** Takes up what the file says of the shape at a label and of the shapes in it. */
  learn(label: Label): void {
    const { XCAFDoc_ShapeTool: tool } = this.occ;
    const pieces = labels(this.occ, sequence => tool.GetSubShapes(label, sequence));
    for (const part of [label, ...pieces]) {
      const place = this.shapes.Add(unplaced(this.occ, tool.GetShape_2(part)));
      const hiding = this.isHidden(part) && ({ hidden: true } as const);
      this.looks[place] = { name: this.nameOf(part), ...this.colorOf(part), ...hiding };
    }
    // The library parts a body whose faces don't hold together, and open pieces may be sewn to others.
    for (const piece of pieces) {
      const whole = tool.GetShape_2(piece);
      for (const inside of this.shapesOf(whole)) this.follow(whole, inside);
    }
  }

  /** The colour that an instance has of its own counts before all colours of its part, but only where it stands. */
  paint(component: Label, outer: TopLoc_Location): void {
    const look = this.colorOf(component);
    if (!look.color) return;
    const shape = this.occ.XCAFDoc_ShapeTool.GetShape_2(component).Moved(outer, false);
    for (const piece of this.shapesOf(shape))
      this.looks[this.shapes.Add(piece)] = { ...this.of(piece), opacity: 1, ...look };
  }

  of(shape: Shape): Look {
    const places = [shape, unplaced(this.occ, shape)];
    const [own, shared] = places.map(key => this.looks[this.shapes.FindIndex(key)]);
    const { name: ofPart = '', ...look } = own ?? shared ?? {};
    const name = mayOnlyCount(ofPart) ? named(this.bodyNames.of(shape)) : ofPart;
    return name ? { ...look, name } : look;
  }

  /** A shape that replaces another looks like it. */
  follow(old: Shape, shape: Shape): void {
    this.looks[this.shapes.Add(unplaced(this.occ, shape))] ??= this.of(old);
  }

  /** Empty if it has none. Many parts are named by a number, but that of an instance only counts it. */
  nameOf(label: Label): string {
    const { occ } = this;
    const attribute = new occ.Handle_TDF_Attribute_1();
    if (!label.FindAttribute_1(occ.TDataStd_Name.GetID(), attribute)) return '';
    const text = (attribute.get() as TDataStd_Name).Get();
    const plain = new occ.TCollection_AsciiString_13(text, 0 as never);
    const name = occ.BitByBitDev.ConvertAsciiString(plain).trim();
    const isCount = /^\d+$/.test(name) && occ.XCAFDoc_ShapeTool.IsComponent(label);
    return isCount ? '' : named(name);
  }

  isHidden(label: Label): boolean {
    return !this.colors.IsVisible(label);
  }

  /** A colour for surfaces counts before one for the whole. */
  colorOf(label: Label): Look {
    const kinds = this.occ.XCAFDoc_ColorType as unknown as XCAFDoc_ColorType;
    const color = new this.occ.Quantity_ColorRGBA_1();
    const isKnown = [kinds.XCAFDoc_ColorSurf, kinds.XCAFDoc_ColorGen].some(kind =>
      this.colors.GetColor_5(label, kind as XCAFDoc_ColorType, color),
    );
    if (!isKnown) return {};
    const hex = this.occ.BitByBitDev.ConvertAsciiString(
      this.occ.Quantity_Color.ColorToHex(color.GetRGB(), true),
    );
    const opacity = color.Alpha();
    return { color: hex.toLowerCase(), ...(opacity < 1 && { opacity }) };
  }

  private shapesOf(whole: Shape): Shape[] {
    return (['SOLID', 'SHELL', 'FACE'] as const).flatMap(kind => shapesIn(this.occ, whole, kind));
  }
}
