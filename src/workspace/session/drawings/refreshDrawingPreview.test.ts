import { expect, it, onTestFinished, vi } from 'vitest';
import { signedInService } from '../../../../service/testing.ts';
import { appToast } from '../../../common/notice.ts';
import { documentController } from '../documents/documentController.ts';
import { openSample } from '../joining/testWorkspace.ts';
import { refreshDrawingPreview } from './refreshDrawingPreview.ts';

it('brings the files of a drawing up to date, and its picture with them', async () => {
  await openSample(await signedInService());
  const show = vi.fn();
  appToast.current = { show, hide: () => {} };
  onTestFinished(() => {
    appToast.current = null;
  });
  const drawing = documentController.documentList.find(({ name }) => name === '法兰盘 工程图');
  await refreshDrawingPreview(drawing?.id ?? '');
  expect(show.mock.calls.map(([text]) => text)).toEqual(['缩略图已刷新']);
});
