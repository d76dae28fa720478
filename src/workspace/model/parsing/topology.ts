// Ties elements to the entity that owns them.
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { modelServices } from '../../scene/modelServices.ts';
import type { Element } from '../../scene/registry/Element.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import type { ElementId } from '../../scene/types.ts';
import type { Entity } from '../Entity.ts';
import { FaceElement } from '../elements/FaceElement.ts';

type Topology = Node<'SolidSketchTopoData'>;
type TopoId = Node<'TopoDataMessage'>;
type Ids = readonly Node<'TopoIdData' | 'VerticeTopoData'>[] | undefined;

const { getID } = ModelDataReader;

/** By hand, like all loops here: a large model has hundreds of thousands of pieces. */
function edgesOf(loop: Node<'LoopData'>, entity: Entity): (Element | null)[] {
  const ids = ModelDataReader.getCoedgesArray(loop);
  const edges = new Array<Element | null>(ids?.length ?? 0);
  for (let i = 0; i < edges.length; i++) edges[i] = entity.source.getElement(ids?.[i] ?? 0) ?? null;
  return edges;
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
  bind(ModelDataReader.getVerticesObjArray(topology));
  bindEdges(topology, entity);
  bindFaces(topology, entity);
  bind(ModelDataReader.getPointsObjArray(topology));
  bind(ModelDataReader.getSketchRegionObjArray(topology), true);
  bind(ModelDataReader.getSketchTextsObjArray(topology), true);
}

/** The same for the sketch that is edited, whose elements are registered apart. */
export function parseSketchTopoData(topology: Topology, entity: Entity): void {
  const lists: Ids[] = [
    ModelDataReader.getConstraintsObjArray(topology),
    ModelDataReader.getCurvesObjArray(topology),
    ModelDataReader.getDimensionsObjArray(topology),
    ModelDataReader.getPointsObjArray(topology),
    ModelDataReader.getSketchRegionObjArray(topology),
  ];
  for (const record of lists.flatMap(list => list ?? [])) {
    const id = getID(record) ?? 0;
    const element = sketchManager.getElementById(id);
    if (element) own(element, entity);
    entity.elementList.push(id);
  }
}

/** Previews may give bodies and instances that are shown already the names by which the kernel knows them. */
export function parseTopoId(records: readonly TopoId[]): void {
  for (const record of records) {
    const instanceId = ModelDataReader.getInstanceId(record);
    if (instanceId) {
      const instance = modelServices.assemblyManager.getInstance(instanceId);
      if (instance) instance.index = ModelDataReader.getInstanceIndex(record) ?? '';
    } else {
      const entity = entityManager.getEntity(ModelDataReader.getId(record) ?? 0) as Entity | undefined;
      if (entity) entity.topoId = ModelDataReader.getTID(record) ?? '';
    }
  }
}

function own(element: Element, entity: Entity): void {
  element.entityId = entity.id;
  element.entityRef = entity;
}

function bindEdges(topology: Topology, entity: Entity): void {
  for (const edge of ModelDataReader.getEdgesObjArray(topology) ?? []) {
    const id = getID(edge) ?? 0;
    const element = entity.source.getElement(id);
    if (!element) {
      reportMissing(id);
      continue;
    }
    own(element, entity);
    entity.elementList.push(id);
  }
}

function bindFaces(topology: Topology, entity: Entity): void {
  for (const face of ModelDataReader.getFacesObjArray(topology) ?? []) {
    const id = getID(face) ?? 0;
    const element = entity.source.getElement(id);
    entity.elementList.push(id);
    if (!element) {
      reportMissing(id);
      continue;
    }
    own(element, entity);
    if (element instanceof FaceElement)
      element.loops = (ModelDataReader.getLoopsObjArray(face) ?? []).map(loop => edgesOf(loop, entity));
  }
}

const reportMissing = (id: ElementId) => console.error('element not found:', id);
