import { eventBus } from '../../../common/eventBus.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { StatusTipCategory } from '../../scene/enums.ts';

/** Tells the user what the service has to say of a failure, and offers to load anew when it has lost the part. */
export function checkConnectionAndLog(reply: Message | undefined): void {
  const text = ModelDataReader.getDescription(ModelDataReader.getError(reply)) ?? '';
  eventBus.emit('setStatusTip', text, StatusTipCategory.error);
  if (reply && ModelDataReader.getConnectionLost(reply)) eventBus.emit('showRefreshTip');
}
