// What the user is told in passing. The app has one toast above all screens, so a message can still be read when
// the screen that it came from has gone.
import { createRef } from 'react';
import { Refusal } from './httpClient.ts';

export type ToastHandle = {
  /**
   * Hides itself `duration` ms after it is fully visible. Without a duration that is a second, or longer for a text that
   * takes longer to read. With `autoHide` false it stays until `hide`. Another toast that still shows goes.
   */
  show(message: string, autoHide?: boolean, duration?: number): void;
  hide(): void;
};

/** Drawn by `AppRoot`. */
export const appToast = createRef<ToastHandle>();

let last = '';

/** An empty message takes the last one away. Without a `duration` it stays as long as it takes to read. */
export function say(message: string, duration?: number): void {
  last = message;
  if (message) appToast.current?.show(message, true, duration);
  else appToast.current?.hide();
}

/** The message stays until the returned function is called. */
export function sayWhile(message: string): () => void {
  last = message;
  appToast.current?.show(message, false);
  return () => unsay(message);
}

/** Takes a message away that has lost its meaning. Another one that was said since stays. */
export function unsay(message: string): void {
  if (message === last) say('');
}

/** The service's own words if it has refused with any, otherwise `usual`. */
export function reasonOf(error: unknown, usual = '操作失败，请稍后再试！'): string {
  return (error instanceof Refusal && error.message) || usual;
}

/** A request that fails with `words` in place of the usual text. The service's own words still go first. */
export async function failingAs<Answer>(words: string, request: Promise<Answer>): Promise<Answer> {
  try {
    return await request;
  } catch (error) {
    console.warn(words, error);
    throw error instanceof Refusal && error.message ? error : new Refusal(words);
  }
}
