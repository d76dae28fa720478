import { readFileSync } from 'node:fs';
import { zipSync } from 'fflate';
import { beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { documentsOf } from '../../../service/documents.ts';
import type { Service } from '../../../service/main.ts';
import { encryptedPdf } from '../../../service/pdf/encryptedPdf.ts';
import { signedInService } from '../../../service/testing.ts';
import { eventBus } from '../../common/eventBus.ts';
import { userSession } from '../../common/userSession.ts';
import { appManager } from '../../workspace/session/appManager.ts';
import { ProjectRecord } from '../records/ProjectRecord.ts';
import { projectManager } from '../records/projectManager.ts';
import { changeTypeController } from './changeTypeController.ts';
import { currentImport } from './currentImport.ts';
import { checkFormat, getFileType, getKind, importFileTypes, maxImportFileSize } from './fileTypes.ts';
import { intoProjectImporter, newProjectImporter } from './importers.ts';

const picked = vi.hoisted(() => ({ file: undefined as File | undefined }));
// Node has no file dialog.
vi.mock('../../platform/filePicker.ts', () => ({ pickFile: async () => picked.file }));

// Lost answers are logged, also those that a test no longer waits for.
vi.spyOn(console, 'warn').mockReturnValue();

let service: Service;
let notices: string[];
beforeEach(async () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] });
  service = await signedInService();
  projectManager.projectList = [];
  notices = [];
  const ends = [
    eventBus.on('changeLoadingMessage', (text, kind) => notices.push(`${kind} ${text}`)),
    eventBus.on('updateList', () => notices.push('updateList')),
  ];
  onTestFinished(() => {
    for (const end of ends) end();
    userSession.end();
    vi.useRealTimers();
  });
});

const plate = readFileSync('service/cad/plate.step');
const choose = (name: string, content: Uint8Array<ArrayBuffer> = plate) => {
  picked.file = new File([content], name);
};
const last = () => notices.at(-1);
/** Turns the clock forward until the check holds. */
const until = (check: () => void) =>
  vi.waitFor(async () => {
    await vi.advanceTimersByTimeAsync(2000);
    check();
  }, 40_000);
const imported = () => service.data.imports.get('1')?.length ?? 0;
/** Waits for the last request of an import, which would otherwise run into the next test. */
const counted = () => vi.waitFor(() => expect(imported()).toBe(1), 15_000);

test.each([
  ['model.STEP', true, 'STEP', 'Model'],
  ['bracket.prt.3', true, 'prt', 'Model'],
  ['frame.asm.12', true, 'asm', 'Model'],
  ['plan.DWG', true, 'DWG', 'Drawing'],
  ['NOTES.PDF', true, 'PDF', 'Pdf'],
  ['notes.pdf.txt', true, 'txt', 'Model'],
  ['pump.step.constructor', true, 'constructor', 'Model'],
  ['stepfile', true, 'stepfile', 'Model'],
  ['letter.docx', false, 'docx', 'Model'],
])('%s: accepted %s, type %s, imported as %s', (name, fits, type, kind) => {
  expect([checkFormat(name, importFileTypes), getFileType(name), getKind(name).name]).toEqual([
    fits,
    type,
    kind,
  ]);
});

test('a file of the wrong type or size is refused before anything is sent', async () => {
  const sent = service.server.log.length;
  choose('letter.docx');
  await expect(newProjectImporter.importDoc('0')).rejects.toThrow('请导入指定类型的文件');
  choose('part.step', new Uint8Array(maxImportFileSize + 1));
  await expect(intoProjectImporter.importDoc('p1', '0')).rejects.toThrow('已选择文件大小超出限制');
  await expect(newProjectImporter.importProWithInfo('0', '/x', '21', 'part.step')).rejects.toThrow(
    '超出限制',
  );
  expect(service.server.log.length).toBe(sent);
});

/** The list at the end of an archive tells which files need a password. */
function lockedZip(): Buffer {
  const archive = Buffer.from(zipSync({ '安装板.stp': plate }));
  archive[archive.indexOf('PK\x01\x02') + 8] = 9;
  return archive;
}

