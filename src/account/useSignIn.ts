// What the sign-in screen does with each way to sign in: one attempt at a time, and none goes on once the user
// has left.
import { type RefObject, useRef, useState } from 'react';
import type { ApiReply } from '../common/httpClient.ts';
import type { ThirdParty } from '../common/routes.ts';
import { useIsOnTop } from '../common/screen.ts';
import type { ToastHandle } from '../common/widgets/Toast.tsx';
import { deleteItem } from '../platform/secureStore.ts';
import { finishSignIn } from './finishSignIn.ts';
import { recordOf, signInWithCode, signInWithPassword, signInWithThirdParty } from './signIn.ts';

const failed = '操作失败，请稍后再试';

export function useSignIn(toast: RefObject<ToastHandle | null>) {
  const isOnTop = useIsOnTop();
  const running = useRef(false);
  const [loading, setLoading] = useState(false);
  /** The other service's account that the last attempt came from, when no account here is bound to it. */
  const [stranger, setStranger] = useState<ThirdParty>();

  async function attempt(request: () => Promise<ApiReply>, finish: (reply: ApiReply) => unknown) {
    if (running.current) return;
    running.current = true;
    toast.current?.show('正在登录中......', false);
    try {
      const reply = await request();
      toast.current?.hide();
      if (isOnTop()) await finish(reply);
    } catch (error) {
      console.error('sign-in', error);
      toast.current?.show(failed);
    } finally {
      running.current = false;
    }
  }

  return {
    loading,
    stranger,

    async withPassword(username: string, password: string) {
      const record = await recordOf(username, password);
      await attempt(
        () => signInWithPassword(record),
        async reply => {
          if (reply.code !== 200) return toast.current?.show(reply.message);
          setLoading(true);
          await finishSignIn(record);
        },
      );
    },

    async withCode(phoneNumber: string, code: string) {
      await attempt(
        () => signInWithCode(phoneNumber, code),
        async reply => {
          if (reply.code !== 200) return toast.current?.show(reply.message);
          setLoading(true);
          await finishSignIn();
        },
      );
    },

    /** `ask` answers what WeChat or Apple says of the user; `choose` asks one without an account what to do. */
    async withThirdParty(type: ThirdParty, ask: () => Promise<string | undefined>, choose: () => void) {
      // Whoever tried before may be somebody else.
      setStranger(undefined);
      await deleteItem('thirdToken').catch(error => console.error('thirdToken', error));
      const proof = await ask();
      if (!proof) return;
      await attempt(
        () => signInWithThirdParty(type, proof),
        async reply => {
          if (reply.code === 200) return finishSignIn();
          if (reply.code === 215) return toast.current?.show('正在审核中，请耐心等待...');
          if (reply.code !== 406) return toast.current?.show(failed);
          setStranger(type);
          choose();
        },
      );
    },
  };
}
