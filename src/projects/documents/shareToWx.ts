import { httpClient } from '../../common/httpClient.ts';
import { navigation } from '../../common/navigation.ts';
import { clientHost } from '../../common/settings.ts';
import { webWorkspaceAddress } from '../../common/webWorkspace.ts';
import { shareWebPage } from '../../platform/weChat.ts';
import type { Document, DocumentType } from '../../workspace/session/documents/Document.ts';

const descriptions: Partial<Record<DocumentType, string>> = {
  PartDocument: '零件',
  DrawingDocument: '工程图',
  AssemblyDocument: '装配',
};

/** Sends a link to the document to a WeChat friend. Answers what the user should read about it, if anything. */
export async function shareToWx(projectId: string, document: Document): Promise<string | undefined> {
  const accounts = await httpClient.get('/account/getthirdpartyinfoforuser');
  if (accounts.code !== 200) return accounts.message;
  const [weChat] = Array.isArray(accounts.data) ? accounts.data : [];
  if (!weChat?.bound) return void navigation.navigate('BindAccount');

  const access = await httpClient.get(`/createProjectAccessCode/${projectId}`);
  if (access.code !== 200) return access.message;
  const { id, type, thumbnail, previewImg } = document;
  const query = new URLSearchParams({ projectId, code: String(access.data) });
  const shared = await shareWebPage({
    title: document.getName(),
    description: descriptions[type] ?? '模型',
    thumbUrl: new URL(thumbnail && thumbnail !== 'unset' ? thumbnail : previewImg, clientHost).href,
    link: `${webWorkspaceAddress({ projectId, documentId: id })}?${query}`,
  });
  return shared ? '分享成功' : '分享失败';
}
