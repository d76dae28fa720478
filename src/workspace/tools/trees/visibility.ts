// Showing and hiding changes the document: the kernel keeps it, co-editors see it, and the history names it. Callers
// have changed the picture already.
import { newestOnly } from '../../../common/newestOnly.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { EntityCommandBuilder } from '../../commands/EntityCommandBuilder.ts';
import type { Instance } from '../../model/assembly/Instance.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import { EntityType } from '../../scene/enums.ts';
import { SceneBoundingBox } from '../../scene/registry/sceneBoundingBox.ts';
import type { Entity as EntityView } from '../../scene/types.ts';
import { syncHub } from '../../session/coeditors/syncHub.ts';
import { hubConnection } from '../../session/hub/hubConnection.ts';

type Entity = EntityView & { topoId?: string | null };
type Follow = (reply: Message) => void;

const { setEntityVisible: commandFor } = EntityCommandBuilder;
const { DATUMPLANE, DATUMLINE, SKETCH } = EntityType;
const namedByFeature: ReadonlySet<EntityType> = new Set([DATUMPLANE, DATUMLINE, SKETCH]);

export function setEntityVisible(entity: Entity, visible: boolean): void {
  const { type, featureId } = entity;
  const name = namedByFeature.has(type) ? (featureManager.getFeature(featureId)?.name ?? '') : entity.name;
  save(commandFor([topologyOf(entity)], flag(visible), 'solid'), visible, name, name, fitBox);
}

export function setAllTypeEntitiesVisible(entities: readonly Entity[], visible: boolean, kind: string): void {
  const name = `All ${kind}`;
  save(commandFor(entities.map(topologyOf), flag(visible), 'solid'), visible, name, name, fitBox);
}

export function setInstanceVisible({ index, name }: Instance, visible: boolean): void {
  save(commandFor([index], flag(visible), 'instance'), visible, `[${name}]`, name, applying());
}

export function setAllInstancesVisible(visible: boolean): void {
  const name = 'All Instances';
  save(commandFor([], flag(visible), 'instance', 1), visible, name, name, applying());
}

const flag = (visible: boolean) => (visible ? 1 : 0);
const topologyOf = ({ topoId }: Entity) => topoId ?? '';

const fitBox: Follow = () => SceneBoundingBox.calcSceneBoundingBox();

const ask = newestOnly();
/** A late reply would turn back what the user has shown or hidden since. */
function applying(): Follow {
  const isNewest = ask();
  return reply => isNewest() && ModelDataParser.parseModelData(reply);
}

function save(
  Commands: ReturnType<typeof commandFor>,
  visible: boolean,
  target: string,
  name: string,
  follow: Follow,
): void {
  hubConnection.executeCommandsAndBroadcast(Commands, reply => {
    ModelDataParser.checkConnectionAndLog(reply);
    if (ModelDataReader.getStatus(reply) !== 0) return;
    follow(reply);
    const OperationTarget = `${target} ${visible}`;
    hubConnection.saveMicroversion({ OperationType: 'SetEntityVisible', OperationTarget, Commands });
    syncHub.syncMessage(`${visible ? '显示' : '隐藏'}${name}`);
  });
}
