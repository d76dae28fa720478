// Uploaded models become documents that open, one after the other. Each takes as long as it takes.
import { isSinglePart, Unreadable } from './cad/CadModel.ts';
import { convert } from './cad/convert.ts';
import { formatOf, isArchive } from './cad/formats.ts';
import { keepModel, keptModel } from './cad/kept.ts';
import type { Data } from './data.ts';
import { removeUnused } from './deletion.ts';
import { findDocument } from './documents.ts';
import { filesOf } from './files.ts';
import { Refusal } from './model/command.ts';
import { nameOfFile } from './names.ts';
import type { ProjectDocument, Task, User } from './records.ts';
import { isUndone, newTask } from './tasks.ts';

/** Call it for each document that has come in. */
export function readImport(data: Data, user: User, document: ProjectDocument): void {
  const { documentType, thumbnail } = document;
  if (documentType === 'ToConvertDocument') beginConversion(data, user, document);
  else if (documentType === 'PdfDocument' && !thumbnail) drawPdfPicture(data, document);
}

/** A copy waits for the same reading as its original. Where that has failed already, it only gets the reason. */
export function readCopy(data: Data, user: User, original: ProjectDocument, copy: ProjectDocument): void {
  const { status, failureReason } = conversionOf(data, original.id) ?? {};
  if (copy.documentType === 'ToConvertDocument' && status === 'FAILURE')
    data.tasks.unshift({ ...newConversion(user, copy), status, failureReason });
  else readImport(data, user, copy);
}

export function beginConversion(data: Data, user: User, document: ProjectDocument): void {
  const task = newConversion(user, document);
  data.tasks.unshift(task);
  run(data, task);
}

function newConversion(user: User, document: ProjectDocument): Task {
  const { documentName: name, projectId, id: documentId } = document;
  return { ...newTask(user, { name, type: 'CONVERTING', projectId }), documentId };
}

/** The latest conversion of a document. */
export const conversionOf = (data: Data, documentId: string): Task | undefined =>
  data.tasks.find(task => task.type === 'CONVERTING' && task.documentId === documentId);

export const lacksSheet = ({ documentType, imported }: ProjectDocument): boolean =>
  documentType === 'DrawingDocument' && !imported;

/** For users who open a document that has no model or no sheet yet. */
export function whyNotOpen(data: Data, documentId = ''): string | undefined {
  const document = findDocument(data, documentId);
  if (document && lacksSheet(document)) return '工程图正在生成或生成失败，请稍后再打开或重新创建';
  if (document?.documentType !== 'ToConvertDocument') return undefined;
  const task = conversionOf(data, documentId);
  if (task && isUndone(task)) return '文件正在转换，请稍后再打开';
  return task?.failureReason === 'NOT_SUPPORTED' ? '文件格式不支持，无法打开' : '文件转换失败，无法打开';
}

/** All documents with the same upload. */
const copiesOf = (data: Data, imported: string): ProjectDocument[] =>
  [...data.documents.values()].flat().filter(document => document.imported === imported);

/**
 * The conversion that a document shares with its copies. If the one that it was made for is deleted, another takes it over:
 * nothing else tells how the upload is read.
 */
function sharedConversion(data: Data, document: ProjectDocument): Task | undefined {
  const { id, imported, model, documentName, createTime } = document;
  if (!imported || !model) return;
  const known = copiesOf(data, imported)
    .map(copy => conversionOf(data, copy.id))
    .find(task => task !== undefined);
  if (known) return known;
  // It began when the document came in, and copies keep that time.
  const left = data.tasks.findLast(
    task =>
      task.type === 'CONVERTING' &&
      task.createTime >= createTime &&
      nameOfFile(task.name) === documentName &&
      !findDocument(data, task.documentId ?? ''),
  );
  return left && Object.assign(left, { documentId: id });
}

/** Has all imported files read again, for when a newer service reads more from them. */
export function renewModels(data: Data): void {
  for (const document of [...data.documents.values()].flat()) sharedConversion(data, document);
  for (const task of data.tasks)
    if (task.type === 'CONVERTING' && findDocument(data, task.documentId ?? '')?.imported)
      task.status = 'WAITING';
}

/**
 * Makes parts of the assemblies that hold a single one. Call it before anybody can open them, because those that were changed
 * stay assemblies.
 */
export async function renewSingleParts(data: Data): Promise<void> {
  for (const document of [...data.documents.values()].flat()) {
    const { documentType, model = '', imported = '' } = document;
    if (documentType !== 'AssemblyDocument' || !imported || isChangedAssembly(data, imported)) continue;
    const kept = keptModel(data.files, model);
    const isSingle = kept && 'instances' in kept && isSinglePart(kept.instances);
    const task = isSingle && sharedConversion(data, document);
    if (task) await run(data, task);
  }
}

/** The steps of a changed assembly fit no part. */
const isChangedAssembly = (data: Data, imported: string): boolean =>
  copiesOf(data, imported).some(
    ({ id, documentType }) => documentType === 'AssemblyDocument' && data.begun.has(id),
  );

