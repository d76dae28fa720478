// What a user changes about an account: from registering it to closing it.
import { randomUUID } from 'node:crypto';
import type { Data } from './data.ts';
import { deleteUser } from './deletion.ts';
import { allDocuments } from './documents.ts';
import { checkName } from './names.ts';
import { encipher, hashed, isPasswordOf } from './passwords.ts';
import type { User } from './records.ts';
import { fieldsIn } from './requestBody.ts';
import { fieldsOf, type LocalServer, ok, refuse } from './server.ts';
import { redeemCode } from './smsCodes.ts';
import { endSessions, signIn, signInFirst, userOf, userPaths } from './users.ts';

const wrongCode = () => refuse(400, '验证码错误');
const expired = () => refuse(400, '操作已过期，请重新验证');

export function accountChangePaths(server: LocalServer, data: Data): void {
  registrationPaths(server, data);
  passwordPaths(server, data);
  profilePaths(server, data);
  thirdPartyPaths(server, data);
  closurePaths(server, data);
}

function registrationPaths(server: LocalServer, data: Data): void {
  const isTaken = (name?: string) => data.users.some(({ username }) => username === name);

  const account = { username: 'text', password: 'text', phoneNumber: 'text', token: 'text' } as const;
  const register = (body: object, code?: string) => {
    const { username = '', password = '', phoneNumber = '', token = '' } = fieldsIn(body, account);
    if (isTaken(username)) return refuse(400, '用户名已存在');
    checkName(username, '用户名');
    // A code holds once, and whoever has to choose another name still needs his.
    if (!redeemCode(data, 'register', phoneNumber, code)) return wrongCode();
    const stranger = data.strangers.get(token);
    data.users.push({
      id: randomUUID(),
      username,
      password: hashed(password),
      nickname: username,
      avatar: '',
      phoneNumber,
      thirdParties: stranger ? { [stranger.symbol]: stranger.id } : {},
    });
    return ok();
  };

  server.on('POST /prod/account/checkname', 'none', async call =>
    isTaken((await fieldsOf(call)).username) ? refuse(400, '用户名已存在') : ok(),
  );

  server.on('POST /prod/account/register', 'none', async call => {
    const body = await call.body.json();
    return register(body, fieldsIn(body, { verificationCode: 'text' }).verificationCode);
  });

  server.on('POST /prod/account/registerandsavequestionnaire', 'none', async call => {
    const body = await call.body.json();
    const { registerToken, answerList } = fieldsIn(body, { registerToken: 'text', answerList: 'object' });
    const reply = register(body, registerToken);
    if (reply.code === 200) data.answers.push(answerList);
    return reply;
  });
}

function passwordPaths(server: LocalServer, data: Data): void {
  server.on('POST /prod/account/checkcpcode', 'none', async call => {
    const { phoneNumber = '', code } = await fieldsOf(call);
    if (!redeemCode(data, 'changepassword', phoneNumber, code)) return wrongCode();
    return ok(permit(data, phoneNumber));
  });

  server.on('POST /prod/account/changepasswordbytoken', 'none', async call => {
    const { phoneNumber, newPassword, token } = await fieldsOf(call);
    const user = data.users.find(known => known.phoneNumber === phoneNumber);
    if (!user || !newPassword || !redeemPermit(data, token, phoneNumber)) return expired();
    user.password = hashed(newPassword);
    endSessions(data, user, call.cookies.get('session'));
    return ok();
  });
}

function profilePaths(server: LocalServer, data: Data): void {
  const { onForm } = userPaths(server, data);

  onForm('setNickName', 'session', (user, { nickname = '' }) => {
    checkName(nickname, '昵称');
    renameUser(data, user, nickname);
  });

  onForm('account/bindphonenumber', 'session', (user, { phoneNumber = '', verificationCode }) => {
    // Another number takes the place of this one only with a proof of it.
    if (user.phoneNumber) return expired();
    if (!redeemCode(data, 'phonenumberbind', phoneNumber, verificationCode)) return wrongCode();
    user.phoneNumber = phoneNumber;
  });

  onForm('account/checkchangephonenumbercode', 'session', ({ phoneNumber }, { code }) => {
    if (!redeemCode(data, 'phonenumberunbind', phoneNumber, code)) return wrongCode();
    return ok(permit(data, phoneNumber));
  });

  onForm('account/changephonenumberbytoken', 'session', (user, { newPhoneNumber = '', code, token }) => {
    if (!redeemCode(data, 'phonenumberbind', newPhoneNumber, code)) return wrongCode();
    if (!redeemPermit(data, token, user.phoneNumber)) return expired();
    user.phoneNumber = newPhoneNumber;
  });
}

