// Ties elements to the entity that owns them, and hands out topology ids.
import { ModelDataReader, type Node, type Numbers } from '../../../modeldata/reader/ModelDataReader.ts';
import { modelServices } from '../../scene/modelServices.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ElementId } from '../../scene/types.ts';
import type { Entity } from '../entities/Entity.ts';

type Topology = Node<'SolidSketchTopoData'>;
type TopoId = Node<'TopoDataMessage'>;
type Ids = readonly Node<'TopoIdData' | 'VerticeTopoData'>[] | undefined;

const { getID } = ModelDataReader;

/** A plain loop, as everywhere here, because a large model has hundreds of thousands of pieces. */
function related(ids: Numbers | undefined, entity: Entity): (Element | null)[] {
  const elements = new Array<Element | null>(ids?.length ?? 0);
  for (let i = 0; i < elements.length; i++) elements[i] = entity.source.getElement(ids?.[i] ?? 0) ?? null;
  return elements;
}

/** The elements that the topology names have to be registered. */
export function parseEntityTopoData(topology: Topology, entity: Entity): void {
  const bind = (records: Ids, others = false) => {
    for (const record of records ?? []) {
      const id = getID(record) ?? 0;
      const element = entity.source.getElement(id);
      if (element) own(element, entity);
      if (element || others) entity.elementList.push(id);
    }
  };
  bind(ModelDataReader.getCurvesObjArray(topology));
  bind(ModelDataReader.getElementsObjArray(topology));
  const vertices = ModelDataReader.getVerticesObjArray(topology);
  bind(vertices);
  entity.topoData.VerticeNum = vertices?.length ?? 0;
  bindEdges(topology, entity);
  bindFaces(topology, entity);
  bind(ModelDataReader.getPointsObjArray(topology));
  bind(ModelDataReader.getSketchRegionObjArray(topology), true);
  bind(ModelDataReader.getSketchTextsObjArray(topology), true);
  bindLoops(topology, entity);
}

/**
 * Does the same for the edited sketch, which has a registry of its own. The entity keeps the elements of the finished form:
 * whoever stops following somebody in the sketch sees that again, and may hide it.
 */
export function parseSketchTopoData(topology: Topology, entity: Entity): void {
  const lists: Ids[] = [
    ModelDataReader.getConstraintsObjArray(topology),
    ModelDataReader.getCurvesObjArray(topology),
    ModelDataReader.getDimensionsObjArray(topology),
    ModelDataReader.getPointsObjArray(topology),
    ModelDataReader.getSketchRegionObjArray(topology),
  ];
  for (const record of lists.flatMap(list => list ?? [])) {
    const element = sketchManager.getElementById(getID(record) ?? 0);
    if (element) own(element, entity);
  }
  bindLoops(topology, entity);
}

/** Topology ids that a preview has given to pieces which are shown already. */
export function parseTopoId(records: readonly TopoId[]): void {
  for (const record of records) {
    if (ModelDataReader.getInstanceId(record)) nameInInstance(record);
    else nameInPart(record);
  }
}

function nameInPart(record: TopoId): void {
  const [id, topoId] = [ModelDataReader.getId(record) ?? 0, ModelDataReader.getTID(record) ?? ''];
  const entity = entityManager.getEntity(id) as Entity | undefined;
  if (entity) entity.topoId = topoId;
  const element = elementManager.getElement(id);
  if (element) element.topoId = topoId;
}

function nameInInstance(record: TopoId): void {
  const id = ModelDataReader.getInstanceId(record) ?? '';
  const { assemblyManager } = modelServices;
  const instance = assemblyManager.getInstance(id);
  if (instance) instance.index = ModelDataReader.getInstanceIndex(record) ?? '';
  const element = assemblyManager.getElement(ModelDataReader.getId(record) ?? 0, id);
  if (element) element.topoId = ModelDataReader.getTID(record) ?? '';
}

function own(element: Element, entity: Entity): void {
  element.entityId = entity.id;
  element.entityRef = entity;
}

function bindEdges(topology: Topology, entity: Entity): void {
  const edges = ModelDataReader.getEdgesObjArray(topology) ?? [];
  for (const edge of edges) {
    const id = getID(edge) ?? 0;
    const element = entity.source.getElement(id);
    if (!element) {
      reportMissing(id);
      continue;
    }
    own(element, entity);
    element.topoRelations = related(ModelDataReader.getVerticesArray(edge), entity);
    entity.elementList.push(id);
  }
  entity.topoData.edgeNum = edges.length;
}

function bindFaces(topology: Topology, entity: Entity): void {
  const faces = ModelDataReader.getFacesObjArray(topology) ?? [];
  for (const face of faces) {
    const id = getID(face) ?? 0;
    const element = entity.source.getElement(id);
    entity.elementList.push(id);
    if (!element) {
      reportMissing(id);
      continue;
    }
    own(element, entity);
    element.topoRelations = (ModelDataReader.getLoopsObjArray(face) ?? []).map(loop =>
      related(ModelDataReader.getCoedgesArray(loop), entity),
    );
  }
  entity.topoData.faceNum = faces.length;
}

function bindLoops(topology: Topology, entity: Entity): void {
  const loops = ModelDataReader.getLoopsObjSketchLoopDataArray(topology);
  if (loops) entity.loops = loops.map(loop => Array.from(loop ?? []));
}

const reportMissing = (id: ElementId) => console.error('element not found:', id);
