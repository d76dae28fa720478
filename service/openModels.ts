// What the kernel has open: one state of each document for all who work on it.
import { openedBefore } from './conversions.ts';
import type { Data } from './data.ts';
import { findDocument } from './documents.ts';
import { Refusal } from './model/commands/command.ts';
import { Kernel } from './model/kernel.ts';
import { modelNamed } from './rereadImports.ts';

export function openModels(data: Data) {
  const kernel = new Kernel(name => modelNamed(data, name), data.memories);
  /**
   * `isAlone` says that somebody opens the document, and nobody else has it open. Only then does it get its new model, which
   * changes of the old one don't fit.
   */
  return (documentId = '', isAlone = false) => {
    const document = findDocument(data, documentId);
    if (!document) throw new Refusal('文档不存在');
    const isOld = data.outdated.has(document.imported ?? '');
    if (!isOld && isAlone && openedBefore.delete(documentId)) kernel.close(documentId);
    const model = kernel.document(documentId, document.model);
    if (isOld) openedBefore.add(documentId);
    return model;
  };
}

export type OpenModels = ReturnType<typeof openModels>;
