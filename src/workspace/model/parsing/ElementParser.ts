// Turns one record of a message into the view that shows and picks it.
import { Vector3 } from 'three';
import { DataModeType, dataMode } from '../../../common/dataMode.ts';
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { ElementType, type GeomType, RenderOrder, ViewState } from '../../scene/enums.ts';
import { Element } from '../../scene/registry/Element.ts';
import type { EntityId } from '../../scene/types.ts';
import { parseDimension } from '../annotations/parseDimension.ts';
import { DatumLineElement } from '../datum/DatumLineElement.ts';
import { DatumPlaneElement } from '../datum/DatumPlaneElement.ts';
import { ConstraintElement } from '../elements/ConstraintElement.ts';
import { CurveElement } from '../elements/CurveElement.ts';
import type { ConstraintType } from '../elements/constraintTypes.ts';
import { EdgeElement } from '../elements/EdgeElement.ts';
import { FaceElement, MeshElement } from '../elements/FaceElement.ts';
import type { GeometryReference } from '../elements/geometryReference.ts';
import { EdgeParams } from '../elements/keptParams.ts';
import { PreviewElement } from '../elements/PreviewElement.ts';
import { SketchPointElement, VertexElement } from '../elements/pointElements.ts';
import { SketchRegionElement } from '../elements/SketchRegionElement.ts';
import { SketchTextElement } from '../elements/SketchTextElement.ts';
import { Spline } from '../elements/Spline.ts';
import type { Feature } from '../features/Feature.ts';
import { featureManager } from '../features/featureManager.ts';
import {
  arcOf,
  isSpline,
  readArc,
  readEllipse,
  readGeom,
  readMessage,
  readRelations,
  readSpline,
} from './curveParams.ts';

export type ElementData = Node<'ElementData'>;
type EntityData = Node<'EntityData'>;

/**
 * Called without their class from here on, so they must not depend on this.
 */
const { getID, getFID, getT, getA, getG } = ModelDataReader;

/**
 * A type without an entry ends in parsePlain, which keeps nothing but the id.
 */
const parsers: Partial<Record<number, (data: ElementData) => Element>> = {
  [ElementType.VERTEX]: parseVertex,
  [ElementType.EDGE]: parseEdge,
  [ElementType.CURVE]: parseCurve,
  [ElementType.FACE]: parseFace,
  [ElementType.SURFACE]: parseFace,
  [ElementType.CONSTRAINT]: parseConstraint,
  [ElementType.SKETCHREGION]: parseSketchRegion,
  [ElementType.POINT]: parsePoint,
  [ElementType.MESH]: parseMesh,
  [ElementType.SKETCHTEXT]: parseSketchText,
  [ElementType.DIMENSION]: parseDimension,
  [ElementType._3DDIMENSION]: parseDimension,
  [ElementType.DRIVEDIMENSION]: parseDimension,
  [ElementType.LABEL]: parseDimension,
  [ElementType.DDIMENSION]: parseDimension,
  [ElementType.LABEL_TEXT]: parseDimension,
};

/**
 * Looks the parser up by the record's type and falls back to a plain element. The type is assigned
 * afterwards because several types share a parser: FACE and SURFACE both go through parseFace, and
 * only this assignment tells the results apart. A record without a type becomes UNKNOWN.
 */
function parseElement(data: ElementData): Element {
  const type = (getT(data) ?? ElementType.UNKNOWN) as ElementType;
  const element = parsers[type]?.(data) ?? parsePlain(data);
  element.type = type;
  return element;
}

function parsePlain(data: ElementData): Element {
  const element = new Element();
  element.id = getID(data) ?? 0;
  return element;
}

/**
 * Sets the ids that most parsers need, a missing id becoming 0. The topological id is read in JSON
 * mode only, and an empty one leaves the element's field as it was.
 */
function parseBaseElement(data: ElementData, element: Element): void {
  element.hi = getFID(data);
  element.id = getID(data) ?? 0;
  if (dataMode !== DataModeType.JSON) return;
  // Only one of the two forms has the field.
  const topoId = ModelDataReader.getTID(data as never) ?? ModelDataReader.getTopoId(data as never);
  if (topoId) element.topoId = topoId;
}

/**
 * Sets its id itself instead of calling parseBaseElement, so neither hi nor topoId is filled here.
 * Missing type and status become null, and missing vectors become the origin.
 */
