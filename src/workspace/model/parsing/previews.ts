// What a running command shows before it is confirmed. Each preview takes the place of the last one.
import { type Message, ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { ElementType } from '../../scene/enums.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { DisplayRecord } from '../body/displayRecords.ts';
import { DatumPlaneElement } from '../datum/DatumPlaneElement.ts';
import { EdgeElement } from '../elements/EdgeElement.ts';
import { FaceElement } from '../elements/FaceElement.ts';
import { MiddleSurfaceElement } from '../elements/MiddleSurfaceElement.ts';
import { PreviewElement } from '../elements/PreviewElement.ts';
import { InstancePointElement, SkipPointElement } from '../elements/pointElements.ts';
import { ElementParser } from './ElementParser.ts';

type SolidPreview = Node<'SpecialPreviewInforData'>;
type MiddleData = Node<'PreviewDataMessage'>;
interface Point {
  x: number;
  y: number;
  z: number;
}

/** A body, curve, surface or datum line. */
export function parsePreviewSolid(reply: Message): void {
  const preview = ModelDataReader.getData<'SpecialPreviewInforData'>(reply);
  const records = ModelDataReader.getPreviewDataObjArray(preview);
  if (records) {
    const element = new PreviewElement();
    element.setPreviewParams({ showPoint: false });
    element.takePreview(records);
    element.buildObject3d();
    elementManager.setPreviewElement(element);
  }
  addMiddleElements(preview);
  const parameters = ModelDataReader.getParamData(preview);
  for (const { InstancePnts = [] } of entriesOf<{ InstancePnts?: InstancePoint[] }>(parameters?.InstanceData))
    for (const { InstancePnt, PntId } of InstancePnts)
      addHidden(new InstancePointElement(), PntId, InstancePnt);
  parseDataObjParamData(parameters);
}

interface InstancePoint {
  InstancePnt: Point;
  PntId: number | string;
}
interface SkipEntry {
  SkipPoint: { Pnt: Point };
  Direction1: number;
  Direction2: number;
}

/** The places where a pattern may leave an instance out. Commands read the two numbers back from the id. */
export function parseDataObjParamData(parameters: Record<string, unknown> | null | undefined): void {
  for (const { SkipPoint, Direction1, Direction2 } of entriesOf<SkipEntry>(parameters?.Data))
    addHidden(new SkipPointElement(), `(${Direction1},${Direction2})`, SkipPoint.Pnt);
}

const entriesOf = <T>(value: unknown): T[] => (Array.isArray(value) ? value : []);

function addHidden(element: SkipPointElement, id: number | string, { x, y, z }: Point): void {
  element.id = id;
  element.params.position.set(x, y, z);
  element.buildObject3d();
  element.setVisible(false);
  elementManager.addMiddleElement(element);
}

/** Faces, edges and new surfaces on the way to the result, which the next step can pick. */
function addMiddleElements(preview: SolidPreview | undefined): void {
  const ids = ModelDataReader.getNewSrfDataArray(preview);
  for (const [i, data] of (ModelDataReader.getMiddleDataObjArray(preview) ?? []).entries()) {
    const element = middleElement(data, i, ids?.[i]);
    if (element) elementManager.addMiddleElement(element);
  }
}

function middleElement(data: MiddleData, index: number, id: number | undefined): Element | undefined {
  const display = ModelDataReader.getDObjArray(data);
  switch (ModelDataReader.getT(data)) {
    case ElementType.SURFACE: {
      const surface = new MiddleSurfaceElement();
      surface.index = index;
      surface.id = id ?? '';
      if (!display) return surface;
      surface.takePreview([data]);
      surface.buildObject3d();
      return surface;
    }
    case ElementType.FACE:
      return withShape(new FaceElement(), display);
    case ElementType.EDGE:
      return withShape(new EdgeElement(), display);
    default:
      return undefined;
  }
}

function withShape(element: Element, display: readonly DisplayRecord[] | undefined): Element {
  if (display) element.takeRecords(display);
  return element;
}

export function parsePreviewSketch(preview: Node<'SketchPreviewData'>): void {
  sketchManager.removePreview();
  const records = ModelDataReader.getPreviewDataObjArray(preview);
  if (records) sketchManager.preview(ElementParser.parseSketchPreviewElement(records));
}

/** A dimension or label that is being made. */
export function parsePreviewMBD(preview: Node<'SketchPreviewData'>): void {
  const [data] = ModelDataReader.getPreviewDataObjArray(preview) ?? [];
  if (data) elementManager.setPreviewElement(ElementParser.parseElement(data));
}

export function parsePreviewDatumPlane(preview: Node<'DatumPreviewData'>): void {
  const plane = new DatumPlaneElement();
  plane.preview = true;
  plane.takeDefinition(ModelDataReader.getDefData(preview));
  plane.buildObject3d();
  elementManager.setPreviewElement(plane);
}
