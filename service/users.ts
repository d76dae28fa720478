// Who is signed in.
import { randomUUID } from 'node:crypto';
import type { Data } from './data.ts';
import type { User } from './records.ts';
import { type Call, type LocalServer, type Need, ok, refuse } from './server.ts';

export function userOf(data: Data, { cookies }: Pick<Call, 'cookies'>): User | undefined {
  const userId = data.sessions.get(cookies.get('session') ?? '');
  return data.users.find(({ id }) => id === userId);
}

export const signInFirst = () => refuse(401, '请先登录');

/** For paths that only a signed-in user may ask for; `onForm` takes the fields that a form has sent. */
export function userPaths(server: LocalServer, data: Data) {
  type Fields = Record<string, string>;
  type OfUsers = Exclude<Need, 'none'>;
  const on = (path: string, need: OfUsers, answer: (user: User, call: Call) => unknown) =>
    server.on(path, need, call => {
      const user = userOf(data, call);
      return user ? answer(user, call) : signInFirst();
    });
  const onForm = (
    path: string,
    need: OfUsers,
    answer: (user: User, fields: Fields, form: FormData) => unknown,
  ) =>
    on(`POST /prod/${path}`, need, async (user, { body }) => {
      const form = await body.form();
      return (await answer(user, Object.fromEntries(form) as Fields, form)) ?? ok();
    });
  return { on, onForm };
}

/** Ends a user's sessions, except the kept one, and whatever would begin another. His open documents close. */
export function endSessions(data: Data, { id, phoneNumber }: User, kept?: string): void {
  for (const [token, userId] of data.sessions)
    if (userId === id && token !== kept) data.sessions.set(token, endedSession);
  for (const [token, userId] of data.webTokens) if (userId === id) data.webTokens.delete(token);
  for (const [token, { scannedBy }] of data.webSignIns) if (scannedBy === id) data.webSignIns.delete(token);
  for (const [token, number] of data.permits) if (number === phoneNumber) data.permits.delete(token);
  for (const code of data.smsCodes) if (code.endsWith(` ${phoneNumber}`)) data.smsCodes.delete(code);
}

/** Stands in the place of the user. A session that has only lapsed isn't there at all, and may be renewed. */
export const endedSession = '';

export function signIn(data: Data, call: Call, user: User) {
  const session = randomUUID();
  data.sessions.set(session, user.id);
  call.setCookie('session', session);
  return ok();
}