test.each([
  ['step', plate, 'success 转换完成！'],
  ['zip', zipSync({ '安装板.stp': plate }), 'success 转换完成！'],
  ['zip', lockedZip(), 'error 文件已加密，请去除密码后再导入'],
  ['pdf', readFileSync('service/pdf/instructions.pdf'), 'success 上传成功！'],
  ['prt.3', Buffer.from('x'), 'error 文件格式不支持'],
  ['step', Buffer.from('x'), 'error 转换失败'],
  ['pdf', Buffer.from('x'), 'error 文件已损坏，无法导入'],
  ['pdf', readFileSync('service/pdf/instructions.pdf').subarray(0, 9000), 'error 文件已损坏，无法导入'],
  ['pdf', encryptedPdf(true), 'error 文件已加密，请去除密码后再导入'],
  ['pdf', encryptedPdf(false), 'success 上传成功！'],
  ['dwg', Buffer.from('x'), 'error 暂不支持 DWG，请转为 PDF 后导入'],
])('a %s file ends once, as what it is', async (type, content, end) => {
  choose(`测试件.${type}`, new Uint8Array(content));
  expect(await newProjectImporter.importDoc('0')).toBe(`测试件.${type}`);
  await until(() => expect(notices.join()).toMatch(/success|error/));
  const isDone = end.startsWith('success');
  // A file that was taken but can't be converted has its project all the same.
  const isThere = isDone || ['prt.3', 'step'].includes(type);
  expect(projectManager.projectList.map(({ projectName }) => projectName)).toEqual(
    isThere ? [expect.stringContaining('测试件')] : [],
  );
  await vi.advanceTimersByTimeAsync(6000);
  expect(notices.filter(notice => /success|error/.test(notice))).toEqual([end]);
  if (isDone) await counted();
});

test('a file of another app keeps its whole name, commas too', async () => {
  const project = service.data.projects.find(({ ownerId }) => ownerId === '1')?.id ?? '';
  const pdf = documentsOf(service.data, project).find(({ documentType }) => documentType === 'PdfDocument');
  const path = `${location.origin}/prod/loadPdf/${pdf?.id}`;
  await newProjectImporter.importProWithInfo('0', path, '20.9', '阀体,二版,终.pdf');
  await vi.waitFor(() => expect(projectManager.projectList[0]?.projectName).toBe('阀体,二版,终'), 15_000);
  await counted();
});

test('a conversion of which nothing is heard any more ends too, but not because the phone slept', () => {
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval', 'Date'] });
  changeTypeController.pollingGetDocConvertResultById('d1');
  vi.setSystemTime(Date.now() + 3_600_000);
  vi.advanceTimersByTime(60_000);
  expect(notices).toEqual([]);
  vi.advanceTimersByTime(2000);
  expect(notices).toEqual([expect.stringMatching(/^error .*稍后/), 'updateList']);
});

test('an import belongs to its project, whatever opens meanwhile', async () => {
  appManager.openProject('1030');
  choose('part.step');
  await intoProjectImporter.importDoc('1030', '0');
  appManager.openProject('1031');
  await until(() => expect(notices).toContain('success 转换完成！'));
  expect(service.server.log).toContain('GET /prod/task/getUndoneConvertTasks/1030');
  expect(last()).toBe('updateList');
  await counted();
});

test.each([
  ['no task', { path: '/task/create/', reply: { code: 500, message: '' } }, '上传失败，请稍后再试！'],
  ['a lost answer', { path: '/importModelAsProject', cut: true }, '没有收到答复，操作可能已经完成，请先查看'],
  [
    'a gateway that gave up waiting',
    { path: '/importModelAsProject', reply: new Response('<html>Bad Gateway</html>', { status: 502 }) },
    '没有收到答复，操作可能已经完成，请先查看',
  ],
  [
    'a full disk',
    {
      path: '/importModelAsProject',
      reply: Response.json({ code: 507, message: '磁盘已满，更改未保存' }, { status: 507 }),
    },
    '磁盘已满，更改未保存',
  ],
  ['a refused upload', { path: '/importModelAsProject', reply: { code: 403 } }, '上传失败，请稍后再试！'],
  [
    'a file that the service cannot read',
    { path: '/getDocConvertResultById', reply: { status: 'FAILURE', failureReason: 'NOT_SUPPORTED' } },
    '文件格式不支持',
  ],
  [
    'too much for the service',
    { path: '/getDocConvertResultById', reply: { status: 'FAILURE', failureReason: 'TASK_OUT_OF_LIMIT' } },
    '文件已超出转换限制，请稍后转换',
  ],
])('%s ends in a plain message, uncounted', async (_, fault, message) => {
  service.server.faults.push(fault);
  choose('part.x_t');
  await newProjectImporter.importDoc('0');
  await until(() => expect(notices.slice(-2)).toEqual([`error ${message}`, 'updateList']));
  expect(imported()).toBe(0);
  expect(currentImport.isRunning).toBe(false);
});

test('neither another import nor another change in the lists touches the one under way', async () => {
  choose('part.step');
  await newProjectImporter.importDoc('0');
  await expect(intoProjectImporter.importDoc('1030', '0')).rejects.toThrow('正在导入中');
  eventBus.emit('updateList');
  expect(currentImport).toMatchObject({ isRunning: true, progress: { name: 'part.step', type: 'loading' } });
  await until(() => expect(currentImport.isRunning).toBe(false));
  expect(currentImport.progress?.message).toBe('转换完成！');
  await counted();
});

