import { eventBus } from '../../../common/eventBus.ts';
import { type Message, ModelDataReader } from '../../../modeldata/reader/ModelDataReader.ts';
import { ModelDataParser } from '../../model/ModelDataParser.ts';
import type { Place } from '../documents/openPlace.ts';
import type { HeldTopics } from '../hub/HeldTopics.ts';
import { damaged } from '../hub/kernel.ts';
import { readMessage } from '../hub/readMessage.ts';

/** Shows what co-editors make of a version, for as long as it is open. */
export function subscribeChanges(
  topics: HeldTopics,
  { documentId, nodeId }: Place,
  sessionId: string,
  isOpen: () => boolean,
): void {
  topics.subscribe(`/syncCommands/${nodeId}/${documentId}/${sessionId}`, body => {
    readMessage(body, isOpen)
      .then(message => message && show(message))
      .catch(error => {
        console.error("a co-editor's change", error);
        eventBus.emit('showRefreshTip', damaged);
      });
  });
}

/** An undo that leads a co-editor into a sketch or out of it changes the model, and not what this user is doing. */
function show(message: Message): void {
  const mode = ModelDataReader.getMode(message) ?? '';
  ModelDataParser.parseModelData(message, ['undo', 'redo'].includes(mode) ? 'edit' : mode);
  const [feature] = ModelDataReader.getCurrentFeatureObjArray(message) ?? [];
  if (feature) eventBus.emit('coeditorChangedFeature', ModelDataReader.getID(feature) ?? 0);
}
