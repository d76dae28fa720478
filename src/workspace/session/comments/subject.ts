// The piece of the model that a comment is about.
import { Refusal } from '../../../common/httpClient.ts';
import { watchDocument } from '../../scene/workspaceLife.ts';
import { openPlace } from '../documents/openPlace.ts';
import { noAnswer } from '../hub/kernel.ts';
import { unanswered } from '../unanswered.ts';
import { type Piece, topoIdsOf } from '../view/selectedPieces.ts';

export type Subject = {
  documentId: string;
  /** The piece as it can be selected, until its document is loaded anew: then it has other ids. */
  piece?: () => Piece | undefined;
  /** What the kernel calls it, whatever ids the document has. It is filled in when the kernel has answered. */
  name?: string | undefined;
};

export function subjectOf(piece: Piece, onNamed: () => void): Subject {
  const isOpen = watchDocument();
  const subject: Subject = {
    documentId: openPlace().documentId,
    piece: () => (isOpen() ? piece : undefined),
  };
  topoIdsOf([piece]).then(names => {
    subject.name = names?.[0];
    onNamed();
  });
  return subject;
}

export async function nameOf({ piece, name: known }: Subject): Promise<string> {
  const present = piece?.();
  // It may have been deleted since.
  const names = present ? await unanswered.add(topoIdsOf([present])) : [known];
  if (!names) throw new Refusal(noAnswer);
  const [name] = names;
  if (!name) throw new Refusal(present ? '找不到该对象，它可能已被删除' : '请重新选中该对象');
  return name;
}
