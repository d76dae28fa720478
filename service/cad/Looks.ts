// The names and colours that a file gives to a part and to its bodies and faces.
import type { TDataStd_Name, TopLoc_Location, XCAFDoc_ColorType } from '@bitbybit-dev/occt';
import { type Label, type Library, labels, type Shape, shapesIn } from './library.ts';

export type Look = { readonly name?: string; readonly color?: string; readonly opacity?: number };

/** Words that programs write where a part or an instance has no name. Some count nameless parts: 1, 2, 3. */
const noName =
  /^(=>\[.*|(NAUO|\*DIT)\d*|[1-9]?\d?|SOLID|SHELL|COMPOUND|FACE|Open CASCADE STEP translator.*)$/;

export class Looks {
  private readonly looks: Look[] = [];
  private readonly shapes;
  private readonly occ: Library;
  private readonly colors;

  constructor(occ: Library, root: Label) {
    this.occ = occ;
    this.shapes = new occ.TopTools_IndexedMapOfShape_1();
    this.colors = occ.XCAFDoc_DocumentTool.ColorTool(root).get();
  }

  /** Takes up what the file says of the shape at a label and of the shapes in it. */
  learn(label: Label): void {
    const { XCAFDoc_ShapeTool: tool } = this.occ;
    const pieces = labels(this.occ, sequence => tool.GetSubShapes(label, sequence));
    for (const part of [label, ...pieces]) {
      const place = this.shapes.Add(this.bare(tool.GetShape_2(part)));
      this.looks[place] = { name: this.nameOf(part), ...this.colorOf(part) };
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
    const [own, shared] = [shape, this.bare(shape)].map(key => this.looks[this.shapes.FindIndex(key)]);
    return own ?? shared ?? {};
  }

  /** A shape that replaces another looks like it. */
  follow(old: Shape, shape: Shape): void {
    this.looks[this.shapes.Add(this.bare(shape))] ??= this.of(old);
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
    return isCount || noName.test(name) ? '' : name;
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

  /** The same shape at any place. */
  private bare(shape: Shape): Shape {
    return shape.Located(new this.occ.TopLoc_Location_1(), false);
  }
}
