// Showing and hiding changes the document: the kernel keeps it, co-editors see it, and the history names it. Callers
// have changed the picture already. Once the kernel has answered, it shows what the document says.
import { eventBus } from '../../../common/eventBus.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { EntityCommandBuilder } from '../../commands/EntityCommandBuilder.ts';
import { assemblyManager } from '../../model/assembly/assemblyManager.ts';
import { Instance } from '../../model/assembly/Instance.ts';
import { instanceTreeView } from '../../model/assembly/instanceTreeView.ts';
import { renderGroupController } from '../../model/assembly/renderGroupController.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import { EntityType } from '../../scene/enums.ts';
import { entityManager } from '../../scene/registry/entityManager.ts';
import { inOneStep } from '../../scene/registry/oneStep.ts';
import { SceneBoundingBox } from '../../scene/registry/sceneBoundingBox.ts';
import type { Entity } from '../../scene/types.ts';
import { syncHub } from '../../session/coeditors/syncHub.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';
import { kernel } from '../../session/hub/kernel.ts';

/** What the user has shown or hidden before the kernel has answered. */
interface Wish {
  /** Looked up anew each time, because messages replace entities. */
  pieces(): readonly (Entity | Instance)[];
  visible: boolean;
}

const { setEntityVisible: commandFor } = EntityCommandBuilder;
const { DATUMPLANE, DATUMLINE, SKETCH } = EntityType;
const namedByFeature: ReadonlySet<EntityType> = new Set([DATUMPLANE, DATUMLINE, SKETCH]);

export function setEntityVisible(entity: Entity, visible: boolean): void {
  setEntitiesVisible([entity], visible, nameOf(entity));
}

const nameOf = ({ type, featureId, name }: Entity) =>
  namedByFeature.has(type) ? (featureManager.getFeature(featureId)?.name ?? '') : name;

export function setAllTypeEntitiesVisible(entities: readonly Entity[], visible: boolean, kind: string): void {
  setEntitiesVisible(entities, visible, `All ${kind}`);
}

function setEntitiesVisible(entities: readonly Entity[], visible: boolean, name: string): void {
  const ids = entities.map(({ id }) => id);
  const topology = entities.map(({ topoId }) => topoId ?? '');
  const pieces = () => ids.flatMap(id => entityManager.getEntity(id) ?? []);
  save(commandFor(topology, flag(visible), 'solid'), { pieces, visible }, name);
}

export function setInstanceVisible(instance: Instance, visible: boolean): void {
  const { index, name } = instance;
  const wish = { pieces: () => [instance], visible };
  save(commandFor([index], flag(visible), 'instance'), wish, name, `[${name}]`);
}

export function setAllInstancesVisible(visible: boolean): void {
  const wish = { pieces: () => assemblyManager.instanceTree ?? [], visible };
  save(commandFor([], flag(visible), 'instance', 1), wish, 'All Instances');
}

// ------------------------------------------- not called yet: for a menu that shows one thing alone

export function setAllEntitiesVisible(visible: boolean): void {
  const wish = { pieces: () => entityManager.entityList, visible };
  save(commandFor([], flag(visible), 'solid', 1), wish, 'All Entity');
}

export const setOtherEntitiesVisible = (
  entity: Entity,
  visible: boolean,
  kind: string,
  others: readonly Entity[],
): void => setEntitiesVisible(others, visible, `All ${kind} Expect ${nameOf(entity)}`);

export function setOtherInstancesVisible(instance: Instance, visible: boolean): void {
  const pieces = () => (assemblyManager.instanceTree ?? []).filter(other => other !== instance);
  const command = commandFor([instance.index], flag(visible), 'instance', 0, 1);
  save(command, { pieces, visible }, `Instances except ${instance.name}`);
}

/** Hides a sketch that another feature has used. Neither the history nor co-editors are told. */
export function setSketchVisible({ topoId }: Entity): void {
  kernel.ask('show', commandFor([topoId ?? ''], 0, 'solid'));
  SceneBoundingBox.calcSceneBoundingBox();
}

// ------------------------------------------- what they have in common

const flag = (visible: boolean) => (visible ? 1 : 0);

/** The oldest first. */
const wishes = new Set<Wish>();

async function save(
  Commands: readonly KernelCommand[],
  wish: Wish,
  name: string,
  target = name,
): Promise<void> {
  const { visible } = wish;
  wishes.add(wish);
  // An earlier answer or a co-editor's change would show the old state for a moment.
  const endListening = eventBus.on('modelChanged', () => show(wish));
  const { outcome, reply } = await kernel.ask('show', Commands);
  endListening();
  wishes.delete(wish);
  // A user who may not change the document shows and hides for himself alone.
  if (!reply) return;
  if (outcome === 'accepted') take(wish, reply);
  show(wish);
  eventBus.emit('modelChanged');
  if (outcome === 'refused') return;
  kernel.record({ OperationType: 'SetEntityVisible', OperationTarget: `${target} ${visible}`, Commands });
  syncHub.syncMessage(`${visible ? '显示' : '隐藏'}${name}`);
}

/**
 * Takes over what the document shows now. The whole reply would build each body anew that is only shown or hidden, and
 * hide for a moment, out of the selection too, what the user has shown again since.
 */
function take({ pieces, visible }: Wish, reply: Message): void {
  const isAssembly = Boolean(assemblyManager.instanceTree?.length);
  const change = ModelDataReader.getData<'IncrementalCompData'>(reply);
  // While somebody takes back steps in a sketch, others first hear with the next answer what has followed that sketch.
  const others = [
    ModelDataReader.getFeatureDatasObjArray(change),
    ModelDataReader.getAddElementsObjArray(change),
    ModelDataReader.getModElementsObjArray(change),
    ModelDataReader.getDelElementsArray(change),
  ];
  const isMore = !isAssembly && others.some(list => list?.length);
  if (isMore || (isAssembly && wishes.size === 0)) {
    ModelDataParser.parseModelData(reply);
    return;
  }
  for (const piece of pieces()) piece.savedVisible = visible;
  for (const data of ModelDataReader.getModEntitiesObjArray(change) ?? []) {
    const entity = entityManager.getEntity(ModelDataReader.getID(data) ?? 0);
    if (entity) entity.savedVisible = ModelDataReader.getVisible(data) ?? true;
  }
  for (const data of (isAssembly && ModelDataReader.getModInstancesObjArray(change)) || []) {
    const instance = assemblyManager.getInstance(ModelDataReader.getId(data) ?? '');
    if (instance) instance.savedVisible = ModelDataReader.getVisible(data) ?? true;
  }
  SceneBoundingBox.calcSceneBoundingBox();
}

/** Shows the pieces as the document says, or as the user has chosen since. */
function show({ pieces }: Wish): void {
  const chosen = new Map([...wishes].flatMap(wish => wish.pieces().map(piece => [piece, wish.visible])));
  const changed = pieces().filter(piece => piece.visible !== (chosen.get(piece) ?? piece.savedVisible));
  if (changed.length === 0) return;
  inOneStep(() => {
    for (const piece of changed) {
      piece.setVisible(!piece.visible);
      if (piece instanceof Instance) renderGroupController.modifyInstance(piece);
    }
  });
  if (changed.some(piece => piece instanceof Instance)) instanceTreeView.generateTreeView();
}
