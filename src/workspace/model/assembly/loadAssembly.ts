// Instances and their parts, as the load reply of an assembly and its later messages bring them.
import { ModelDataReader, type Node } from '../../../modeldata/reader/ModelDataReader.ts';
import { assemblyManager } from './assemblyManager.ts';
import { Instance } from './Instance.ts';
import { instanceTreeView } from './instanceTreeView.ts';
import { parseMateFeature } from './MateFeature.ts';
import { detailsOf } from './PartDetails.ts';
import { Proto } from './Proto.ts';

type Holder = Node<'AssemblyPartData'> | Node<'IncrementalCompData'>;

export function loadInstances(assembly: Node<'AssemblyPartData'>): void {
  addProtos(assembly);
  for (const data of ModelDataReader.getInstancesObjArray(assembly) ?? []) {
    const instance = new Instance(data);
    instance.hasPart = instance.status === 'Normal';
    assemblyManager.addInstance(instance);
  }
  hideTooManyAnnotations();
  for (const data of ModelDataReader.getMatingsObjArray(assembly) ?? [])
    assemblyManager.setMateFeature(parseMateFeature(data));
  buildTree(ModelDataReader.getInstanceTreeObjArray(assembly) ?? []);
  assemblyManager.update();
  instanceTreeView.generateTreeView();
}

/** More texts would hide the model, and each of them turns to the reader when the camera moves. */
const mostAnnotations = 100;

export function hideTooManyAnnotations(): void {
  if (countAnnotations() <= mostAnnotations) return;
  for (const instance of assemblyManager.instances) instance.setViewOption('showDimension', false);
}

function countAnnotations(): number {
  const counts = new Map(
    assemblyManager.protos.map(proto => [proto.id, detailsOf(proto, 'showDimension').length]),
  );
  return assemblyManager.instances.reduce((sum, { protoId }) => sum + (counts.get(protoId) ?? 0), 0);
}

/** Adds the parts of a message. A part that is known already is replaced. Tells whether there were any. */
export function addProtos(holder: Holder): boolean {
  const datas = protoDatas(holder);
  for (const [id, data] of datas) assemblyManager.addProto(new Proto(id, data));
  return datas.size > 0;
}

/** The parts by their ids. The binary form has a list of them, the JSON form an object. */
function protoDatas(holder: Holder): Map<string, Node<'ProtoDataMessage'>> {
  const datas = ModelDataReader.getProtoDatasObjArray(holder as Node<'AssemblyPartData'>) ?? [];
  return Array.isArray(datas)
    ? new Map(datas.map(data => [ModelDataReader.getId(data) ?? '', data]))
    : new Map(Object.entries(datas));
}

/** Leaves out a branch whose instance hasn't come, with everything in it. */
function buildTree(nodes: readonly Node<'InstanceNode'>[], parent = ''): void {
  for (const node of nodes) {
    const instance = assemblyManager.getInstance(ModelDataReader.getId(node) ?? '');
    if (!instance) continue;
    if (instance.id.startsWith('Origin')) instance.name = nameOfFile(node) || instance.name;
    assemblyManager.placeInstance(instance, parent);
    buildTree(ModelDataReader.getChildrenObjArray(node) ?? [], instance.id);
  }
}

/** Such a node stands for the file that the assembly came from, and has its path for a name. */
const nameOfFile = (node: Node<'InstanceNode'>) =>
  ModelDataReader.getName(node)?.split('/').at(-1)?.split('.')[0];