test.each([
  ['becomes a project', () => newProjectImporter.importDoc('0'), ['part']],
  ['joins one', () => intoProjectImporter.importDoc('1030', '0'), []],
])('a file that is converted before anybody asks %s all the same', async (_, importDoc, listed) => {
  // By the time of the question it has ended.
  service.server.faults.push({ path: '/getUndoneConvertTasks', reply: { code: 200, data: [] } });
  choose('part.step');
  await importDoc();
  await until(() => expect(notices).toContain('success 转换完成！'));
  expect(projectManager.projectList.map(({ projectName }) => projectName)).toEqual(listed);
  await counted();
});

test.each([
  ['part.step', plate],
  ['parts.zip', zipSync({ '安装板.stp': plate })],
])('an empty project gets its picture by the import of %s', async (name, content) => {
  const empty = service.data.projects.find(({ id }) => id === '1030');
  if (empty) empty.thumbnail = '';
  projectManager.projectList = [ProjectRecord.parseProject({ id: '1030' })];
  choose(name, new Uint8Array(content));
  await intoProjectImporter.importDoc('1030', '0');
  await until(() => expect(projectManager.projectList[0]?.thumbnail).toMatch(/thumbnails\/./));
  await counted();
});

test('a conversion that starts or unpacks goes on, and late answers of its end count nothing', async () => {
  const replies = ['START', 'DECOMPRESSION', 'WAITING', 'RUNNING', 'SUCCESS'];
  for (const status of replies)
    service.server.faults.push({ path: '/getDocConvertResultById', reply: { status }, times: 1 });
  service.server.faults.push({ path: '/getDocConvertResultById', reply: { status: 'SUCCESS' }, delay: 20 });
  changeTypeController.pollingGetDocConvertResultById('d1');
  // The questions go out faster than the answers come, so several are open when the conversion ends.
  vi.advanceTimersByTime(16_000);
  await vi.waitFor(() => expect(notices).toContain('success 转换完成！'), 15_000);
  await new Promise(resolve => setTimeout(resolve, 60));
  expect(notices).toEqual(['success 转换完成！', 'updateList']);
  expect(changeTypeController.timer).toBeUndefined();
  await counted();
});

test('a question that is refused or cut off is asked again, and the conversion ends as it should', async () => {
  const path = '/getDocConvertResultById';
  const refused = Response.json({ code: 500, message: '服务异常' }, { status: 500 });
  const gateway = new Response('<html>Bad Gateway</html>', { status: 502 });
  for (const fault of [{ reply: { code: 500 } }, { reply: refused }, { reply: gateway }, { cut: true }])
    service.server.faults.push({ path, times: 1, ...fault });
  choose('part.step');
  await newProjectImporter.importDoc('0');
  await until(() => expect(notices.join()).toMatch(/success|error|updateList/));
  expect(notices).toContain('success 转换完成！');
  expect(projectManager.projectList.map(({ projectName }) => projectName)).toEqual(['part']);
  await counted();
});

test.each([
  ['here', { reply: { status: 'SUCCESS' }, delay: 200 }],
  ['on another device', { reply: { code: 404, message: '文档不存在' } }],
])(
  'a project that is deleted %s while it is converted ends its import, and stays away',
  async (where, fault) => {
    service.server.faults.push({ path: '/getDocConvertResultById', ...fault });
    choose('part.step');
    await newProjectImporter.importDoc('0');
    await until(() => expect(service.server.log).toContain('POST /prod/getDocConvertResultById'));
    if (where === 'here') eventBus.emit('updateList', { id: changeTypeController.project?.id ?? '' });
    await until(() => expect(currentImport.isRunning).toBe(false));
    await new Promise(resolve => setTimeout(resolve, 300));
    expect(projectManager.projectList).toEqual([]);
  },
);

test('nothing of an import reaches the next user', async () => {
  service.server.faults.push({ path: '/importPdfAsProject', delay: 50 });
  choose('notes.pdf');
  await newProjectImporter.importDoc('0');
  await vi.waitFor(() => expect(service.server.log).toContain('POST /prod/importPdfAsProject'), 15_000);
  userSession.end();
  await new Promise(resolve => setTimeout(resolve, 120));
  expect(notices).toEqual([]);
  expect(projectManager.projectList).toEqual([]);

  changeTypeController.goOnChangeType(undefined, 'converted');
  userSession.end();
  currentImport.begin('next.step');
  eventBus.emit('updateList', { id: 'converted' });
  expect(currentImport.isRunning).toBe(true);
});
