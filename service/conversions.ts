// Uploaded models become documents that open, one after the other. Each takes as long as it takes.
import { Unreadable } from './cad/CadModel.ts';
import { convert, Interrupted } from './cad/convert.ts';
import { formatOf, isArchive } from './cad/formats.ts';
import { keepModel, keptModel } from './cad/kept.ts';
import type { Data } from './data.ts';
import { removeUnused } from './deletion.ts';
import { allDocuments, findDocument } from './documents.ts';
import { filesOf } from './keptFiles.ts';
import { nameOfFile } from './names.ts';
import type { ProjectDocument, Task, User } from './records.ts';
import { isUndone, newTask } from './tasks.ts';

/** Call it for each document that has come in. */
export function readImport(data: Data, user: User, document: ProjectDocument): void {
  if (document.documentType === 'ToConvertDocument') beginConversion(data, user, document);
  else if (document.documentType === 'PdfDocument') drawPdfPicture(data, document);
}

export function beginConversion(data: Data, user: User, document: ProjectDocument): void {
  const { id: documentId, projectId, imported } = document;
  // The ending of the file's name tells how to read it. A converted document has lost it.
  const name = conversionOf(data, documentId)?.name ?? document.documentName;
  const task = { ...newTask(user, { name, type: 'CONVERTING', projectId }), documentId, imported };
  data.tasks.unshift(task);
  runConversion(data, task);
}

/** The latest conversion of a document, which it shares with its copies. */
export const conversionOf = (data: Data, documentId: string): Task | undefined =>
  conversionFrom(data, findDocument(data, documentId)?.imported);

export const conversionFrom = (data: Data, imported = ''): Task | undefined =>
  data.tasks.find(task => task.type === 'CONVERTING' && task.imported === imported);

export const lacksSheet = ({ documentType, imported }: ProjectDocument): boolean =>
  documentType === 'DrawingDocument' && !imported;

/** For users who open a document that has no model or no sheet yet. */
export function whyNotOpen(data: Data, documentId = ''): string | undefined {
  const document = findDocument(data, documentId);
  if (document && lacksSheet(document)) return '工程图正在生成或生成失败，请稍后再打开或重新创建';
  if (document?.documentType !== 'ToConvertDocument') return undefined;
  const task = conversionOf(data, documentId);
  if (task && isUndone(task)) return '文件正在转换，请稍后再打开';
  if (task && !task.failureReason) {
    runConversion(data, task);
    return '文件转换失败，正在重新转换，请稍后再打开';
  }
  return task?.failureReason === 'NOT_SUPPORTED' ? '文件格式不支持，无法打开' : '文件转换失败，无法打开';
}

/** Steps and comments name the pieces of the model that they were made in. */
const isUsed = (data: Data, { id, projectId }: ProjectDocument): boolean =>
  data.begun.has(id) ||
  (data.comments.get(projectId) ?? []).some(
    ({ documentId, elementTopoId }) => documentId === id && elementTopoId,
  );

/** What names the pieces of an assembly fits no part. */
export const isUsedAssembly = (data: Data, imported: string): boolean =>
  documentsFrom(data, imported).some(
    document => document.documentType === 'AssemblyDocument' && isUsed(data, document),
  );

/** Begins anew what was under way when the service stopped. An upload can't go on. */
export function resumeConversions(data: Data): void {
  for (const task of data.tasks) if (task.type === 'UPLOAD' && isUndone(task)) task.status = 'FAILURE';
  const interrupted = data.tasks.filter(task => task.type === 'CONVERTING' && isUndone(task));
  for (const task of interrupted.reverse()) runConversion(data, task);
}

export async function runConversion(data: Data, { id, name, imported = '' }: Task): Promise<void> {
  const tell = (fields: Partial<Task>) => {
    const task = data.tasks.find(known => known.id === id);
    if (task) Object.assign(task, fields, { lastEditTime: Date.now() });
  };
  tell({ status: 'WAITING', failureReason: undefined });
  try {
    const made = await makeModel(data, imported, name, status => tell({ status }));
    tell({ status: complete(data, imported, made) ? 'SUCCESS' : 'CANCEL' });
    // Whoever stops the service now needn't wait for this again.
    data.keeper.keep();
  } catch (error) {
    if (!isLeft(data, imported)) return tell({ status: 'CANCEL' });
    if (error instanceof Unreadable) return tell({ status: 'FAILURE', failureReason: error.message });
    // The file isn't to blame, so it is read again when somebody opens its document.
    console.error(`conversion of ${name}`, error);
    tell({ status: 'FAILURE' });
  }
}

/** The document that came in with an upload, and its copies. */
const documentsFrom = (data: Data, imported: string): ProjectDocument[] =>
  allDocuments(data).filter(document => document.imported === imported);

/**
 * Whether an upload that has been read still has a document. If they were all deleted for good meanwhile, this removes the
 * files that were made of it.
 */