function parseConstraint(data: ElementData): ConstraintElement {
  const element = new ConstraintElement();
  element.id = getID(data) ?? 0;
  const constraint = ModelDataReader.getConstraintData(data);
  element.subType = (ModelDataReader.getType(constraint) ?? null) as ConstraintType | null;
  element.status = ModelDataReader.getStatus(constraint) ?? null;
  element.geometries = (ModelDataReader.getGeometriesObjArray(constraint) ?? []).map(geometry => ({
    geoId: ModelDataReader.getGeomId(geometry) ?? 0,
    snapType: ModelDataReader.getSnapType(geometry) ?? 0,
    pickPnt: ModelDataReader.getPickPntTriple(geometry),
  }));
  element.position = ModelDataReader.getPositionTriple(constraint) ?? [0, 0, 0];
  element.offsetVector = ModelDataReader.getOffsetVectorTriple(constraint) ?? [0, 0, 0];
  return element;
}

function parseVertex(data: ElementData): VertexElement {
  const element = new VertexElement(getA(data));
  parseBaseElement(data, element);
  // Only an explicit false hides the vertex; a record without the flag keeps the element's
  // default.
  if (ModelDataReader.getVisible(data) === false) element.visible = false;
  return element;
}

function parseEdge(data: ElementData): EdgeElement | Spline {
  const [type, attribute] = [getG(data), getA(data)];
  const element = isSpline(type) ? new Spline() : new EdgeElement();
  // Makes makeElement skip the work mode, and build skip buildObject3d, for this element; its
  // records are still taken.
  element.piece = true;
  parseBaseElement(data, element);
  if (!(element instanceof Spline)) {
    // Other edges get everything in one EdgeParams object, so the readers below run for splines
    // only.
    element.params = new EdgeParams(type, ModelDataReader.getGeom(attribute), arcOf(attribute, type));
    return element;
  }
  element.params = { type: type as GeomType };
  readGeom(element.params, attribute);
  // Status and reference get their starting values only if spline data was actually read.
  if (readSpline(element.params, attribute, type)) {
    element.params.status = 0;
    element.params.reference = false;
  }
  return element;
}

/**
 * Unlike parseEdge, it fills the params the new element already has instead of assigning an
 * object, and it does not mark the element as a piece.
 */
function parseCurve(data: ElementData): CurveElement {
  const [type, attribute] = [getG(data), getA(data)];
  const element = isSpline(type) ? new Spline() : new CurveElement();
  parseBaseElement(data, element);
  element.params.type = type as GeomType;
  if (element instanceof Spline) readSpline(element.params, attribute, type);
  readArc(element.params, attribute, type);
  readEllipse(element.params, attribute, type);
  readGeom(element.params, attribute);
  readMessage(element.params, attribute);
  return element;
}

/**
 * Serves FACE and SURFACE records. Area and box are set only if the attribute has a geometry, and
 * a geometry without a box keeps that gap instead of getting made-up corners.
 */
function parseFace(data: ElementData): FaceElement {
  const element = new FaceElement();
  parseBaseElement(data, element);
  element.surfaceType = getG(data) as GeomType;
  const attribute = getA(data);
  const geometry = ModelDataReader.getGeometry(attribute);
  if (geometry) {
    const box = ModelDataReader.getBox(geometry);
    element.geometry = {
      area: ModelDataReader.getArea(geometry),
      box: box && {
        MinCorner: ModelDataReader.getMinCornerTriple(box),
        MaxCorner: ModelDataReader.getMaxCornerTriple(box),
      },
    };
  }
  // An empty colour becomes undefined, so later code has one form of absence to test; the material
  // below is treated alike.
  element.color = ModelDataReader.getColor(attribute) || undefined;
  const opacity = ModelDataReader.getOpacity(attribute);
  // The opacity is text: "0.5" gives 0.5, "0" is a non-empty string and so gives 0, and unreadable
  // text gives 1. Missing or empty text leaves the element's default.
  if (opacity) {
    const number = Number.parseFloat(opacity);
    element.opacity = Number.isNaN(number) ? 1 : number;
  }
  element.texture = ModelDataReader.getMaterial(attribute) || undefined;
  return element;
}

function parseMesh(data: ElementData): MeshElement {
  const element = new MeshElement();
  parseBaseElement(data, element);
  // The type goes into both spellings of the field, which have to stay equal.
  element.surfacetype = getG(data) as GeomType;
  element.surfaceType = element.surfacetype;
  return element;
}

function parsePoint(data: ElementData): SketchPointElement {
  const element = new SketchPointElement();
  parseBaseElement(data, element);
  const attribute = getA(data);
  readRelations(element.params, attribute);
  element.point = ModelDataReader.getPointTriple(attribute);
  return element;
}