/** A document's model is missing or damaged: it is read from the upload again. */
export function renewModel(data: Data, name: string): undefined {
  const documents = [...data.documents.values()].flat();
  const document = documents.find(({ model, imported }) => model === name && imported);
  if (!document) return;
  const task = sharedConversion(data, document);
  if (!task) throw new Refusal('模型文件已损坏，请重新导入');
  if (!isUndone(task)) run(data, Object.assign(task, { status: 'WAITING' }));
  throw new Refusal('模型文件已损坏，正在重新转换，请稍后再打开');
}

/** Begins anew what was under way when the service stopped. An upload can't go on. */
export function resumeConversions(data: Data): void {
  for (const task of data.tasks) if (task.type === 'UPLOAD' && isUndone(task)) task.status = 'FAILURE';
  const interrupted = data.tasks.filter(task => task.type === 'CONVERTING' && isUndone(task));
  for (const task of interrupted.reverse()) run(data, task);
}

async function run(data: Data, { id, name, documentId = '' }: Task): Promise<void> {
  const tell = (fields: Partial<Task>) => {
    const task = data.tasks.find(known => known.id === id);
    if (task) Object.assign(task, fields, { lastEditTime: Date.now() });
  };
  tell({ status: 'WAITING', failureReason: undefined });
  const isLeft = watchDocument(data, documentId);
  try {
    await makeModel(data, documentId, name, status => tell({ status }));
    tell({ status: isLeft() ? 'SUCCESS' : 'CANCEL' });
  } catch (error) {
    if (!isLeft()) return tell({ status: 'CANCEL' });
    if (!(error instanceof Unreadable)) console.error(`conversion of ${name}`, error);
    const failureReason = error instanceof Unreadable ? error.message : 'FAILURE';
    tell({ status: 'FAILURE', failureReason });
  }
}

/**
 * Gives a function that tells whether the document is still there. Call it when files have been made of the document's
 * upload: if the document was deleted for good meanwhile, it removes them.
 */
function watchDocument(data: Data, documentId: string): () => boolean {
  const { imported = '' } = findDocument(data, documentId) ?? {};
  return () => {
    if (findDocument(data, documentId)) return true;
    removeUnused(data, [imported]);
    return false;
  };
}

type Tell = (status: string) => void;

async function makeModel(data: Data, documentId: string, name: string, tell: Tell): Promise<void> {
  if (!formatOf(name) && !isArchive(name)) throw new Unreadable('NOT_SUPPORTED');
  const { model: read, imported, thumbnail } = await readUpload(data, documentId, name, tell);
  const { single, ...whole } = read;
  // What has no shape may be in a missing file.
  const isSingle = single && whole.missing.length === 0 && !isChangedAssembly(data, imported);
  const model = isSingle ? { ...whole, parts: { single }, instances: [] } : whole;
  const file = filesOf(imported).model;
  await keepModel(data.files, file, model);
  const documentType = model.instances.length > 0 ? 'AssemblyDocument' : 'PartDocument';
  for (const copy of copiesOf(data, imported)) if (copy.model) copy.documentType = documentType;
  complete(data, documentId, {
    documentType,
    documentName: nameOfFile(name),
    model: file,
    thumbnail,
    losePartMessage: model.missing.length > 0 ? '缺少零件' : undefined,
  });
}

/** A PDF opens as it came in, only its picture takes a moment. */
async function drawPdfPicture(data: Data, { id, documentName }: ProjectDocument): Promise<void> {
  const isLeft = watchDocument(data, id);
  try {
    const { thumbnail } = await readUpload(data, id, documentName);
    if (isLeft()) complete(data, id, { thumbnail });
  } catch (error) {
    if (isLeft()) console.warn(`no picture of ${documentName}: ${error}`);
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

/** A copy of a document has the same upload, and waits for the same reading. */
function readUpload(data: Data, documentId: string, name: string, tell?: Tell) {
  const { imported = '' } = findDocument(data, documentId) ?? {};
  const reading =
    readings.get(imported) ?? read(data, imported, name, tell).finally(() => readings.delete(imported));
  readings.set(imported, reading);
  return reading;
}

/** Keeps the picture, too, and gives its name. */
async function read(data: Data, imported: string, name: string, tell?: Tell) {
  const { upload, picture } = filesOf(imported);
  const content = data.files.read(upload);
  if (!content) throw new Error('the uploaded file is gone');
  const { model, thumbnail } = await convert(new Map([[name, content]]), name, tell);
  if (thumbnail) await data.files.write(picture, thumbnail);
  return { model, imported, thumbnail: thumbnail ? imported : '' };
}

/** A picture that the document has already stays: the app draws a new one whenever somebody has changed the model. */
function complete(data: Data, documentId: string, fields: Partial<ProjectDocument>): void {
  const document = findDocument(data, documentId);
  if (!document) return;
  const thumbnail = document.thumbnail || fields.thumbnail;
  Object.assign(document, { ...fields, thumbnail });
}
