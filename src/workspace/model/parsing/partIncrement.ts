// Changes of the finished model: what a command, an undo or a co-editor has made of it.
import { type Message, ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { EntityType } from '../../scene/enums.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { sketchManager } from '../../scene/registry/sketchManager.ts';
import { sketchMode } from '../../scene/sketchMode.ts';
import { viewManager } from '../annotations/viewManager.ts';
import { CurveElement } from '../elements/CurveElement.ts';
import { SketchPointElement } from '../elements/pointElements.ts';
import { sessionServices } from '../sessionServices.ts';
import { addEntity, addFeatures, makeElement, updateLists } from './addModel.ts';
import type { ElementData } from './ElementParser.ts';
import { rebuildSketchEntity, replaceSketchElement, showSketch } from './editedSketch.ts';

type Increment = Node<'IncrementalData'>;
type EntityData = Node<'EntityData'>;

export function parseUpdateModelData(reply: Message): void {
  const change = ModelDataReader.getData<'IncrementalData'>(reply);
  if (!change) return;
  const [current] = ModelDataReader.getCurrentFeatureObjArray(reply) ?? [];
  // Others may change or leave their sketches while the followed user is in his.
  if (current && ModelDataReader.getID(current) === sketchManager.sketchFeature?.id)
    sessionServices.leaveFollowedSketch();

  addFeatures(ModelDataReader.getFeatureDatasObjArray(change));
  for (const id of ModelDataReader.getDelElementsArray(change) ?? []) elementManager.removeElement(id);
  for (const id of ModelDataReader.getDelEntitiesArray(change) ?? []) entityManager.removeEntity(id);
  for (const data of ModelDataReader.getAddElementsObjArray(change) ?? []) addElement(data);
  modifyElements(change);
  for (const data of ModelDataReader.getAddEntitiesObjArray(change) ?? []) showEntity(data);
  modifyEntities(change);
  changeVariables(change);
  if (ModelDataReader.getEntityType(reply) === EntityType.VIEW) changeViews(change);

  updateLists();
  if (ModelDataReader.getSketchWorkState(reply)) showSketch();
}

/** What others make of the part while a user follows somebody in a sketch is for its finished form, not for the open one. */
export function modifyElements(change: Increment, isInSketch = sketchMode.active): void {
  for (const data of ModelDataReader.getModElementsObjArray(change) ?? []) {
    if (isInSketch && isOfEditedSketch(data)) replaceSketchElement(data);
    else addElement(data, true);
  }
}

export function modifyEntities(change: Increment, isInSketch = sketchMode.active): void {
  for (const data of ModelDataReader.getModEntitiesObjArray(change) ?? []) {
    if (isInSketch && isOfEditedSketch(data)) rebuildSketchEntity(data);
    else showEntity(data);
  }
}

export function changeVariables(change: Increment): void {
  const { variableManager } = sessionServices;
  for (const data of ModelDataReader.getAddVariablesObjArray(change) ?? [])
    variableManager.createVariable(data);
  for (const data of ModelDataReader.getModVariablesObjArray(change) ?? [])
    variableManager.updateVariable(data);
  for (const data of ModelDataReader.getDelVariablesObjArray(change) ?? [])
    variableManager.deleteVariable(data);
}

function changeViews(change: Increment): void {
  viewManager.parseAnnotationView(ModelDataReader.getAddAnnotViewsObjArray(change));
  viewManager.updateAnnotationView(ModelDataReader.getModAnnotViewsObjArray(change));
  for (const id of ModelDataReader.getDelAnnotViewsArray(change) ?? []) viewManager.removeCustomView(id);
}

function isOfEditedSketch(data: ElementData | EntityData): boolean {
  const feature = ModelDataReader.getFID(data);
  return Boolean(feature) && feature === sketchManager.sketchFeature?.id;
}

/** Adds an element. If its id is taken nothing happens, unless it shall replace the old one. */
function addElement(data: ElementData, replace = false): void {
  const element = makeElement(data);
  if (!element) return;
  const sketched = element instanceof CurveElement || element instanceof SketchPointElement;
  if (sketched && !ModelDataReader.getMessage(ModelDataReader.getA(data)))
    Object.assign(element.params, { status: 0, reference: false });
  if (replace) elementManager.removeElement(element.id);
  elementManager.addElement(element);
}

function showEntity(data: EntityData): void {
  const entity = addEntity(data);
  entity?.setVisible(entity.visible);
}
