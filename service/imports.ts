// Files that people upload. A PDF is there at once, a model has to be converted.
import { randomUUID } from 'node:crypto';
import { rightsIn } from './access.ts';
import { isLocked } from './cad/archive.ts';
import { beginConversion, conversionOf, readImport, whyNoPages } from './conversions.ts';
import type { Data } from './data.ts';
import { removeUnused } from './deletion.ts';
import { addDocument, findDocument } from './documents.ts';
import { filesOf } from './keptFiles.ts';
import { nameOfFile } from './names.ts';
import { addProject, newProject } from './projects.ts';
import type { Project, Task, User } from './records.ts';
import { type LocalServer, ok, refuse } from './server.ts';
import { userOf, userPaths } from './users.ts';

const importsADay = 100;

type Kind = {
  readonly documentType: string;
  /** Why the file can't come in, if so. */
  refusal?(content: Buffer): string | undefined | Promise<string | undefined>;
};

type Target = () => Project | undefined;

const lockedText = '文件已加密，请去除密码后再导入';

/** By the words in the upload paths. */
const kinds: Readonly<Record<string, Kind>> = {
  Model: {
    documentType: 'ToConvertDocument',
    refusal: content => (isLocked(content) ? lockedText : undefined),
  },
  Pdf: {
    documentType: 'PdfDocument',
    async refusal(content) {
      const reason = content.subarray(0, 1024).includes('%PDF-') ? await whyNoPages(content) : 'DAMAGED';
      if (reason === 'DAMAGED') return '文件已损坏，无法导入';
      return reason === 'LOCKED' ? lockedText : undefined;
    },
  },
  Drawing: { documentType: 'DrawingDocument', refusal: () => '暂不支持 DWG，请转为 PDF 后导入' },
};

export function importPaths(server: LocalServer, data: Data): void {
  const { on, onForm } = userPaths(server, data);

  /**
   * Puts the file into the project that `target` finds or makes, and answers with that. Nothing remains of a refused file
   * but its task.
   */
  async function receive(user: User, form: FormData, kind: Kind, target: Target, folderCode = '0') {
    const { taskId, fileName = '' } = textsOf(form);
    const end = (result: Partial<Task>) => {
      const upload = data.tasks.find(({ id }) => id === taskId);
      if (upload) Object.assign(upload, result, { lastEditTime: Date.now() });
    };
    const content = await contentOf(form);
    const refusal = await kind.refusal?.(content);
    if (refusal) {
      end({ status: 'FAILURE', failureReason: 'NOT_SUPPORTED' });
      return refuse(415, refusal);
    }

    const imported = randomUUID();
    await data.files.write(filesOf(imported).upload, content);
    const project = target();
    if (!project) {
      removeUnused(data, [imported]);
      return refuse(404, '项目不存在');
    }
    const fields = { documentType: kind.documentType, documentName: fileName, imported, folderCode };
    const document = addDocument(data, user, project.id, fields);
    end({ status: 'SUCCESS', projectId: project.id, documentId: document.id });
    readImport(data, user, document);
    return project;
  }

  const taskOf = (user: User, form: FormData) => {
    const { taskId } = textsOf(form);
    return data.tasks.find(({ id, createUserId }) => id === taskId && createUserId === user.id);
  };

  /** Whatever has kept a file out, its task doesn't wait for it any longer. */
  server.uploaded = async call => {
    const user = userOf(data, call);
    const task = user && taskOf(user, await call.body.form());
    if (task?.status !== 'START') return;
    Object.assign(task, { status: 'FAILURE', lastEditTime: Date.now() });
    data.keeper.keep();
  };

  /** The files that are coming in, by their tasks. */
  const arriving = new Map<Task, ReturnType<typeof receive>>();

  /** An app that has heard no answer sends its file again. It comes in once, and both get the same answer. */
  async function receiveOnce(...upload: Parameters<typeof receive>) {
    const [user, form] = upload;
    const task = taskOf(user, form);
    if (!task) return receive(...upload);
    if (task.status === 'SUCCESS') {
      const project = data.projects.find(({ id }) => id === task.projectId);
      const mayRead = project && rightsIn(data, { user, codes: [] }, project).includes('Read');
      return mayRead ? project : refuse(404, '项目不存在');
    }
    const arrival = arriving.get(task) ?? receive(...upload);
    arriving.set(task, arrival);
    return arrival.finally(() => arriving.delete(task));
  }

  for (const [name, kind] of Object.entries(kinds)) {
    for (const target of ['AsProject', 'ForProject'])
      server.uploads.set(`/prod/import${name}${target}`, new Set());
    onForm(`import${name}AsProject`, 'Owner', (user, { fileName = '', folderCode }, form) =>
      receiveOnce(user, form, kind, () => {
        const project = newProject(user, { projectName: nameOfFile(fileName), folderCode });
        addProject(data, project);
        return project;
      }),
    );
    onForm(`import${name}ForProject`, 'Write', async (user, { projectId, folderCode }, form) => {
      const find = () => data.projects.find(({ id }) => id === projectId);
      const reply = await receiveOnce(user, form, kind, find, folderCode);
      return 'code' in reply ? reply : ok();
    });
  }

  onForm('checkCanImportOrExportCADModel', 'session', ({ id }, { onlyCheck }) => {
    const midnight = new Date().setHours(0, 0, 0, 0);
    const times = [...(data.imports.get(id) ?? []), ...(onlyCheck === 'false' ? [Date.now()] : [])];
    const today = times.filter(time => time >= midnight);
    data.imports.set(id, today);
    const total = today.length;
    return { total, allowance: Math.max(0, importsADay - total) };
  });
  onForm('getDocConvertResultById', 'Read', (_, { docId = '' }) => {
    const { status, failureReason } = conversionOf(data, docId) ?? {};
    return { status, failureReason };
  });
  on('GET /prod/convertingFile/:document', 'Write', (user, { params }) => {
    const document = findDocument(data, params.document ?? '');
    if (!document?.imported) return refuse(404, '文档不存在');
    beginConversion(data, user, document);
    return ok();
  });
}

const textsOf = (form: FormData) => Object.fromEntries(form) as Partial<Record<string, string>>;

async function contentOf(form: FormData): Promise<Buffer> {
  const file = form.get('file');
  return Buffer.from(file instanceof File ? await file.arrayBuffer() : new ArrayBuffer());
}
