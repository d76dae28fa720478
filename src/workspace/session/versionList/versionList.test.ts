// What the list of versions will do, against the local service.
import { expect, it, vi } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { documentController } from '../documents/documentController.ts';
import { openSample } from '../joining/testWorkspace.ts';
import { MicroVersionNode } from '../versions/VersionNode.ts';
import { versionController } from '../versions/versionController.ts';
import { createNewDocFromVersion } from './createNewDocFromVersion.ts';
import { createTag, createTagOnMvn } from './createTag.ts';
import {
  enableSaveDocument,
  getLatestVersionFileIntervals,
  incrementVersionFileIntervals,
} from './versionFiles.ts';

it('names states of a document, makes documents of them, and tells whether its files are up to date', async () => {
  const { documentId } = await openSample(await signedInService());
  const head = await vi.waitUntil(() => versionController.activeNode);
  const names = () => versionController.versionNodes.map(({ name }) => name);
  await versionController.getVersionNodes(documentId);
  expect(names()).toEqual(['main', 'V1']);
  await createTag(documentId, '发布', '给客户');
  versionController.tagVersionFromNode = head;
  await createTagOnMvn(documentId, '试制', '', MicroVersionNode.parse({ id: 'earlier' }));
  await versionController.reloadVersionNodes(documentId);
  expect(names().sort()).toEqual(['V1', 'main', '发布', '试制']);

  const released = versionController.versionNodes.find(({ name }) => name === '发布');
  if (released) await createNewDocFromVersion(released);
  expect(documentController.documentList.map(({ name }) => name)).toContain('法兰盘 DN80 发布');

  incrementVersionFileIntervals();
  expect(enableSaveDocument()).toBe(true);
  await getLatestVersionFileIntervals(documentId, head.id);
  expect(enableSaveDocument()).toBe(false);
});