/** What a user has made or written holds his name, too. */
export function renameUser(data: Data, user: User, nickname: string): void {
  user.nickname = nickname;
  const items = [...data.folders, ...data.projects];
  for (const item of items) if (item.ownerId === user.id) item.ownerName = nickname;
  for (const made of [...items, ...data.tasks, ...allDocuments(data)])
    if (made.createUserId === user.id) made.createUserName = nickname;
  for (const comment of [...data.comments.values()].flat()) {
    for (const text of [comment, ...comment.replies]) if (text.userId === user.id) text.userName = nickname;
    if (comment.resolvedUserId === user.id) comment.resolvedUserName = nickname;
  }
}

const binding = {
  inSetting: 'number',
  symbol: 'number',
  authCode: 'text',
  userId: 'text',
  phoneNumber: 'text',
  verificationCode: 'text',
  token: 'text',
} as const;

function thirdPartyPaths(server: LocalServer, data: Data): void {
  const { on, onForm } = userPaths(server, data);
  const bind = (user: User, symbol: string, id = '') => {
    const holder = data.users.find(known => known.thirdParties[symbol] === id);
    if (holder && holder !== user) return refuse(507, '该账户已被绑定');
    user.thirdParties[symbol] = id;
    return ok();
  };

  server.on('POST /prod/account/thirdpartyphonenumbercheck', 'none', async call => {
    const { phoneNumber, symbol = '' } = await fieldsOf(call);
    const user = data.users.find(known => known.phoneNumber === phoneNumber);
    if (!user) return refuse(220, '该手机号尚未注册');
    return user.thirdParties[symbol] ? refuse(505, '该手机号已绑定第三方平台') : ok();
  });

  server.on('POST /prod/account/thirdpartybind', 'none', async call => {
    const body = fieldsIn(await call.body.json(), binding);
    if (body.inSetting === 1) {
      const user = userOf(data, call);
      return user ? bind(user, String(body.symbol), body.authCode ?? body.userId) : signInFirst();
    }
    const user = data.users.find(known => known.phoneNumber === body.phoneNumber);
    if (!user || !redeemCode(data, 'thirdpartybind', body.phoneNumber, body.verificationCode))
      return wrongCode();
    const stranger = data.strangers.get(body.token ?? '');
    if (!stranger) return refuse(400, '授权已过期，请重新登录');
    const reply = bind(user, stranger.symbol, stranger.id);
    return reply.code === 200 ? signIn(data, call, user) : reply;
  });

  onForm('account/thirdpartyunbind', 'session', ({ thirdParties }, { symbol = '' }) => {
    delete thirdParties[symbol];
  });

  on('GET /prod/account/getthirdpartyinfoforuser', 'session', ({ thirdParties }) =>
    ok([1, 2].map(symbol => ({ thirdPartySymbol: symbol, bound: symbol in thirdParties }))),
  );
}

function closurePaths(server: LocalServer, data: Data): void {
  const { on, onForm } = userPaths(server, data);
  const pictureCode = '7KQX';

  on('GET /prod/account/authWayInfo', 'session', ({ phoneNumber, password, thirdParties }) =>
    ok({
      phoneNumber,
      password: password && '******',
      thirdInfos: { 微信: thirdParties[1], 苹果: thirdParties[2] },
    }),
  );

  server.on('GET /prod/account/graphVerificationCode', 'none', () => {
    const picture = `<svg xmlns="http://www.w3.org/2000/svg" width="120" height="44"><rect width="120" height="44" fill="#e8f0fe"/>
      <path d="M4 30 Q40 4 60 24 T116 14" fill="none" stroke="#8fa9cf"/>
      <text x="16" y="31" font-family="serif" font-size="26" letter-spacing="6" fill="#15325c">${pictureCode}</text></svg>`;
    return ok(`data:image/svg+xml,${encodeURIComponent(picture)}`);
  });

  onForm(
    'account/closeAccount',
    'session',
    async (user, { checkMode = '', credential = '', thirdPartySymbol = '' }) => {
      const proofs: Record<string, () => boolean | Promise<boolean>> = {
        1: () => redeemCode(data, 'accountclosedmode', user.phoneNumber, credential),
        2: () => isPasswordOf(user, encipher(credential)),
        3: () => user.thirdParties[thirdPartySymbol] === credential,
        4: () => credential.toUpperCase() === pictureCode,
      };
      const proves = Object.hasOwn(proofs, checkMode) && (await proofs[checkMode]?.());
      if (!proves) return refuse(400, '验证失败');
      deleteUser(data, user);
    },
  );
}

function permit(data: Data, phoneNumber: string): string {
  const token = randomUUID();
  data.permits.set(token, phoneNumber);
  return token;
}

function redeemPermit(data: Data, token = '', phoneNumber = ''): boolean {
  return data.permits.get(token) === phoneNumber && data.permits.delete(token);
}
