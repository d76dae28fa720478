// Imports a file as a new project or into an existing one. The promise settles as soon as the file has passed the
// checks; after that the notices report the progress.
import { expectRecord, formOf, Refusal } from '../../common/httpClient.ts';
import { reasonOf } from '../../common/notice.ts';
import { sendFiles } from '../../common/sendFiles.ts';
import type { ServiceTime } from '../../common/time.ts';
import { userSession } from '../../common/userSession.ts';
import { pickFile } from '../../platform/filePicker.ts';
import { readFile } from '../../platform/sharedFiles.ts';
import { ProjectRecord, type ServiceProject } from '../records/ProjectRecord.ts';
import { projectManager } from '../records/projectManager.ts';
import { announce } from '../tasks/notices.ts';
import { TaskType } from '../tasks/TaskRecord.ts';
import { taskManager } from '../tasks/taskManager.ts';
import { awaitPicture } from './awaitPicture.ts';
import { noteOfUser, uploadInSight } from './brokenUpload.ts';
import { changeTypeController } from './changeTypeController.ts';
import { busyText, currentImport } from './currentImport.ts';
import { checkFormat, getFileType, getKind, importFileTypes, maxImportFileSize } from './fileTypes.ts';
import { countImport } from './quota.ts';

/** Resolves to the file's name, or to nothing when the user has closed the picker. */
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
  // An import from another app may have started while the picker was open.
  if (currentImport.isRunning) throw new Refusal(busyText);
}

async function run(name: string, upload: () => Promise<void>): Promise<void> {
  const current = userSession.watch();
  const note = noteOfUser();
  currentImport.begin(name);
  note(`“${name}”没有上传完成，请重新导入`);
  try {
    await uploadInSight(upload);
  } catch (error) {
    console.warn('import', error);
    if (!current()) return;
    note('');
    currentImport.end(reasonOf(error, '上传失败，请稍后再试！'));
  }
}

async function becomeProject(file: File, folderCode: Code): Promise<void> {
  const ownerContext = JSON.stringify({ ownerType: 'INDIVIDUAL', ownerId: '' });
  const sent = await upload(file, 'AsProject', { ownerContext, folderCode: String(folderCode) });
  const project = ProjectRecord.parseProject(sent.reply);
  if (!project.id) throw new Error('the service sent no project');
  project.thumbnail = '';
  if (getKind(file.name).name === 'Model') return changeTypeController.goOnChangeType(project);
  projectManager.addProject(project);
  arrive(project.id);
}

async function joinProject(file: File, projectId: string, folderCode: Code): Promise<void> {
  const sent = await upload(file, 'ForProject', { projectId, folderCode: String(folderCode) }, projectId);
  const isConverted = getKind(file.name).name === 'Model' && getFileType(file.name).toLowerCase() !== 'zip';
  if (isConverted) return changeTypeController.goOnChangeType(undefined, projectId, sent.begun);
  arrive(projectId);
}

/** Ends an import that needs no conversion. */
function arrive(projectId: string): void {
  awaitPicture(projectId);
  countImport();
  currentImport.end('上传成功！', 'success');
}

/** `begun` is a time of the service's clock. */
async function upload(
  file: File,
  target: 'AsProject' | 'ForProject',
  place: Fields,
  projectId = '',
): Promise<{ reply: ServiceProject; begun?: ServiceTime }> {
  const current = userSession.watch();
  const note = noteOfUser();
  const { name } = file;
  const created = await taskManager.createTask(name, TaskType.UPLOAD, projectId);
  const taskId = created?._id || created?.id;
  if (!taskId) throw new Error('the service opened no task');
  taskManager.parseTaskRes(created);

  const kind = getKind(name);
  const form = formOf({ file, taskId, ...place, fileName: name, ...kind.fields(name) });
  const reply = await sendFiles<ServiceProject>(`/import${kind.name}${target}`, form, {
    progress: share => current() && announce('上传中...', 'loading', share),
    mayArrive: () => note(`“${name}”可能已经上传，请先查看`),
  });
  // The service goes on without the app.
  note('');
  return { reply: expectRecord(reply), begun: created.createTime };
}
