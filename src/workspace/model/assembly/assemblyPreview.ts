// What a running command would make of the assembly.
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { placementMatrix } from '../../scene/placement.ts';
import { Element } from '../../scene/registry/Element.ts';
import { elementManager } from '../../scene/registry/elementManager.ts';
import { PreviewElement } from '../elements/PreviewElement.ts';
import { parseDataObjParamData } from '../parsing/previews.ts';
import { assemblyManager } from './assemblyManager.ts';
import { Instance } from './Instance.ts';
import { IsolatedCopy } from './IsolatedCopy.ts';
import { addProtos } from './loadAssembly.ts';
import { mateAnimationHelper } from './mateAnimation.ts';
import { renderGroupController } from './renderGroupController.ts';
import { endsOf, type InstancePlace, transformsOf } from './transforms.ts';

type Preview = Node<'SerializePreviewData'>;
type Change = Node<'IncrementalCompData'>;

/** It comes in two forms, each with fields that the other lacks. */
export function parsePreviewAssembly(payload: Preview | Change): void {
  const [preview, change] = [payload as Preview, payload as Change];
  if (addProtos(change)) assemblyManager.update();
  const added = addedInstances(ModelDataReader.getAddInstancesObjArray(change) ?? []);
  if (added) elementManager.setPreviewElement(new InstancePreview(added));
  // The animation moves them itself.
  if (!mateAnimationHelper.active) move(transformsOf(preview).flat());
  const records = ModelDataReader.getPreviewDataObjArray(preview) ?? [];
  if (records.length > 0) showShape(records);
  parseDataObjParamData(ModelDataReader.getParamData(preview));
  move(endsOf(preview));
}

/** Moves instances until the command ends and `disposePreviewMateInstance` puts them back. */
function move(places: readonly InstancePlace[]): void {
  for (const [id, place] of places) {
    const instance = assemblyManager.getInstance(id);
    if (!instance) continue;
    instance.setMatrix(placementMatrix(place));
    renderGroupController.modifyInstance(instance);
  }
}

/** The last instance at the top level, with everything in it. */
function addedInstances(records: readonly Node<'CompData'>[]): Instance | undefined {
  const instances = new Map(records.map(data => [ModelDataReader.getId(data), new Instance(data)]));
  let top: Instance | undefined;
  for (const data of records) {
    const [instance, parentId] = [
      instances.get(ModelDataReader.getId(data)),
      ModelDataReader.getParent(data),
    ];
    const parent = instances.get(parentId);
    if (!instance) continue;
    instance.protoRef = assemblyManager.getProto(instance.protoId) ?? null;
    if (parent) parent.adopt(instance);
    else if (!parentId) top = instance;
  }
  top?.updateMatrixWorld();
  return top;
}

function showShape(records: readonly Node<'PreviewDataMessage'>[]): void {
  const element = new PreviewElement();
  element.setPreviewParams({ previewColor: false });
  element.takePreview(records);
  elementManager.setPreviewElement(element);
}

/** An instance that a command is about to insert, see-through. */
class InstancePreview extends Element {
  private readonly instance: Instance;

  constructor(instance: Instance) {
    super();
    this.instance = instance;
    instance.setTransparent(true);
  }

  override buildObject3d(): void {
    this.display = new IsolatedCopy(this.instance);
  }

  /** Its geometries belong to the parts. */
  override dispose(): void {
    if (this.display instanceof IsolatedCopy) this.display.dispose();
  }
}
