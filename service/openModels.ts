// What the kernel has open: one state of each document for all who work on it.
import { keptModel } from './cad/kept.ts';
import { renewModel } from './conversions.ts';
import type { Data } from './data.ts';
import { findDocument } from './documents.ts';
import { Refusal } from './model/command.ts';
import { Kernel } from './model/kernel.ts';

export function openModels(data: Data) {
  const kernel = new Kernel(name => keptModel(data.files, name) ?? renewModel(data, name), data.memories);
  return (documentId = '') => {
    const document = findDocument(data, documentId);
    if (!document) throw new Refusal('文档不存在');
    return kernel.document(documentId, document.model);
  };
}

export type OpenModels = ReturnType<typeof openModels>;
