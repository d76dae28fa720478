// SMS codes: the request for one, and the wait until the next may be asked for.
import { useEffect, useState } from 'react';
import {
  type ApiReply,
  accepted,
  formOf,
  httpClient,
  OutcomeUnknown,
  Refusal,
} from '../common/httpClient.ts';
import { say } from '../common/notice.ts';
import { newestOnly } from '../common/watch.ts';

type Purpose =
  | 'login'
  | 'register'
  | 'changepassword'
  | 'phonenumberbind'
  | 'phonenumberunbind'
  | 'thirdpartybind'
  | 'accountclosedmode';

export function requestSmsCode(phoneNumber: string, mode: Purpose): Promise<ApiReply> {
  return httpClient.post('/account/sendsms', formOf({ phoneNumber, mode }), true);
}

export async function sendSmsCode(phoneNumber: string, mode: Purpose): Promise<void> {
  await accepted(requestSmsCode(phoneNumber, mode));
  say('发送成功');
}

/** For a request with a code that holds only once. Without an answer it may be used up, so another one is needed. */
export async function redeem<Answer>(request: Promise<Answer>): Promise<Answer> {
  try {
    return await request;
  } catch (error) {
    throw error instanceof OutcomeUnknown ? new Refusal('没有收到答复，请重新验证') : error;
  }
}

/** Counts the seconds until the next code may be asked for. */
export class Resend {
  private readonly seconds: number;
  private readonly tell: (left: number) => void;
  private readonly begin = newestOnly();
  private timer: ReturnType<typeof setInterval> | undefined;

  constructor(seconds: number, tell: (left: number) => void) {
    this.seconds = seconds;
    this.tell = tell;
  }

  /** Starts the count when `request` has succeeded. If it fails, so does this. */
  async after(request: Promise<unknown>): Promise<void> {
    const isNewest = this.begin();
    await request;
    if (isNewest()) this.start();
  }

  /** Ends the count. A request that is still under way doesn't start it again. */
  stop(): void {
    this.begin();
    clearInterval(this.timer);
    this.tell(0);
  }

  private start(): void {
    clearInterval(this.timer);
    // Phones stop timers while the user reads the code in another app, so the rest is worked out from the clock.
    const end = Date.now() + this.seconds * 1000;
    this.tell(this.seconds);
    this.timer = setInterval(() => {
      const left = Math.max(0, Math.round((end - Date.now()) / 1000));
      if (left === 0) clearInterval(this.timer);
      this.tell(left);
    }, 1000);
  }
}

/** `left` is 0 while a code may be asked for, else the seconds until then. */
export function useResend(seconds: number) {
  const [left, setLeft] = useState(0);
  const [resend] = useState(() => new Resend(seconds, setLeft));
  useEffect(() => () => resend.stop(), [resend]);
  return {
    left,
    after: (request: Promise<unknown>) => resend.after(request),
    stop: () => resend.stop(),
  };
}
