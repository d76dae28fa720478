// The requests that bring a session cookie, one at a time.
import { clearCookie } from '../platform/cookies.ts';
import { type ApiReply, accepted } from './httpClient.ts';
import { identityManager } from './identityManager.ts';
import { get, post } from './request.ts';
import { changeSession } from './sharedSession.ts';
import { untilAnswered } from './untilAnswered.ts';
import { userSession } from './userSession.ts';
import { NoAnswer } from './within.ts';

let asking = new AbortController();

/**
 * Sends a request that signs somebody in. A newer one or a sign-out cancels it. Its late cookie would otherwise
 * replace the present session by another user's.
 */
export function askForSession<Data = unknown>(
  url: string,
  body: unknown,
  patience = 15_000,
): Promise<ApiReply<Data>> {
  asking.abort();
  asking = new AbortController();
  const { signal } = asking;
  const manner = { stop: asking, patience };
  const reply = changeSession(patience, async () => {
    signal.throwIfAborted();
    return post<ApiReply<Data>>(url, body, body instanceof FormData, manner);
  });
  reply.catch(error => {
    // A phone's own HTTP can't be cancelled, so its cookie may still arrive.
    if (error instanceof NoAnswer)
      error.late.then(dropStrangeSession).catch(late => console.warn('sign-in', late));
  });
  return reply;
}

userSession.onEnd(() => asking.abort());

/** Whoever is signed in then gets a session of his own again with the next request that is refused. */
async function dropStrangeSession(): Promise<void> {
  const askWho = () => accepted(get<ApiReply<{ id: unknown }>>('/account/info'));
  const who = await untilAnswered(askWho, userSession.watch());
  if (who && who.id !== identityManager.state.userId) await clearCookie();
}
