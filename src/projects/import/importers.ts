// Both ways in: a file becomes a new project, or a document of an existing one. An import settles as soon as its
// file has passed the tests; from then on the notices tell how it goes.
import { formOf, httpClient, Refusal } from '../../common/httpClient.ts';
import { reasonOf } from '../../common/notice.ts';
import type { ServiceTime } from '../../common/time.ts';
import { userSession } from '../../common/userSession.ts';
import { pickFile } from '../../platform/filePicker.ts';
import { readFile } from '../../platform/sharedFiles.ts';
import { ProjectRecord, type ServiceProject } from '../records/ProjectRecord.ts';
import { projectManager } from '../records/projectManager.ts';
import { TaskType } from '../tasks/TaskRecord.ts';
import { taskManager } from '../tasks/taskManager.ts';
import { changeTypeController } from './changeTypeController.ts';
import { busyText, currentImport } from './currentImport.ts';
import { checkFormat, getFileType, getKind, importFileTypes, maxImportFileSize } from './fileTypes.ts';
import { announce } from './notices.ts';
import { countImport } from './quota.ts';

/** The file's name; nothing when the user has closed the picker. */
export type Outcome = Promise<string | undefined>;
type Code = string | number;
type Fields = Record<string, string>;

export const newProjectImporter = {
  importDoc: (folderCode: Code): Outcome => importPicked(file => becomeProject(file, folderCode)),

  /** For a file of another app; its size is in megabytes. */
  async importProWithInfo(folderCode: Code, path: string, size: string, name: string): Outcome {
    refuseUnfit(name, Number.parseInt(size, 10) * 1024 ** 2);
    run(name, async () => becomeProject(await readFile(path, name), folderCode));
    return name;
  },
};

export const intoProjectImporter = {
  importDoc: (projectId: string, folderCode: Code): Outcome =>
    importPicked(file => joinProject(file, projectId, folderCode)),
};

async function importPicked(upload: (file: File) => Promise<void>): Outcome {
  const file = await pickFile();
  if (!file) return undefined;
  refuseUnfit(file.name, file.size);
  run(file.name, () => upload(file));
  return file.name;
}

function refuseUnfit(name: string, size: number): void {
  if (!checkFormat(name, importFileTypes)) throw new Refusal('请导入指定类型的文件');
  if (size > maxImportFileSize) throw new Refusal('已选择文件大小超出限制');
  // A file of another app may have come while the user chose.
  if (currentImport.isRunning) throw new Refusal(busyText);
}

async function run(name: string, upload: () => Promise<void>): Promise<void> {
  const current = userSession.watch();
  currentImport.begin(name);
  try {
    await upload();
  } catch (error) {
    console.warn('import', error);
    if (current()) currentImport.end(reasonOf(error, '上传失败，请稍后再试！'));
  }
}

async function becomeProject(file: File, folderCode: Code): Promise<void> {
  const ownerContext = JSON.stringify({ ownerType: 'INDIVIDUAL', ownerId: '' });
  const sent = await upload(file, 'AsProject', { ownerContext, folderCode: String(folderCode) });
  if (!sent) return;
  const project = ProjectRecord.parseProject(sent.reply);
  if (!project.id) throw new Error('the service sent no project');
  project.thumbnail = '';
  if (getKind(file.name).name === 'Model') return changeTypeController.goOnChangeType(project);
  projectManager.addProject(project);
  arrive();
}

async function joinProject(file: File, projectId: string, folderCode: Code): Promise<void> {
  const sent = await upload(file, 'ForProject', { projectId, folderCode: String(folderCode) }, projectId);
  if (!sent) return;
  const isConverted = getKind(file.name).name === 'Model' && getFileType(file.name).toLowerCase() !== 'zip';
  if (isConverted) return changeTypeController.goOnChangeType(undefined, projectId, sent.begun);
  arrive();
}

/** The end of an import that needs no conversion. */
function arrive(): void {
  countImport();
  currentImport.end('上传成功！', 'success');
}

/** `begun` is by the service's clock. Nothing comes back when the user has signed out meanwhile. */
async function upload(
  file: File,
  target: 'AsProject' | 'ForProject',
  place: Fields,
  projectId = '',
): Promise<{ reply: ServiceProject; begun?: ServiceTime } | undefined> {
  const current = userSession.watch();
  const { name } = file;
  const created = await taskManager.createTask(name, TaskType.UPLOAD, projectId);
  if (!current()) return;
  const taskId = created?._id || created?.id;
  if (!taskId) throw new Error('the service opened no task');
  taskManager.parseTaskRes(created);

  const kind = getKind(name);
  const form = formOf({ file, taskId, ...place, fileName: name, ...kind.fields(name) });
  const progress = (share: number) => current() && announce('上传中...', 'loading', share);
  const { status, body } = await httpClient.upload(`/import${kind.name}${target}`, form, progress);
  if (!current()) return;
  if (status !== 200) throw new Error(`the upload was answered with ${status}`);
  return { reply: readReply(body), begun: created.createTime };
}

/** A refusal comes with status 200 too, as an envelope with a code of its own. */
function readReply(body: string): ServiceProject {
  let reply: { code?: unknown; message?: string } | null = null;
  try {
    reply = JSON.parse(body);
  } catch {
    // A plain word is as good as nothing: the status has said that the file is there.
  }
  if (reply?.code !== undefined && reply.code !== 200) throw new Refusal(reply.message);
  return { ...reply };
}
