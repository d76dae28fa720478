// When the kernel opens a feature for editing, the state before it is shown until the edit ends.
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { featureManager } from '../features/featureManager.ts';
import { build, makeEntity } from './addModel.ts';
import { ElementParser } from './ElementParser.ts';

export function parseInitParameter(parameters: Node<'InitCmdData'>): void {
  const data = ModelDataReader.getInitData(parameters);
  parseUndoParameter(ModelDataReader.getUndoDataArray(data));
  const shown = ModelDataReader.getRedoData(data);
  for (const record of ModelDataReader.getAddElementsObjArray(shown) ?? []) {
    const element = ElementParser.parseElement(record);
    build(element, record);
    elementManager.addRedoElement(element);
  }
  for (const record of ModelDataReader.getAddEntitiesObjArray(shown) ?? []) {
    const entity = makeEntity(record, elementManager);
    entityManager.addRedoEntity(entity);
    entity.setVisible(entity.visible);
  }
  entityManager.updateEntityInfoListForInit();
  featureManager.updateFeatureListForEdit(ModelDataReader.getFeatureId(parameters) ?? 0);
}

/** Entities that the edit replaces. */
export function parseUndoParameter(ids: Iterable<number> | null | undefined): void {
  for (const id of ids ?? []) entityManager.addUndoEntity(id);
}
