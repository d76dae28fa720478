import { useAttempt } from '../../common/attempt.ts';
import { expectList, isAnswer } from '../../common/httpClient.ts';
import { insist } from '../../common/insist.ts';
import { failingAs } from '../../common/notice.ts';
import { get } from '../../common/request.ts';
import { useIsMounted } from '../../common/useIsMounted.ts';
import { appManager } from '../session/appManager.ts';

/**
 * For a button that loads the document anew. Without reception the user would lose what he still sees, so the service has to
 * answer first. If the button has gone meanwhile, nobody needs that any more.
 */
export function useRefresh(reload: () => void): [press: () => Promise<void>, busy: boolean] {
  const isThere = useIsMounted();
  return useAttempt(async () => {
    // After sleep a browser may have six dead connections. One question doesn't get past them in time.
    await failingAs('加载失败，请检查网络', Promise.any([ask(), ask()])).catch(error => {
      if (isThere()) throw error;
    });
    if (isThere()) reload();
  });
}

/** A refusal will do, too: a session that has lapsed is renewed while the document opens. */
async function ask(): Promise<void> {
  try {
    expectList(await insist(manner => get(`/checkPermission/${appManager.projectId}`, manner)));
  } catch (error) {
    if (!isAnswer(error)) throw error;
  }
}
