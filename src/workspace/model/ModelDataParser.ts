// Applies every message that follows the load of a document: results of commands, of co-editors and of undo, previews,
// and what the kernel reports of an edited sketch. This file only says which handling a message gets.
import { eventBus } from '../../common/eventBus.ts';
import { type Message, ModelDataReader } from '../../modeldata/reader/ModelDataReader.ts';
import { clearEncodeMap, setEncodeMap } from '../../modeldata/reader/tokens.ts';
import { DocType, EntityType } from '../scene/enums.ts';
import { elementManager } from '../scene/registry/elementManager.ts';
import { inOneStep } from '../scene/registry/oneStep.ts';
import { sketchMode } from '../scene/sketchMode.ts';
import { parseAssemblyUpdate } from './assembly/assemblyChanges.ts';
import { parsePreviewAssembly } from './assembly/assemblyPreview.ts';
import { parseAssemblyInitParameter } from './assembly/redefinition.ts';
import { parseAssemblyReplenishLabel } from './assembly/replenishLabel.ts';
import { checkConnectionAndLog } from './parsing/checkReply.ts';
import { parseInitParameter, parseUndoParameter } from './parsing/featureEdit.ts';
import { moveRollBar, showModel, showPreview } from './parsing/modelView.ts';
import { parseUpdateModelData } from './parsing/partIncrement.ts';
import {
  parseDataObjParamData,
  parsePreviewDatumPlane,
  parsePreviewMBD,
  parsePreviewSketch,
  parsePreviewSolid,
} from './parsing/previews.ts';
import { parseTopoId } from './parsing/topology.ts';
import { holdWayOut, takeWayOut } from './parsing/wayOut.ts';
import { parseWorkSketch, reopenSketch } from './parsing/workSketch.ts';
import { sessionServices } from './sessionServices.ts';

type Handling = (reply: Message) => void;

const { PART, ASSEMBLY, SOLID, SKETCH, CURVE, SURFACE, DATUMPLANE, DATUMLINE, LABEL, _3DDIMENSION } =
  EntityType;

const sketchPreview: Handling = reply => {
  const preview = ModelDataReader.getData<'SketchPreviewData'>(reply);
  if (preview) parsePreviewSketch(preview);
};

const annotationPreview: Handling = reply => {
  const preview = ModelDataReader.getData<'SketchPreviewData'>(reply);
  if (preview) parsePreviewMBD(preview);
};

/** Previews by what the command makes. */
const previews: Partial<Record<number, Handling>> = {
  [ASSEMBLY]: reply => {
    const preview = ModelDataReader.getData<'SerializePreviewData'>(reply);
    if (preview) parsePreviewAssembly(preview);
  },
  [SOLID]: parsePreviewSolid,
  [CURVE]: parsePreviewSolid,
  [SURFACE]: parsePreviewSolid,
  [DATUMLINE]: parsePreviewSolid,
  [SKETCH]: sketchPreview,
  [LABEL]: annotationPreview,
  [_3DDIMENSION]: annotationPreview,
  [DATUMPLANE]: reply => {
    const preview = ModelDataReader.getData<'DatumPreviewData'>(reply);
    if (preview) parsePreviewDatumPlane(preview);
  },
};

const preview: Handling = reply => {
  // Not every preview has a shape that would replace the last one.
  elementManager.removeMiddleElements();
  previews[typeOf(reply)]?.(reply);
  const topology = ModelDataReader.getTopoDataObjArray(
    ModelDataReader.getData<'SerializePreviewData'>(reply),
  );
  if (topology) parseTopoId(topology);
};

const change: Handling = reply =>
  typeOf(reply) === ASSEMBLY ? parseAssemblyUpdate(reply) : parseUpdateModelData(reply);

/** An undo may lead this user into a sketch or out of it. */
const undoOrRedo: Handling = reply => {
  const { sketchService } = sessionServices;
  const sketching = ModelDataReader.getSketchWorkState(reply);
  if (sketching) (sketchMode.active ? parseWorkSketch : reopenSketch)(reply);
  else {
    if (sketchMode.active) sketchService.exitSketchOption();
    if (typeOf(reply) === PART || typeOf(reply) === ASSEMBLY) change(reply);
  }
};

const modes: Partial<Record<string, Handling>> = {
  preview,
  previewCurve: sketchPreview,
  work: parseWorkSketch,
  create: change,
  edit: change,
  suppressFeature: change,
  unsuppressFeature: change,
  deleteFeature: change,
  deleteEntity: change,
  rollBack: change,
  rollForward: change,
  reorderFeature: change,
  init: reply => {
    const parameters = ModelDataReader.getData<'InitCmdData'>(reply);
    if (parameters)
      (typeOf(reply) === ASSEMBLY ? parseAssemblyInitParameter : parseInitParameter)(parameters);
  },
  undo: undoOrRedo,
  redo: undoOrRedo,
  delete: parseUpdateModelData,
};

/** For all other modes the type of the document decides, because such replies don't always say what they change. */
const byDocument: Handling = reply => {
  const type = sessionServices.documentType();
  if (type === DocType.PART) parseUpdateModelData(reply);
  else if (type === DocType.ASSEMBLY) parseAssemblyUpdate(reply);
};

/** These are drawn beside the model, at every step of a drag. */
const previewModes: ReadonlySet<string | undefined> = new Set(['preview', 'previewCurve']);

/** `mode` says how to take the reply, if not as the answer to what this user has done. */
function parseModelData(reply: Message | undefined, mode = ModelDataReader.getMode(reply)): void {
  checkConnectionAndLog(reply);
  const before = takeWayOut();
  if (before) show(before);
  if (reply && ModelDataReader.getData(reply) && !holdWayOut(reply, mode)) show(reply, mode);
}

function show(reply: Message, mode = ModelDataReader.getMode(reply)): void {
  setEncodeMap(ModelDataReader.getEncodeInfoMap(reply));
  inOneStep(() => ((mode && modes[mode]) || byDocument)(reply));
  moveRollBar(reply);
  const isPreview = previewModes.has(mode);
  if (isPreview) showPreview();
  else showModel();
  clearEncodeMap();
  eventBus.emit('parseFinish');
  if (!isPreview) eventBus.emit('modelChanged');
}

const typeOf = (reply: Message) => ModelDataReader.getEntityType(reply) ?? EntityType.UNKNOWN;

export const ModelDataParser = {
  checkConnectionAndLog,
  parseModelData,
  parseUpdateModelData,
  parsePreviewSolid,
  parsePreviewAssembly,
  parseWorkSketch,
  parsePreviewSketch,
  parseInitParameter,
  parsePreviewDatumPlane,
  parseAssemblyUpdate,
  parseAssemblyInitParameter,
  parseAssemblyReplenishLabel,
  parseUndoParameter,
  parseDataObjParamData,
};
