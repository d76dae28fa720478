/*
 * Tallies one load reply without changing it: elements by kind, plus the records under them and
 * the coordinate numbers those hold. An assembly's elements come from its protos, a part's from
 * the message itself. An element of a proto therefore counts once, however many instances the
 * assembly lists.
 */
import { type Message, ModelDataReader, type Node } from '../../modeldata/reader/ModelDataReader.ts';
import { ElementType, EntityType } from '../scene/enums.ts';
import { positionsOf } from './body/displayRecords.ts';

/** How much a load reply holds. */
export interface ModelStats {
  instances: number;
  protos: number;
  discreteData: number;
  /** Numbers, three for each point. */
  vertices: number;
  elements: number;
  faces: number;
  edges: number;
  curves: number;
  /**
   * VERTEX elements, whereas vertices sums coordinate numbers.
   */
  vertex: number;
}

/**
 * Element types left out here still count in elements, and their records are summed too.
 */
const counted: Partial<Record<number, 'faces' | 'edges' | 'curves' | 'vertex'>> = {
  [ElementType.FACE]: 'faces',
  [ElementType.SURFACE]: 'faces',
  [ElementType.EDGE]: 'edges',
  [ElementType.CURVE]: 'curves',
  [ElementType.VERTEX]: 'vertex',
};

export function computeModelStats(reply: Message): ModelStats {
  const model = ModelDataReader.getData<'AssemblyPartData'>(reply);
  const assembly = ModelDataReader.getEntityType(reply) === EntityType.ASSEMBLY;
  // The JSON form has them by their ids.
  const protos: Node<'ProtoDataMessage'>[] = assembly
    ? Object.values(ModelDataReader.getProtoDatasObjArray(model) ?? [])
    : [];
  const elements = (assembly ? protos : [model]).flatMap(
    holder => ModelDataReader.getElementsObjArray(holder) ?? [],
  );
  const stats = {
    instances: assembly ? (ModelDataReader.getInstancesObjArray(model)?.length ?? 0) : 0,
    protos: protos.length,
    elements: elements.length,
    ...{ discreteData: 0, vertices: 0, faces: 0, edges: 0, curves: 0, vertex: 0 },
  };
  for (const element of elements) {
    const kind = counted[ModelDataReader.getT(element) ?? 0];
    if (kind) stats[kind] += 1;
    for (const record of ModelDataReader.getDObjArray(element) ?? []) {
      stats.discreteData += 1;
      // A record with two points adds 6.
      stats.vertices += positionsOf(record).length;
    }
  }
  return stats;
}
