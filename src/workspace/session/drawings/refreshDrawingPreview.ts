// Not called yet: for whoever lets the user change a drawing, or bring it up to date with its part.
import { type ApiReply, formOf, httpClient } from '../../../common/httpClient.ts';
import { say } from '../../../common/notice.ts';
import { appManager } from '../appManager.ts';
import type { VersionRecord } from '../versions/VersionNode.ts';
import { versionController } from '../versions/versionController.ts';

/**
 * Has the service bring the files of a drawing's active version up to date and draw its thumbnail anew. Each step
 * counts on the one before; a step that fails ends it, and the old thumbnail stays.
 */
export async function refreshDrawingPreview(documentId: string): Promise<void> {
  try {
    const version = await bringFilesUpToDate(documentId);
    if (version && (await drawPreview(version))) say('缩略图已刷新');
  } catch (error) {
    console.warn('drawing preview', error);
  }
}

async function bringFilesUpToDate(documentId: string): Promise<VersionRecord | undefined> {
  await httpClient.post('/getAnimations', formOf({ projectId: appManager.projectId, documentId }), true);
  const version = await versionController.getActiveVersionOfDocument(documentId);
  if (!version?.id) throw new Error('获取文档信息时出错');
  const place = `p/${version.projectId}/d/${version.documentId}`;
  // The service stores the hash itself, so nobody waits for it.
  httpClient.get(`/hashOfExtRef/${place}/v/${version.id}`).catch(error => console.warn('references', error));
  if (!(await succeeds(`/latestVersionFileIntervals/${version.documentId}/${version.id}`))) return undefined;
  await httpClient.get(`/checkDocumentPermit/${place}`);
  await httpClient.get(`/getMassAttributeOption/${version.documentId}`);
  return (await succeeds(`/getVersionFile/${version.documentId}`)) ? version : undefined;
}

const succeeds = async (path: string) => (await httpClient.get<ApiReply>(path)).code === 200;

/** Tells whether there is a new picture. */
async function drawPreview({ id, projectId = '', documentId = '' }: VersionRecord): Promise<boolean> {
  const drawing = formOf({ drawingDocId: documentId });
  const model = await httpClient.post<{ id?: string } | null>('/GetModelDocFromDrawingDoc', drawing, true);
  if (!model?.id) return false;
  const file = {
    projectId,
    documentId,
    versionId: id,
    fileName: `${documentId}.png`,
    width: 350,
    height: 180,
  };
  const picture = await httpClient.post<unknown>('/GenerateDrawingPreview', formOf(file), true);
  return typeof picture === 'string' && picture.startsWith('data:image/png;');
}
