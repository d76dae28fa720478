// Turns the load reply of a document into the whole shown model. The registries are empty when it begins.
import { eventBus } from '../../common/eventBus.ts';
import { type Message, ModelDataReader } from '../../modeldata/reader/ModelDataReader.ts';
import { clearEncodeMap, setEncodeMap } from '../../modeldata/reader/tokens.ts';
import { EntityType } from '../scene/enums.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { entityManager } from '../scene/registry/entityManager.ts';
import { inOneStep } from '../scene/registry/oneStep.ts';
import { viewManager } from './annotations/viewManager.ts';
import { assemblyManager } from './assembly/assemblyManager.ts';
import { addProtos, hideTooManyAnnotations, loadInstances } from './assembly/loadAssembly.ts';
import { buildAxes } from './datum/datumAxes.ts';
import { CurveElement } from './elements/CurveElement.ts';
import { Entity } from './entities/Entity.ts';
import './elements/FastCapturePoint.ts';
import { OriginPointElement, SketchPointElement } from './elements/pointElements.ts';
import { computeModelStats } from './modelStats.ts';
import { addEntity, addFeatures, isAnnotation, makeElement, updateLists } from './parsing/addModel.ts';
import { checkConnectionAndLog } from './parsing/checkReply.ts';
import type { ElementData } from './parsing/ElementParser.ts';
import { moveRollBar, showModel } from './parsing/modelView.ts';
import { sessionServices } from './sessionServices.ts';

/** What a document of this type builds. */
const loaders: Partial<Record<number, (reply: Message) => void>> = {
  [EntityType.PART]: loadPartDoc,
  [EntityType.ASSEMBLY]: loadAssemblyDoc,
};

function parseModelData(reply: Message | undefined): void {
  checkConnectionAndLog(reply);
  if (!reply || !ModelDataReader.getData(reply)) return;
  build(reply, () => loaders[ModelDataReader.getEntityType(reply) ?? EntityType.UNKNOWN]?.(reply));
  moveRollBar(reply);
  eventBus.emit('loadFinishDoc');
}

function build(reply: Message, load: () => void): void {
  setEncodeMap(ModelDataReader.getEncodeInfoMap(reply));
  inOneStep(load);
  clearEncodeMap();
  showModel();
}

function loadPartDoc(reply: Message): void {
  const part = ModelDataReader.getData<'AssemblyPartData'>(reply);
  if (!part) return;
  addOrigin();
  // Planes are named after their features, and entities are put together from their elements.
  const features = ModelDataReader.getFeatureDatasObjArray(part) ?? [];
  addFeatures(features);
  viewManager.pmiFeatures.load(features.filter(isAnnotation));
  // Read one by one, because a list of all views would stay in memory through many garbage collections.
  const count = ModelDataReader.getElementsObjArrayLength(part) ?? 0;
  for (let i = 0; i < count; i++) {
    const data = ModelDataReader.getElementsObjByIndex(part, i);
    if (data) addElement(data);
  }
  for (const data of ModelDataReader.getEntitiesObjArray(part) ?? []) {
    const entity = addEntity(data);
    if (entity && !entity.visible) entity.setVisible(false);
  }
  for (const data of ModelDataReader.getVariablesObjArray(part) ?? [])
    sessionServices.variableManager.createVariable(data);
  viewManager.createView(ModelDataReader.getViewDatasObjArray(part));
  buildAxes();
  updateLists();
}

/** An assembly has features, planes and bodies of its own, like a part. */
function loadAssemblyDoc(reply: Message): void {
  loadPartDoc(reply);
  const assembly = ModelDataReader.getData<'AssemblyPartData'>(reply);
  if (assembly) loadInstances(assembly);
}

// The service sends an assembly whole. One that is too large for a single message can come in pieces with these two:
// first what stands where, which fills the tree, then its parts, some at a time.

function parseAssemblyTree(reply: Message): void {
  const assembly = ModelDataReader.getData<'AssemblyPartData'>(reply);
  if (assembly) build(reply, () => loadInstances(assembly));
}

function parseProtos(reply: Message): void {
  const assembly = ModelDataReader.getData<'AssemblyPartData'>(reply);
  if (!assembly) return;
  build(reply, () => {
    addProtos(assembly);
    hideTooManyAnnotations();
    assemblyManager.update();
  });
}

function addOrigin(): void {
  const point = new OriginPointElement();
  const entity = new Entity();
  entity.id = point.id;
  entity.type = EntityType.ORIGINPOINT;
  entity.elementList = [point.id];
  point.entityId = entity.id;
  elementManager.addElement(point);
  entityManager.addEntity(entity);
}

function addElement(data: ElementData): void {
  const element = makeElement(data);
  if (!element) return;
  // What the solver has said of it matters only while its sketch is edited.
  if (!element.piece && (element instanceof CurveElement || element instanceof SketchPointElement))
    element.setStatus(0);
  elementManager.addElement(element);
}

export const DocumentLoader = {
  parseModelData,
  loadPartDoc,
  loadAssemblyDoc,
  parseAssemblyTree,
  parseProtos,
  computeModelStats,
};
