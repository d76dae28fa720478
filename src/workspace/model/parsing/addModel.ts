// The steps that loads and increments share: records become registered features, elements and entities.
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { scene } from '../../scene/currentScene.ts';
import { ElementType, EntityType } from '../../scene/enums.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { CurveElement } from '../elements/CurveElement.ts';
import { SketchPointElement, VertexElement } from '../elements/pointElements.ts';
import { SketchRegionElement } from '../elements/SketchRegionElement.ts';
import { SketchTextElement } from '../elements/SketchTextElement.ts';
import { type ElementSource, Entity } from '../entities/Entity.ts';
import type { Feature } from '../features/Feature.ts';
import { featureManager } from '../features/featureManager.ts';
import { type ElementData, ElementParser } from './ElementParser.ts';
import { parseEntityTopoData } from './topology.ts';

type EntityData = Node<'EntityData'>;
type FeatureData = Node<'FeatureData'>;
type Registered = Entity | undefined;

/** These belong to the edited sketch or to an annotation, never to the finished model. */
const unregistered: ReadonlySet<ElementType> = new Set([
  ElementType.CONSTRAINT,
  ElementType.DIMENSION,
  ElementType._3DDIMENSION,
  ElementType.DRIVEDIMENSION,
  ElementType.LABEL,
  ElementType.LABEL_TEXT,
]);

export const isOfModel = ({ type }: Element) => !unregistered.has(type);

/** Annotations of the part come in the same list. */
export const isAnnotation = (data: FeatureData) =>
  ['Label', 'Dimension'].includes(ModelDataReader.getType(data) ?? '');

export function addFeatures(records: readonly FeatureData[] | undefined): void {
  for (const record of records ?? []) if (!isAnnotation(record)) featureManager.parseFeature(record);
}

/** The view of an element of the finished model, as far as it can be built without its entity. */
export function makeElement(data: ElementData): Element | undefined {
  const element = ElementParser.parseElement(data);
  if (!isOfModel(element)) return undefined;
  if (!element.piece) setWorkMode(element, false);
  if (!(element instanceof VertexElement) || !element.params.known) build(element, data);
  return element;
}

export function setWorkMode(element: Element, work: boolean): void {
  if (
    element instanceof CurveElement ||
    element instanceof SketchPointElement ||
    element instanceof SketchRegionElement ||
    element instanceof SketchTextElement
  )
    element.setWorkMode(work);
}

export function build(element: Element, data: ElementData): void {
  const records = ModelDataReader.getDObjArray(data);
  if (records) element.takeRecords(records);
  if (!element.piece) element.buildObject3d();
}

export function makeEntity(data: EntityData, source?: ElementSource): Entity {
  const entity = Entity.parse(data);
  if (source) entity.source = source;
  const topology = ModelDataReader.getTopoData(data);
  if (topology) parseEntityTopoData(topology, entity);
  return entity;
}

/** Registers an entity in place of the one of its id. Its elements have to be registered. */
export function addEntity(data: EntityData): Registered {
  const entity = makeEntity(data);
  if (isDatum(data)) {
    // Removing the old entity also removes its element, whose id the new one needs.
    entityManager.removeEntity(entity.id);
    const element = makeDatumElement(data);
    if (!element) return undefined;
    elementManager.addElement(element);
    entity.elementList.push(element.id);
  }
  entityManager.addEntity(entity);
  return entity;
}

const datums: ReadonlySet<number | undefined> = new Set([EntityType.DATUMPLANE, EntityType.DATUMLINE]);

/** Datum planes and lines are their own element. */
export const isDatum = (data: EntityData): boolean =>
  datums.has(ModelDataReader.getType(data)) && ModelDataReader.getDefData(data) !== undefined;

/** Undefined if the directions of the plane are parallel. A plane has the name of its feature. */
export function makeDatumElement(data: EntityData, feature?: Feature | null): Element | undefined {
  if (ModelDataReader.getType(data) === EntityType.DATUMLINE) return ElementParser.parseDatumLine(data);
  const element = ElementParser.parseDatumPlane(data, feature);
  const topoId = ModelDataReader.getTID(data);
  if (element && topoId) element.topoId = topoId;
  return element;
}

/** Updates what taps can reach and the rows of the panels. To be called once all is registered. */
export function updateLists(): void {
  elementManager.updateElementObj3dList();
  entityManager.sortViewInfo();
  scene?.visibleHelper.setObjects(entityManager.entityList);
}