function isLeft(data: Data, imported: string): boolean {
  if (documentsFrom(data, imported).length > 0) return true;
  removeUnused(data, [imported]);
  return false;
}

type Tell = (status: string) => void;

/** Writes the model in place of an older one that nobody has used, and gives what its documents have to know of it. */
export async function makeModel(
  data: Data,
  imported: string,
  name: string,
  tell?: Tell,
): Promise<Partial<ProjectDocument>> {
  if (!formatOf(name) && !isArchive(name)) throw new Unreadable('NOT_SUPPORTED');
  const { model: read, thumbnail } = await readUpload(data, imported, name, tell);
  const { single, ...whole } = read;
  // What has no shape may be in a missing file.
  const isSingle = single && whole.missing.length === 0 && !isUsedAssembly(data, imported);
  const model = isSingle ? { ...whole, parts: { single }, instances: [] } : whole;
  if (isStillNeeded(data, imported)) return { thumbnail };
  const file = filesOf(imported).model;
  await keepModel(data.files, file, model);
  return {
    documentType: model.instances.length > 0 ? 'AssemblyDocument' : 'PartDocument',
    model: file,
    thumbnail,
    losePartMessage: model.missing.length > 0 ? '缺少零件' : undefined,
  };
}

/** The documents that were opened before their models had been read anew. */
export const openedBefore = new Set<string>();

/** The service was stopped when the new model was there, and the document wasn't a part yet. */
const isCutOff = (documents: readonly ProjectDocument[], model: object): boolean =>
  !('instances' in model) && documents.some(({ documentType }) => documentType === 'AssemblyDocument');

/** Whether an older model has to stay. */
function isStillNeeded(data: Data, imported: string): boolean {
  const documents = documentsFrom(data, imported);
  const isNamed = documents.some(document => isUsed(data, document));
  const isOpen = documents.some(({ id }) => openedBefore.has(id));
  const older = isNamed || isOpen ? keptModel(data.files, filesOf(imported).model) : undefined;
  if (!older || isCutOff(documents, older)) return false;
  if (!isNamed) throw new Error('somebody may yet use the old model');
  return true;
}

/** A PDF opens as it came in, only its picture takes a moment. */
async function drawPdfPicture(data: Data, document: ProjectDocument): Promise<void> {
  const { documentName, imported = '' } = document;
  try {
    const { thumbnail } = await readUpload(data, imported, documentName);
    complete(data, imported, { thumbnail });
  } catch (error) {
    if (isLeft(data, imported)) console.warn(`no picture of ${documentName}: ${error}`);
  }
}

/** Why nobody can open a PDF: it is `LOCKED` or `DAMAGED`. For one that opens it doesn't matter whether its picture fails. */
export function whyNoPages(pdf: Buffer): Promise<string | undefined> {
  const name = 'opened.pdf';
  return new Promise(resolve => {
    const opened = () => resolve(undefined);
    convert(new Map([[name, pdf]]), name, opened).then(opened, error => resolve(error.message));
  });
}

/** The uploads that are being read, by their names. */
const readings = new Map<string, ReturnType<typeof read>>();

/** Several conversions of an upload wait for the same reading. */
function readUpload(data: Data, imported: string, name: string, tell?: Tell) {
  const reading =
    readings.get(imported) ?? read(data, imported, name, tell).finally(() => readings.delete(imported));
  readings.set(imported, reading);
  return reading;
}

/** Keeps the picture, too, and gives its name. */
async function read(data: Data, imported: string, name: string, tell?: Tell) {
  const { upload, picture } = filesOf(imported);
  const content = data.files.read(upload);
  if (!content) {
    console.error(`the uploaded file ${name} is gone`);
    throw new Unreadable('FAILURE');
  }
  const { model, thumbnail } = await convert(new Map([[name, content]]), name, tell).catch(error => {
    throw error instanceof Interrupted ? causeOf(error, conversionFrom(data, imported)) : error;
  });
  if (thumbnail) await data.files.write(picture, thumbnail);
  return { model, thumbnail: thumbnail ? imported : '' };
}

/**
 * A file is to blame for its second reader that ends without an answer. A machine that lacks the memory for it would end all,
 * and other imports would wait for them.
 */
function causeOf(error: Interrupted, task?: Task): Error {
  if (!task) return error;
  task.interruptions = (task.interruptions ?? 0) + 1;
  return task.interruptions > 1 ? new Unreadable('FAILURE') : error;
}

/** Gives all documents of an upload what was made of it. False if none is left. */
export function complete(data: Data, imported: string, fields: Partial<ProjectDocument>): boolean {
  for (const document of documentsFrom(data, imported)) {
    const { documentType, documentName, thumbnail } = document;
    Object.assign(document, {
      ...fields,
      documentName: documentType === 'ToConvertDocument' ? nameOfFile(documentName) : documentName,
      // The app draws a new picture whenever somebody has changed the model.
      thumbnail: thumbnail || fields.thumbnail,
    });
  }
  data.outdated.delete(imported);
  return isLeft(data, imported);
}
