import { type Message, ModelDataReader } from '../../modeldata/reader/ModelDataReader.ts';
import { featureManager } from '../model/features/featureManager.ts';
import type { KernelCommand } from '../session/hub/KernelCommand.ts';
import { type Answer, kernel } from '../session/hub/kernel.ts';

/** A line of the version history. */
export type Step = { OperationType: string; OperationTarget: string };

/**
 * Has the kernel change the document for this user and his co-editors. What it accepts is recorded as the step that
 * `describe` makes of the reply; without a step it goes unrecorded. `title` is what the user calls the change.
 */
export async function changeDocument(
  commands: readonly KernelCommand[],
  describe: (reply: Message) => Step | undefined,
  title?: string,
): Promise<Answer['outcome']> {
  const { outcome, reply } = await kernel.ask('change', commands, undefined, title);
  const step = outcome === 'accepted' && describe(reply);
  if (step) kernel.record({ ...step, Commands: commands });
  return outcome;
}

/** Has the kernel make a feature, or change the one that is being edited. `title` is what the user calls its kind. */
export function changeFeature(commands: readonly KernelCommand[], title: string): void {
  const OperationType = featureManager.featureInEdit ? 'EditFeature' : 'CreateFeature';
  const describe = (reply: Message) => {
    const [current] = ModelDataReader.getCurrentFeatureObjArray(reply) ?? [];
    const feature = featureManager.getFeature(ModelDataReader.getID(current) ?? 0);
    return feature && { OperationType, OperationTarget: feature.name };
  };
  changeDocument(commands, describe, title);
}
