import { accepted, httpClient } from '../../common/httpClient.ts';
import { navigation } from '../../common/navigation.ts';
import { say } from '../../common/notice.ts';
import { webWorkspaceAddress } from '../../common/webWorkspace.ts';
import { shareWebPage } from '../../platform/weChat.ts';
import { clientHost } from '../../settings.ts';
import type { Document, DocumentType } from '../../workspace/session/documents/Document.ts';

const descriptions: Partial<Record<DocumentType, string>> = {
  PartDocument: '零件',
  DrawingDocument: '工程图',
  AssemblyDocument: '装配',
};

/**
 * Sends a link to the document to a WeChat friend. A user without a bound WeChat account is led to the screen that
 * binds one. `isAwaited` tells whether the user is still on the screen where they asked for this.
 */
export async function shareToWx(document: Document, isAwaited: () => boolean): Promise<void> {
  const accounts = await accepted(httpClient.get('/account/getthirdpartyinfoforuser'));
  const [weChat] = Array.isArray(accounts) ? accounts : [];
  if (!isAwaited()) return;
  if (!weChat?.bound) {
    say('请先绑定微信账号，再分享');
    return navigation.navigate('BindAccount');
  }

  const { id, projectId, type, thumbnail, previewImg } = document;
  const code = String(await accepted(httpClient.get(`/createProjectAccessCode/${projectId}`)));
  if (!isAwaited()) return;
  const shared = await shareWebPage({
    title: document.getName(),
    description: descriptions[type] ?? '模型',
    thumbUrl: new URL(thumbnail && thumbnail !== 'unset' ? thumbnail : previewImg, clientHost).href,
    link: `${webWorkspaceAddress({ projectId, documentId: id })}?${new URLSearchParams({ projectId, code })}`,
  });
  say(shared ? '分享成功' : '分享失败');
}
