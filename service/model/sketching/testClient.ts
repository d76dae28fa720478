// For tests: a client that sketches. It knows only what the kernel's messages tell it.
import type { KernelCommand } from '../commands/command.ts';
import { frameOf, pointsOf, WORLD } from '../geometry/vector.ts';
import type { Plain, PlainMessage } from '../messages/records.ts';
import { runOnPart } from '../part/commands.ts';
import { PartDocument } from '../part/PartDocument.ts';
import { fixture } from '../samples/fixture.ts';
import { inPlane } from './modelInPlane.ts';

export const command = (Type: string, config?: object, Hid = 0): KernelCommand => ({
  Type,
  Hid,
  Config: config ? JSON.stringify(config) : null,
  FeatureUUID: '',
});

export const at = (x: number, y: number) => ({ x, y, z: 0 });
export const typed = (variableValue: number) => ({ variableValue, variableName: null });

type Spot = readonly [x: number, y: number];

const named = (places: readonly string[], ids: readonly (number | undefined)[], snaps: readonly number[]) =>
  Object.fromEntries(
    places.flatMap((which, i) => [
      [`${which}SnapId`, ids[i] ?? 0],
      [`${which}SnapType`, snaps[i] ?? 0],
      [`${which}PickPnt`, at(0, 0)],
    ]),
  );

type Side = readonly [id: number | undefined, snap?: number, at?: { x: number; y: number; z: number }];

/** A constraint that a new curve brings: -1 is the curve itself. */
export function bond(niType: number, ...sides: readonly [Side, Side?]) {
  const [first, second] = ['first', 'second'].map((which, i) => {
    const [id = 0, snap = 0, place = at(0, 0)] = sides[i] ?? [];
    return {
      [`${which}Id`]: id,
      [`${which}SnapeType`]: snap,
      [`${which}PosX`]: place.x,
      [`${which}PosY`]: place.y,
      [`${which}PosZ`]: place.z,
    };
  });
  return { niType, ...first, ...second };
}

/** Elements as constraints name them, whole or by one of their points. */
export const picks = (ids: readonly (number | undefined)[], snaps: readonly number[] = []) =>
  named(['First', 'Second', 'Third'], ids, snaps);
/** As dimensions name them. */
export const measured = (ids: readonly (number | undefined)[], snaps: readonly number[] = []) => ({
  ...named(['First', 'Second'], ids, snaps),
  FixDirection: at(0, 0),
});

const [CIRCLE, ELLIPSE] = [11, 13];
const rounded = (value: number) => Math.round(value * 100) / 100 + 0;

const changed = command('getSketchData', { Type: 2 });

/** The points and tangents of a spline, named as its commands name them. */
export function splineBatch(
  name: string,
  points: readonly Spot[],
  { CurveId, ...config }: Record<string, unknown>,
) {
  const names = points.map((_, i) => `pnt${i + 1}`);
  return [
    ...points.map(([x, y], i) => command('pointCoords', { ...at(x, y), varRef: names[i] })),
    command(name, { CurveId, PickPnts: names, ...config }),
    changed,
  ];
}

const incremental = new Set(['work', 'undo', 'redo', 'create', 'edit']);

export class SketchClient {
  readonly document = new PartDocument(fixture);
  readonly elements = new Map<number, Plain<'ElementData'>>();
  /** The state of the sketch in the list of features. */
  status = '';
  reply: PlainMessage = {};
  /** What it does under one name is one step. */
  deed = '';
  private frame = WORLD;

  /** Opens a sketch on one of the standard planes. */
  constructor(key = 'XY') {
    const plane = { PlaneType: 'Plane', WPOnFace: 1, WPFaceId: this.document.idOf(key) };
    this.send(command('setWorkPlane', plane), command('newSketch'), command('getSketchData', { Type: 0 }));
  }

  send(...list: KernelCommand[]): PlainMessage {
    this.reply = runOnPart(
      this.document,
      list.map(one => ({ ...one, FeatureUUID: this.deed })),
    );
    const { Mode = '', Data, SketchWorkState, Status } = this.reply;
    if (Status || !incremental.has(Mode)) return this.reply;
    const {
      DelElements,
      AddElements = [],
      ModElements = [],
      AddEntities,
      FeatureDatas,
    } = Data as Plain<'IncrementalData'>;
    for (const id of Array.from(DelElements ?? [])) this.elements.delete(id);
    for (const element of [...AddElements, ...ModElements]) this.elements.set(element.ID ?? 0, element);
    if (!SketchWorkState) this.elements.clear();
    if (AddEntities?.[0]?.Matrix) this.frame = frameOf(AddEntities[0].Matrix);
    this.status = FeatureDatas?.find(({ Type }) => Type === 'Sketch')?.Status ?? this.status;
    return this.reply;
  }

  /** Changes the sketch and answers with the ids of the elements that came. */
  change(Type: string, config?: object): number[] {
    const { Data } = this.send(command(Type, config), changed);
    return ((Data as Plain<'IncrementalData'>)?.AddElements ?? []).map(({ ID = 0 }) => ID);
  }

  /** An element in a few words: its points in the sketch, behind the radii of what is round. */
  shown(id: number | undefined): string {
    const { A = {}, G } = this.elements.get(id ?? 0) ?? {};
    const { R, CP, MajorRad, MinorRad, IntpPnts, CPS } = (A.Curve ?? {}) as Partial<
      Plain<'AttributeArcData'> & Plain<'AttributeEllipseData'> & Plain<'AttributeNurbsData'>
    >;
    const radii = [R, MajorRad, MinorRad]
      .filter(value => value !== undefined)
      .map(value => `R${rounded(value)}`);
    const ends = G === CIRCLE || G === ELLIPSE ? [] : [A.Geom?.SP, A.Geom?.EP];
    const points = IntpPnts || CPS ? [IntpPnts ?? CPS] : [A.Point, CP, ...ends];
    return [
      ...radii,
      ...points.flatMap((point = []) =>
        pointsOf(point).map(at => inPlane(this.frame)(at).map(rounded).join()),
      ),
    ].join(' ');
  }

  drag(id: number | undefined, snap: number, from: Spot, to: Spot): void {
    this.change('dragCurve', { CurveId: id, SnapType: snap, PickPnt: at(...from), DragToPnt: at(...to) });
  }

  /** Measures an element, or what `measured` names, and drives it where a value is given. */
  dimension(of: number | undefined | object, value?: number, DimPosition = at(10, -5)): number[] {
    return this.change('createDimension', {
      ...(typeof of === 'object' ? of : measured([of])),
      DimPosition,
      Direction: 3,
      Type: 0,
      ChangeDimVal: value === undefined ? 0 : 1,
      DimVal: typed(value ?? 0),
    });
  }
}
