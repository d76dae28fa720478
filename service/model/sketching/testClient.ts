// For tests: a client that sketches, and knows nothing but what the kernel's messages tell it.
import type { KernelCommand } from '../command.ts';
import { runOnPart } from '../commands.ts';
import { PartDocument } from '../PartDocument.ts';
import type { Plain, PlainMessage } from '../records.ts';
import { fixture } from '../samples/fixture.ts';

export const command = (Type: string, config?: object, Hid = 0): KernelCommand => ({
  Type,
  Hid,
  Config: config ? JSON.stringify(config) : null,
  FeatureUUID: '',
});

export const at = (x: number, y: number) => ({ x, y, z: 0 });
export const typed = (variableValue: number) => ({ variableValue, variableName: null });

const changed = command('getSketchData', { Type: 2 });
const incremental = new Set(['work', 'undo', 'redo', 'create', 'edit']);

export class SketchClient {
  readonly document = new PartDocument(fixture);
  readonly elements = new Map<number, Plain<'ElementData'>>();
  /** The state of the sketch in the list of features. */
  status = '';
  reply: PlainMessage = {};

  /** Opens a sketch on the front plane. */
  constructor() {
    const plane = { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: this.document.idOf('XY') };
    this.send(command('setWorkPlane', plane), command('newSketch'), command('getSketchData', { Type: 0 }));
  }

  send(...list: KernelCommand[]): PlainMessage {
    this.reply = runOnPart(this.document, list);
    const { Mode = '', Data, SketchWorkState, Status } = this.reply;
    if (Status || !incremental.has(Mode)) return this.reply;
    const {
      DelElements,
      AddElements = [],
      ModElements = [],
      FeatureDatas,
    } = Data as Plain<'IncrementalData'>;
    for (const id of Array.from(DelElements ?? [])) this.elements.delete(id);
    for (const element of [...AddElements, ...ModElements]) this.elements.set(element.ID ?? 0, element);
    if (!SketchWorkState) this.elements.clear();
    this.status = FeatureDatas?.find(({ Type }) => Type === 'Sketch')?.Status ?? this.status;
    return this.reply;
  }

  /** Changes the sketch and answers with the ids of the elements that came. */
  change(Type: string, config?: object): number[] {
    const { Data } = this.send(command(Type, config), changed);
    return ((Data as Plain<'IncrementalData'>)?.AddElements ?? []).map(({ ID = 0 }) => ID);
  }

  /** Start and end of a curve, rounded. */
  ends(id: number | undefined): number[][] {
    const { SP = [], EP = [] } = this.elements.get(id ?? 0)?.A?.Geom ?? {};
    return [SP, EP].map(point => Array.from(point, value => Math.round(value * 1e3) / 1e3 + 0).slice(0, 2));
  }

  dimension(id: number | undefined, value?: number, position = at(10, -5)): number[] {
    return this.change('createDimension', {
      FirstSnapId: id,
      FirstSnapType: 0,
      FirstPickPnt: at(0, 0),
      SecondSnapId: 0,
      SecondSnapType: 0,
      SecondPickPnt: at(0, 0),
      FixDirection: at(0, 0),
      DimPosition: position,
      Direction: 3,
      Type: 0,
      ChangeDimVal: value === undefined ? 0 : 1,
      DimVal: typed(value ?? 0),
    });
  }
}
