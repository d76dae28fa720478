// Who is signed in.
import { randomUUID } from 'node:crypto';
import type { Data } from './data.ts';
import type { User } from './records.ts';
import { type Call, type LocalServer, ok, refuse } from './server.ts';

export function userOf(data: Data, { session }: Call): User | undefined {
  return data.users.find(({ username }) => username === data.sessions.get(session));
}

export const signInFirst = () => refuse(401, '请先登录');

/** For paths that only a signed-in user may ask for; `onForm` takes the fields that a form has sent. */
export function userPaths(server: LocalServer, data: Data) {
  type Fields = Record<string, string>;
  const on = (path: string, answer: (user: User, call: Call) => unknown) =>
    server.on(path, call => {
      const user = userOf(data, call);
      return user ? answer(user, call) : signInFirst();
    });
  const onForm = (path: string, answer: (user: User, fields: Fields, form: FormData) => unknown) =>
    on(`POST /prod/${path}`, async (user, { request }) => {
      const form = await request.formData();
      return (await answer(user, Object.fromEntries(form) as Fields, form)) ?? ok();
    });
  return { on, onForm };
}

export function signIn(data: Data, call: Call, user: User) {
  const session = randomUUID();
  data.sessions.set(session, user.username);
  call.signIn(session);
  return ok();
}
