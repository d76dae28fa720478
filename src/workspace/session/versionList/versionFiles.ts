// How far the saved version files lag behind the open document, and what the user reads of that. Not called yet: for
// the list of versions, beside a button that saves.
import { httpClient } from '../../../common/httpClient.ts';
import { getFormatTime } from '../../../common/time.ts';

export const versionFileIntervals: { value: number; lastTime: number | null } = { value: 0, lastTime: null };

export const VersionFileTips = {
  Saved: '已成功保存',
  Saving: '正在保存',
  Success: '保存成功',
  Reverted: '已成功回退',
  LastSavedTime: (time: number) => `最近保存于${getFormatTime(time).slice(11, 16)}`,
} as const;

export const enableSaveDocument = () => versionFileIntervals.value > 0;

export function incrementVersionFileIntervals(): void {
  versionFileIntervals.value += 1;
}

export function resetVersionFileIntervals(): void {
  versionFileIntervals.value = 0;
  versionFileIntervals.lastTime = null;
}

/** Takes over the service's count and has the version files of the document brought up to date. */
export async function getLatestVersionFileIntervals(documentId: string, nodeId: string): Promise<void> {
  const { code, data } = await httpClient.get(`/latestVersionFileIntervals/${documentId}/${nodeId}`);
  if (code !== 200 || typeof data !== 'number' || data < 0) return;
  versionFileIntervals.value = data;
  await httpClient.get(`/getVersionFile/${documentId}`);
}
