// Carries out the commands of an assembly, one after the other.
import { answerOf, type KernelCommand, parametersOf, Refusal } from '../commands/command.ts';
import type { PlainMessage } from '../messages/records.ts';
import type { AssemblyDocument } from './AssemblyDocument.ts';
import { asking } from './asking.ts';
import { changing } from './changing.ts';

/** The first question, undo or redo ends the list. */
export function runOnAssembly(document: AssemblyDocument, list: readonly KernelCommand[]): PlainMessage {
  return answerOf(() => {
    // The mode given here is what an empty list answers with.
    let [next, mode] = [document.state, 'attribute'];
    for (const entry of list) {
      const { Type } = entry;
      const question = asking[Type];
      if (question) return question(document, parametersOf(entry));
      if (Type === 'undo' || Type === 'redo') {
        const answer = document.step(Type);
        if (!answer) throw new Refusal('没有可撤销或重做的操作');
        return answer;
      }
      const known = changing[Type];
      if (!known) throw new Refusal(`未知命令 ${Type}`);
      // Each change builds on the result of the one before, and the reply carries the mode of the
      // last.
      [mode, next] = [known[0], known[1](next, parametersOf(entry), document.contents)];
    }
    // The whole list becomes a single step, so one undo takes it all back, and a refusal halfway
    // leaves the document as it was.
    return document.change(next, mode);
  });
}
