// SMS codes: the request for one, and the wait until the next may be asked for.
import { useEffect, useState } from 'react';
import { type ApiReply, formOf, httpClient } from '../common/httpClient.ts';
import type { Say } from '../common/widgets/Toast.tsx';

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

/** Asks for a code, tells the user how that went, and answers whether one is on its way. */
export async function sendSmsCode(phoneNumber: string, mode: Purpose, say: Say): Promise<boolean> {
  const reply = await requestSmsCode(phoneNumber, mode);
  say(reply.code === 200 ? '发送成功' : reply.message);
  return reply.code === 200;
}

/** Lets one request for an SMS code run at a time, and the next one only when the seconds are over. */
export class Resend {
  private readonly seconds: number;
  private readonly tell: (left: number) => void;
  private timer: ReturnType<typeof setInterval> | undefined;
  private running: symbol | undefined;

  constructor(seconds: number, tell: (left: number) => void) {
    this.seconds = seconds;
    this.tell = tell;
  }

  /** `request` says whether a code is on its way. Presses while another one runs are ignored. */
  async send(request: () => Promise<boolean>): Promise<void> {
    if (this.running) return;
    const own = Symbol('request');
    this.running = own;
    try {
      const sent = await request();
      if (sent && this.running === own) this.start();
    } catch (error) {
      console.error('SMS code', error);
    } finally {
      if (this.running === own) this.running = undefined;
    }
  }

  /** Back to the start; an answer that is still under way starts nothing. */
  stop(): void {
    this.running = undefined;
    clearInterval(this.timer);
    this.tell(0);
  }

  private start(): void {
    clearInterval(this.timer);
    // Phones hold timers up while the user reads the code in another app: the clock goes on.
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
    send: (request: () => Promise<boolean>) => resend.send(request),
    stop: () => resend.stop(),
  };
}
