// What a command, an undo or a co-editor has made of the open assembly.
import { type Message, ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { parseUpdateModelData } from '../parsing/partIncrement.ts';
import { assemblyManager } from './assemblyManager.ts';
import { Instance } from './Instance.ts';
import { instanceTreeView } from './instanceTreeView.ts';
import { addProtos } from './loadAssembly.ts';
import { parseMateFeature } from './MateFeature.ts';

type Change = Node<'IncrementalCompData'>;

/** A failed command has changed nothing. */
export function parseAssemblyUpdate(reply: Message): void {
  const change = ModelDataReader.getData<'IncrementalCompData'>(reply);
  if (!change || ModelDataReader.getStatus(reply) !== 0) return;
  parseUpdateModelData(reply);

  for (const id of ModelDataReader.getDelProtosArray(change) ?? []) assemblyManager.deleteProto(id);
  addProtos(change);
  for (const data of ModelDataReader.getModInstancesObjArray(change) ?? [])
    assemblyManager.getInstance(ModelDataReader.getId(data) ?? '')?.update(data);
  for (const id of ModelDataReader.getDelInstancesArray(change) ?? []) assemblyManager.deleteInstance(id);
  addInstances(change);
  changeMates(change);
  assemblyManager.update();
  instanceTreeView.generateTreeView();
}

/** All of them are registered before any looks for its parent. */
function addInstances(change: Change): void {
  const added = (ModelDataReader.getAddInstancesObjArray(change) ?? [])
    .map(data => [new Instance(data), ModelDataReader.getParent(data) ?? ''] as const)
    .filter(([{ id }]) => !assemblyManager.getInstance(id));
  for (const [instance] of added) assemblyManager.addInstance(instance);
  for (const [instance, parent] of added) assemblyManager.placeInstance(instance, parent);
  for (const parent of new Set(added.map(([instance]) => instance.parent)))
    assemblyManager.sortSiblings(parent);
}

function changeMates(change: Change): void {
  for (const data of ModelDataReader.getDelMatingsObjArray(change) ?? [])
    assemblyManager.deleteMateFeature(parseMateFeature(data));
  for (const data of ModelDataReader.getAddMatingsObjArray(change) ?? [])
    assemblyManager.setMateFeature(parseMateFeature(data));
  for (const data of ModelDataReader.getModMatingsObjArray(change) ?? [])
    assemblyManager.modifyMateFeature(parseMateFeature(data));
}
