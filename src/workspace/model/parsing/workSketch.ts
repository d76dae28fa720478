// What the kernel reports while a sketch is edited.
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import type { Feature } from '../features/Feature.ts';
import { featureManager } from '../features/featureManager.ts';
import { sessionServices } from '../sessionServices.ts';
import { addFeatures, updateLists } from './addModel.ts';
import { addSketchElement, addSketchEntity, removeSketchElement, showSketch } from './editedSketch.ts';
import { changeVariables, modifyElements, modifyEntities } from './partIncrement.ts';

export function parseWorkSketch(reply: Message): void {
  const change = ModelDataReader.getData<'IncrementalData'>(reply);
  if (!change) return;
  addFeatures(ModelDataReader.getFeatureDatasObjArray(change));
  const [current] = ModelDataReader.getCurrentFeatureObjArray(reply) ?? [];
  if (current) setSketchFeature(ModelDataReader.getID(current));

  for (const id of ModelDataReader.getDelElementsArray(change) ?? []) {
    // Whoever follows somebody sees the finished form again when he stops. In the user's own sketch nothing may be bound to it.
    const isKept = !sketchMode.active && sketchManager.getElementById(id);
    removeSketchElement(id);
    if (!isKept) elementManager.removeElement(id);
  }
  const added = ModelDataReader.getAddEntitiesObjArray(change) ?? [];
  const changed = ModelDataReader.getModEntitiesObjArray(change) ?? [];
  placeSketch(added.length > 0 ? added : changed);
  for (const data of ModelDataReader.getAddElementsObjArray(change) ?? []) addSketchElement(data);
  modifyElements(change, true);
  if (added[0]) addSketchEntity(added[0]);
  modifyEntities(change, true);
  changeVariables(change);
  updateLists();
  showSketch();
}

function setSketchFeature(id: number | undefined): void {
  // A co-editor may have deleted the feature, and whoever begins to follow somebody in a new sketch hasn't heard of it. What is
  // drawn still belongs to the open sketch.
  const unknown = id ? { id } : null;
  sketchManager.setCurSketchFeature(featureManager.getFeature(id ?? 0) ?? unknown);
}

type Entities = Exclude<ReturnType<typeof ModelDataReader.getAddEntitiesObjArray>, undefined>;

/** The sketch's own entity brings the plane on which it is drawn. */
function placeSketch(entities: Entities): void {
  const sketch = entities.find(data => ModelDataReader.getFID(data) === sketchManager.sketchFeature?.id);
  if (!sketch) return;
  const matrix = ModelDataReader.getMatrixArray(sketch);
  if (matrix) sessionServices.sketchService.setMatrix(matrix);
  sketchManager.setCurSketchId(ModelDataReader.getID(sketch) ?? 0);
  setSketchFeature(ModelDataReader.getFID(sketch));
}

/** An undo or a redo can open the sketch again that it belongs to. */
export function reopenSketch(reply: Message): void {
  sessionServices.makeWayForSketch();
  parseWorkSketch(reply);
  const change = ModelDataReader.getData<'IncrementalData'>(reply);
  if (!ModelDataReader.getFeatureDatasObjArray(change)) return;
  const edited = hideFinishedSketch(reply);
  if (edited) featureManager.featureInEdit = edited;
  sessionServices.sketchService.returnToSketch();
}

/** A sketch that is edited shows in place of its finished form. Gives its feature, if the message opens such a sketch. */
export function hideFinishedSketch(reply: Message): Feature | undefined {
  const change = ModelDataReader.getData<'IncrementalData'>(reply);
  const [feature] = ModelDataReader.getFeatureDatasObjArray(change) ?? [];
  if (ModelDataReader.getOpt(feature) !== 'Edit') return undefined;
  const [entity] = ModelDataReader.getModEntitiesObjArray(change) ?? [];
  if (entity) entityManager.addUndoEntity(ModelDataReader.getID(entity) ?? 0);
  return featureManager.getFeature(ModelDataReader.getID(feature) ?? 0);
}
