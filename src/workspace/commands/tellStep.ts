import { say } from '../../common/notice.ts';
import { type Message, ModelDataReader } from '../../modeldata/reader/ModelDataReader.ts';
import { featureManager } from '../model/features/featureManager.ts';
import { coeditorManager } from '../session/coeditors/coeditorManager.ts';
import { syncHub } from '../session/coeditors/syncHub.ts';
import { openPlace } from '../session/documents/openPlace.ts';
import type { Answer } from '../session/hub/kernel.ts';

const words = { undo: '撤销', redo: '重做' } as const;

/**
 * The history belongs to all who work on the document, and the kernel doesn't say whose a change was. So this user and his
 * co-editors read which one he has taken back or made again. Whoever works alone sees that himself.
 */
export function tellStep(way: keyof typeof words, { reply, isShared }: Answer): void {
  // An undo may lead from the model into a finished sketch, and a redo back out of it. All other steps in a sketch are this
  // user's own.
  const concernsAll = way === 'undo' ? isShared : !ModelDataReader.getSketchWorkState(reply);
  if (!reply || !concernsAll) return;
  const name = nameIn(reply);
  syncHub.syncMessage(`${words[way]}了${name}`);
  if (coeditorManager.hasHadCompany(openPlace().documentId)) say(`已${words[way]}${name}`);
}

/** What a step has taken away has its name still among the deleted features. */
function nameIn(reply: Message): string {
  const data = ModelDataReader.getData<'IncrementalData'>(reply);
  const [current] = ModelDataReader.getCurrentFeatureObjArray(reply) ?? [];
  const [changed] = ModelDataReader.getFeatureDatasObjArray(data) ?? [];
  const id = ModelDataReader.getID(current ?? changed) ?? 0;
  const feature = featureManager.getFeature(id) ?? featureManager.stashList.find(other => other.id === id);
  return feature?.name || '上一步';
}
