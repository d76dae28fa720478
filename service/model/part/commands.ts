// The commands that a part knows, by their names.
import {
  answerOf,
  type Command,
  type KernelCommand,
  parametersOf,
  Refusal,
  type Run,
} from '../commands/command.ts';
import { datumCommands } from '../commands/datums.ts';
import { entityCommands } from '../commands/entities.ts';
import { featureCommands } from '../commands/features.ts';
import { queries } from '../commands/queries.ts';
import { variableCommands } from '../commands/variables.ts';
import type { PlainMessage } from '../messages/records.ts';
import { moveFaceCommands } from '../moveFace/commands.ts';
import { sketchCommands } from '../sketching/commands/index.ts';
import type { PartDocument } from './PartDocument.ts';

const history: Record<string, Command> = {
  undo: run => {
    run.answer = run.document.undo();
    if (!run.answer) throw new Refusal('没有可撤销的操作');
    run.state = run.document.state;
  },
  redo: run => {
    run.answer = run.document.redo();
    if (!run.answer) throw new Refusal('没有可重做的操作');
    run.state = run.document.state;
  },
};

const commands: Record<string, Command> = {
  ...history,
  ...featureCommands,
  ...entityCommands,
  ...sketchCommands,
  ...datumCommands,
  ...moveFaceCommands,
  ...variableCommands,
  ...queries,
};

/** Carries out a user's list on a part and answers it as a whole. A refused command leaves the part as it was. */
export function runOnPart(document: PartDocument, list: readonly KernelCommand[], user = ''): PlainMessage {
  document.history.user = user;
  const deed = list[0]?.FeatureUUID ?? '';
  const run: Run = { document, name: '', state: document.state, mode: 'attribute', deed };
  return answerOf(() => {
    for (const entry of list) {
      const command = commands[entry.Type];
      if (!command) throw new Refusal(`未知命令 ${entry.Type}`);
      run.name = entry.Type;
      command(run, parametersOf(entry));
    }
    if (run.answer && run.state === document.state) {
      run.answer.SketchWorkState ??= document.state.open !== undefined;
      return run.answer;
    }
    const change = document.change(run.state, run.mode, run);
    return run.answer ?? change;
  });
}