function parseSketchRegion(data: ElementData): SketchRegionElement {
  const element = new SketchRegionElement();
  parseBaseElement(data, element);
  // A region stands for its own entity, so both ids are the same.
  element.entityId = element.id;
  return element;
}

function parseSketchText(data: ElementData): SketchTextElement {
  const element = new SketchTextElement();
  parseBaseElement(data, element);
  element.status = ModelDataReader.getStatus(data) ?? null;
  element.textContent = ModelDataReader.getTextContent(data) ?? '';
  // referenceOf is a constant declared further down, which works because this runs only after the
  // module has loaded.
  element.geometries = (ModelDataReader.getGeometriesObjArray(data) ?? []).map(referenceOf);
  return element;
}

/** Undefined if the directions of the plane are parallel. */
function parseDatumPlane(
  data: EntityData,
  feature: Feature | null | undefined = featureManager.getFeature(getFID(data) ?? 0),
): DatumPlaneElement | undefined {
  // The default lookup by feature id runs only if the caller passes undefined; null means no
  // feature and stays null.
  const definition = ModelDataReader.getDefData(data);
  const normal = new Vector3(...(ModelDataReader.getNTriple(definition) ?? []));
  const across = new Vector3(...(ModelDataReader.getXTriple(definition) ?? []));
  // The cross product vanishes for parallel directions. Normal (0,0,1) and X (1,0,0) give length
  // 1, while two equal vectors give 0. A missing direction becomes the zero vector and is rejected
  // as well. The call overwrites normal, so the element takes its directions from the definition
  // instead.
  if (normal.cross(across).lengthSq() < 1e-12) {
    console.error('Datumplane: Normal cant be equal with X-axis.');
    return undefined;
  }
  const element = new DatumPlaneElement();
  // The plane shares the uuid of its feature, so both can be found by the same key.
  if (feature) element.uuid = feature.uuid;
  nameAfterEntity(element, data);
  element.takeDefinition(definition, feature?.name);
  return element;
}

function parseDatumLine(data: EntityData): DatumLineElement {
  const element = new DatumLineElement();
  const definition = ModelDataReader.getDefData(data);
  nameAfterEntity(element, data);
  element.setEnds(ModelDataReader.getSPTriple(definition), ModelDataReader.getEPTriple(definition));
  return element;
}

/** What a sketch command proposes: a text, or points and curves. */
function parseSketchPreviewElement(records: readonly ElementData[]): Element {
  // The first record alone decides the kind. A dimension is built from that record only, while
  // texts and previews receive the whole list.
  const [first] = records;
  if (first && getT(first) === ElementType.DIMENSION) {
    const dimension = parseDimension(first);
    dimension.buildObject3d();
    dimension.setViewState(ViewState.Preview);
    return dimension;
  }
  if (getT(first) === ElementType.SKETCHTEXT) {
    const text = new SketchTextElement();
    text.buildPreviewObject3d(records);
    return text;
  }
  const element = new PreviewElement();
  element.setPreviewParams({ showPoint: true });
  element.takePreview(records);
  element.buildObject3d();
  // What would be cut off lies on a drawn curve, and has to show above it.
  if (element.obj3d) element.obj3d.renderOrder = RenderOrder.Line;
  return element;
}

/**
 * Only the id has a fallback, 0; the other fields stay undefined if the record lacks them.
 */
const referenceOf = (geometry: Node<'GeometrieData'>): GeometryReference => ({
  GeomTopoId: ModelDataReader.getGeomTopoId(geometry),
  GeomId: ModelDataReader.getGeomId(geometry) ?? 0,
  SnapType: ModelDataReader.getSnapType(geometry),
  PickPnt: ModelDataReader.getPickPntTriple(geometry),
});

/**
 * Element and entity get the same id, which is why addEntity removes the old entity before it
 * registers the new element. No topological id is set here; makeDatumElement adds it for planes.
 */
function nameAfterEntity(element: Element, data: EntityData): void {
  const id: EntityId = getID(data) ?? 0;
  element.id = id;
  element.entityId = id;
  element.hi = getFID(data);
}

/**
 * Calling a single parser directly skips the type assignment in parseElement, so the element keeps
 * the type its class gave it.
 */
export const ElementParser = {
  parseElement,
  parseBaseElement,
  parseConstraint,
  parseVertex,
  parseEdge,
  parseCurve,
  parseFace,
  parseSketchPreviewElement,
  parseSketchRegion,
  parseDatumPlane,
  parseDatumLine,
  parsePoint,
  parseSketchText,
  parseMesh,
  parseDimension,
};
