import { expect, test } from 'vitest';
import { attempt } from './attempt.ts';
import { Refusal } from './httpClient.ts';
import { appToast } from './notice.ts';
import { userSession } from './userSession.ts';

test('a failure is told to the user who caused it, not to the next one', async () => {
  const read: string[] = [];
  appToast.current = { show: text => void read.push(text), hide() {} };
  const fail = (reason: string) => attempt(() => Promise.reject(new Refusal(reason)));
  await fail('没有权限');
  const late = fail('名称已存在');
  userSession.end();
  await late;
  expect(read).toEqual(['没有权限']);
});
