import { eventBus } from '../../../common/eventBus.ts';
import type { SyncOperationType } from '../coeditors/notices.ts';
import type { StompClient, Subscription } from './StompClient.ts';

/** What every notice says of its sender, and what one of commands and feature edits says besides. */
type Notice = { user: string; connectionId: string; syncOpType: SyncOperationType };

/** Hears what co-editors do in the version that `place` names. */
export function subscribeNotices(client: StompClient, place: string): Subscription[] {
  const listen = <Told>(name: string, hear: (notice: Notice & Told) => void) =>
    client.subscribe(`/${name}/${place}`, body => hear(JSON.parse(new TextDecoder().decode(body))));
  return [
    listen<{ cmdMode: string }>('syncCommand', ({ user, connectionId, cmdMode, syncOpType }) =>
      eventBus.emit('coeditorSyncCommand', user, connectionId, cmdMode, syncOpType),
    ),
    listen<{ featureId: string }>('syncFeature', ({ user, connectionId, featureId, syncOpType }) =>
      eventBus.emit('coeditorSyncFeature', user, connectionId, Number(featureId), syncOpType),
    ),
  ];
}
