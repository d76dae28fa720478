// The pages that the app shows in its web view, and what it asks before anybody has signed in.
import { readFile } from 'node:fs/promises';
import { openLink, rightsIn } from './access.ts';
import { isBinned, restore } from './bin.ts';
import type { Data } from './data.ts';
import { findDocument, nameOf } from './documents.ts';
import { latestFirst, type User } from './records.ts';
import { type Call, fieldsOf, type LocalServer, ok, serveApp } from './server.ts';
import { signIn, userOf } from './users.ts';

export function webHostPaths(server: LocalServer, data: Data): void {
  // The app in a frame of a phone's or a tablet's size.
  server.on('GET /phone', 'none', async () => html(await readFile('service/phone.html', 'utf8')));

  server.on('GET /appversion/getDataMode', 'none', () => ({ dataMode: 1 }));
  server.on('GET /appversion/getUpdate', 'none', () => ({ update: '' }));
  server.on('GET /appversion/version/newversion', 'none', () => newest);
  server.on('GET /CN/lookup', 'none', () => ({
    results: [{ version: newest.version, releaseNotes: newest.info, trackViewUrl: 'https://localhost/app' }],
  }));

  server.on('GET /guide/guide.html', 'none', call => page('帮助手册', guide, visitor(data, call)));
  server.on(`GET ${binPage}`, 'none', call => {
    const user = visitor(data, call);
    return page('文档回收站', deletedDocuments(data, user), user);
  });
  server.on(`POST ${binPage}`, { inBin: 'Write' }, async call => {
    const document = findDocument(data, (await fieldsOf(call)).documentId ?? '');
    if (document) restore(data, document);
    return ok();
  });
  server.on('GET /appHelp/appGeneral.html', 'none', call => page('指导教程', tutorial, visitor(data, call)));
  server.on('GET /feedback', 'none', call => page('问题反馈', feedback, visitor(data, call)));
  server.on('POST /feedback', 'none', async call => {
    const { text = '' } = await fieldsOf(call);
    data.feedback.push({ userId: userOf(data, call)?.id ?? '', text });
    return ok();
  });
  // The app's own browser build stands in for the web workspace.
  server.on('GET /cad/workspace/p/:project/d/:document', 'none', call => {
    visitor(data, call);
    openLink(data, call, call.params.project ?? '', call.query.get('code') ?? '');
    return serveApp;
  });
}

/** The app's own bin has only folders and projects. */
const binPage = '/guide/recyclebin.html';

const newest = { version: '5.7.0', info: '1. 打开大型装配更快\n2. 修复已知问题' };

/**
 * Finds out who opens the page. A token that the app has appended signs its user in, once. Somebody who has got the
 * address from him, and is signed in, stays who he is.
 */
function visitor(data: Data, call: Call): User | undefined {
  const token = call.query.get('app') ?? '';
  const sender = data.users.find(({ id }) => id === data.webTokens.get(token));
  data.webTokens.delete(token);
  const user = userOf(data, call);
  if (user || !sender) return user;
  signIn(data, call, sender);
  return sender;
}

const escaped = (text: string) => text.replace(/[&<]/g, mark => `&#${mark.charCodeAt(0)};`);

const html = (content: string) => new Response(content, { headers: { 'Content-Type': 'text/html' } });

const page = (title: string, content: string, user?: User) =>
  html(`<!doctype html>
<html lang="zh-CN"><meta charset="utf-8"><meta name="viewport" content="width=device-width">
<title>${title}</title>
<style>
  body { max-width: 640px; margin: 0 auto; padding: 24px; color: #1b2430; font: 16px/1.8 system-ui, sans-serif }
  h1 { font-size: 22px } h2 { margin-top: 28px; font-size: 17px } small { color: #6b7686 }
  textarea { box-sizing: border-box; width: 100%; height: 160px; padding: 12px; border: 1px solid #e6eaf0; font: inherit }
  .row { display: flex; align-items: center; justify-content: space-between; gap: 16px }
  .row span { overflow-wrap: anywhere }
  button { flex: none; padding: 8px 20px; border: 0; border-radius: 8px; color: #fff; background: #15325c; font: inherit }
</style>
<h1>${title}</h1>${content}
<p><small>${user ? `当前用户：${escaped(user.username)}` : '未登录'}</small></p></html>`);

// In a browser the app's frame shows these pages. A step of theirs in its history would keep the app's own from working.
const restoring = `<script>
  function restore(documentId) {
    const asked = fetch('', { method: 'POST', body: new URLSearchParams({ documentId }) });
    asked.finally(() => location.reload());
  }
</script>`;
const withoutStep = 'onclick="location.replace(href); return false"';

/** What the user may restore. A folder stands for all that went with it. */
function deletedDocuments(data: Data, user?: User): string {
  const projects = latestFirst(data.projects).filter(
    project => !isBinned(data, project) && rightsIn(data, { user, codes: [] }, project).includes('Write'),
  );
  const rows = projects.flatMap(({ id, projectName }) =>
    latestFirst(data.documents.get(id) ?? [])
      .filter(({ inTrash }) => inTrash)
      .map(
        document => `<p class="row"><span>${escaped(nameOf(document))}<br><small>${escaped(projectName)}</small></span>
<button onclick="restore('${document.id}')">恢复</button></p>`,
      ),
  );
  return rows.length > 0 ? rows.join('') + restoring : '<p>没有已删除的文档。</p>';
}

const guide = `
<h2>打开文档</h2><p>在“项目”中选择一个项目，点按文档即可在三维工作空间中查看。</p>
<h2>恢复文档</h2><p>项目中删除的文档和文件夹在<a href="${binPage}" ${withoutStep}>文档回收站</a>中，可以随时恢复。</p>
<h2>观察模型</h2><p>单指拖动旋转，双指拖动平移，双指张合缩放。</p>`;
const tutorial = `
<h2>1. 新建项目</h2><p>在“项目”页点按右下角的加号，选择“项目”，填写名称后确定。</p>
<h2>2. 导入文件</h2><p>打开项目，点按右下角的加号，选择“导入”，再从手机中选取CAD文件。转换进度可以在“任务”中查看。</p>
<h2>3. 分享</h2><p>点按项目右侧的分享图标，填写对方的用户名，选择权限后点按“分享”。</p>`;
const feedback = `<p>请描述您遇到的问题或您的建议。</p><textarea aria-label="问题描述" required></textarea>
<p class="row"><span role="status"></span><button onclick="send()">提交</button></p>
<script>
  async function send() {
    const field = document.querySelector('textarea');
    if (!field.reportValidity()) return;
    const asked = fetch('', { method: 'POST', body: new URLSearchParams({ text: field.value }) });
    const isKept = await asked.then(reply => reply.json()).then(({ code }) => code === 200, () => false);
    document.querySelector('[role=status]').textContent = isKept ? '感谢您的反馈！' : '提交失败，请稍后再试！';
    if (isKept) field.value = '';
  }
</script>`;
