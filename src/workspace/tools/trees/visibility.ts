// Showing and hiding changes the document: the kernel keeps it, co-editors see it, and the history names it. Callers
// have changed the picture already.
import { EntityCommandBuilder } from '../../commands/EntityCommandBuilder.ts';
import type { Instance } from '../../model/assembly/Instance.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { EntityType } from '../../scene/enums.ts';
import type { Entity as EntityView } from '../../scene/types.ts';
import { syncHub } from '../../session/coeditors/syncHub.ts';
import { kernel } from '../../session/hub/kernel.ts';

type Entity = EntityView & { topoId?: string | null };

const { setEntityVisible: commandFor } = EntityCommandBuilder;
const { DATUMPLANE, DATUMLINE, SKETCH } = EntityType;
const namedByFeature: ReadonlySet<EntityType> = new Set([DATUMPLANE, DATUMLINE, SKETCH]);

export function setEntityVisible(entity: Entity, visible: boolean): void {
  const { type, featureId } = entity;
  const name = namedByFeature.has(type) ? (featureManager.getFeature(featureId)?.name ?? '') : entity.name;
  save(commandFor([topologyOf(entity)], flag(visible), 'solid'), visible, name, name);
}

export function setAllTypeEntitiesVisible(entities: readonly Entity[], visible: boolean, kind: string): void {
  const name = `All ${kind}`;
  save(commandFor(entities.map(topologyOf), flag(visible), 'solid'), visible, name, name);
}

export function setInstanceVisible({ index, name }: Instance, visible: boolean): void {
  save(commandFor([index], flag(visible), 'instance'), visible, `[${name}]`, name);
}

export function setAllInstancesVisible(visible: boolean): void {
  const name = 'All Instances';
  save(commandFor([], flag(visible), 'instance', 1), visible, name, name);
}

const flag = (visible: boolean) => (visible ? 1 : 0);
const topologyOf = ({ topoId }: Entity) => topoId ?? '';

async function save(
  Commands: ReturnType<typeof commandFor>,
  visible: boolean,
  target: string,
  name: string,
): Promise<void> {
  const { outcome } = await kernel.ask('change', Commands);
  if (outcome !== 'accepted') return;
  kernel.record({ OperationType: 'SetEntityVisible', OperationTarget: `${target} ${visible}`, Commands });
  syncHub.syncMessage(`${visible ? '显示' : '隐藏'}${name}`);
}
