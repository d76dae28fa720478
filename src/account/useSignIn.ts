// What the sign-in screen does with each way to sign in: one attempt at a time.
import { useState } from 'react';
import { useAttempt } from '../common/attempt.ts';
import { type ApiReply, accepted } from '../common/httpClient.ts';
import { say } from '../common/notice.ts';
import type { ThirdParty } from '../common/routes.ts';
import { useIsOnTop } from '../common/screen.ts';
import { deleteItem } from '../platform/secureStore.ts';
import { finishSignIn } from './finishSignIn.ts';
import {
  recordOf,
  type SignInRecord,
  signInWithCode,
  signInWithPassword,
  signInWithThirdParty,
} from './signIn.ts';

export function useSignIn() {
  const isOnTop = useIsOnTop();
  const [loading, setLoading] = useState(false);
  /** The other service's account that the last attempt came from, when no account here is bound to it. */
  const [stranger, setStranger] = useState<ThirdParty>();

  const [begin, busy] = useAttempt(async (way: () => Promise<unknown>) => {
    // Somebody else may have made the attempt before.
    setStranger(undefined);
    await deleteItem('thirdToken').catch(error => console.error('thirdToken', error));
    try {
      await way();
    } catch (error) {
      if (isOnTop()) throw error;
      console.warn('sign-in', error);
    }
  });

  async function finish(reply: ApiReply, record?: SignInRecord) {
    await accepted(reply, '操作失败，请稍后再试');
    // A session exists now, so this goes on even if the user has gone to another screen. The cover stays until the next
    // screen is there, or the form would show again before it.
    setLoading(true);
    try {
      await finishSignIn(record);
    } catch (error) {
      setLoading(false);
      throw error;
    }
  }

  return {
    busy,
    loading,
    stranger,

    withPassword: (username: string, password: string) =>
      begin(async () => {
        const record = await recordOf(username, password);
        await finish(await signInWithPassword(record), record);
      }),

    withCode: (phoneNumber: string, code: string) =>
      begin(async () => finish(await signInWithCode(phoneNumber, code))),

    /** `ask` answers what WeChat or Apple says of the user; `choose` asks one without an account what to do. */
    withThirdParty: (type: ThirdParty, ask: () => Promise<string | undefined>, choose: () => void) =>
      begin(async () => {
        const proof = await ask();
        if (!proof) return;
        const reply = await signInWithThirdParty(type, proof);
        if (reply.code === 215) return say('正在审核中，请耐心等待...');
        if (reply.code !== 406) return finish(reply);
        setStranger(type);
        choose();
      }),
  };
}
