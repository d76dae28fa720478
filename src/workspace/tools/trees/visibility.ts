// Showing and hiding changes the document: the kernel keeps it, co-editors see it, and the history names it.
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { EntityCommandBuilder } from '../../commands/EntityCommandBuilder.ts';
import type { Instance } from '../../model/assembly/Instance.ts';
import type { Entity } from '../../model/Entity.ts';
import { featureManager } from '../../model/features/featureManager.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import { EntityType } from '../../scene/enums.ts';
import { SceneBoundingBox } from '../../scene/registry/sceneBoundingBox.ts';
import { syncHub } from '../../session/coeditors/syncHub.ts';
import { hubConnection } from '../../session/hub/hubConnection.ts';
import type { KernelCommand } from '../../session/hub/KernelCommand.ts';

const { DATUMPLANE, DATUMLINE, SKETCH } = EntityType;
const namedByFeature: ReadonlySet<EntityType> = new Set([DATUMPLANE, DATUMLINE, SKETCH]);

/** Saves what is shown already: an answer that comes late may not turn it back. */
export function setEntityVisible(entity: Entity, visible: boolean): void {
  const name = namedByFeature.has(entity.type)
    ? (featureManager.getFeature(entity.featureId)?.name ?? '')
    : entity.name;
  const commands = EntityCommandBuilder.setEntityVisible([entity.topoId ?? ''], visible ? 1 : 0, 'solid');
  save(commands, `${name} ${visible}`, noticeOf(name, visible), () =>
    SceneBoundingBox.calcSceneBoundingBox(),
  );
}

export function setInstanceVisible({ index, name }: Instance, visible: boolean): void {
  const commands = EntityCommandBuilder.setEntityVisible([index], visible ? 1 : 0, 'instance');
  save(commands, `[${name}] ${visible}`, noticeOf(name, visible), ModelDataParser.parseModelData);
}

const noticeOf = (name: string, visible: boolean) => `${visible ? '显示' : '隐藏'}${name}`;

function save(
  commands: readonly KernelCommand[],
  OperationTarget: string,
  notice: string,
  follow: (reply: Message) => void,
): void {
  hubConnection.executeCommandsAndBroadcast(commands, reply => {
    ModelDataParser.checkConnectionAndLog(reply);
    if (ModelDataReader.getStatus(reply) !== 0) return;
    follow(reply);
    hubConnection.saveMicroversion({
      OperationType: 'SetEntityVisible',
      OperationTarget,
      Commands: commands,
    });
    syncHub.syncMessage(notice);
  });
}
