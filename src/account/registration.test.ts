/*
 * Drives the registration form's checks and requests, with a service started for the cases that
 * need one. Cases spread one form that has passed its checks and alter the fields in question.
 * `findObstacle` and `register` are called separately, so a case can also send a form that the
 * first would hold back.
 */
import { expect, test } from 'vitest';
import { smsCode } from '../../service/main.ts';
import { startService } from '../../service/testing.ts';
import { AesCipher } from '../common/aesCipher.ts';
import { httpClient } from '../common/httpClient.ts';
import {
  checkConfirmPassword,
  checkPassword,
  checkUserName,
  emptyRegistration,
  findObstacle,
  register,
} from './registration.ts';
import { requestSmsCode } from './smsCodes.ts';

/**
 * Texts and marks are independent: a case that alters only a text keeps its mark true, as if the
 * user had edited the field after its check.
 */
const accepted = {
  ...emptyRegistration,
  userName: 'engineer',
  usernameValid: true,
  passWord: 'abc123',
  passwordValid: true,
  againPassWord: 'abc123',
  againPasswordValid: true,
  phoneNumber: '13900000002',
  phoneNumberValid: true,
  organization: 'Volmera',
  organizationValid: true,
  code: smsCode,
  isAgree: true,
};

test('a new user registers with a code sent to the phone, and signs in', async () => {
  await startService();
  expect(await requestSmsCode(accepted.phoneNumber, 'register')).toMatchObject({ code: 200 });
  // The wrong code is refused without using up the right one, which the next call sends.
  expect(await register({ ...accepted, code: '000000' })).toMatchObject({ code: 400 });
  expect(await register(accepted)).toMatchObject({ code: 200 });
  const record = { username: 'engineer', password: await AesCipher.encrypt('abc123') };
  expect(await httpClient.post('/account/login', record)).toMatchObject({ code: 200 });
  expect(await requestSmsCode(accepted.phoneNumber, 'register')).toMatchObject({ code: 218 });
});

test('whoever comes from WeChat has no password, and an empty one opens nothing', async () => {
  await startService();
  await requestSmsCode(accepted.phoneNumber, 'register');
  expect(await register({ ...accepted, passWord: '', againPassWord: '' }, 'wx')).toMatchObject({ code: 200 });
  // `register` encrypts even an empty password, so both the bare empty text and its cipher text
  // have to fail here.
  for (const password of ['', await AesCipher.encrypt('')])
    expect(await httpClient.post('/account/login', { username: 'engineer', password })).toMatchObject({
      code: 400,
    });
});

// 'four' fails on its length. '_engineer' is long enough but may not begin with an underscore, and
// 'demo1 ' fails on its trailing space.
test.each([
  ['', '', undefined],
  ['four', '用户名长度应为5-50', false],
  ['_engineer', '用户名5-50个字符，请使用中文、数字或英文', false],
  ['王工@volmera', '用户名设置符合要求', true],
  ['demo1 ', '用户名5-50个字符，请使用中文、数字或英文', false],
])('the user name "%s" is answered with "%s"', async (userName, message, usernameValid) => {
  const { server } = await startService();
  const verdict = await checkUserName(userName);
  expect([verdict.message, verdict.change?.usernameValid]).toEqual([message, usernameValid]);
  // Only a name that passes the local checks may cost a request.
  expect(server.log).toHaveLength(usernameValid ? 1 : 0);
});

const on = { passwordValid: true, againPasswordValid: true };
const off = { passwordValid: false, againPasswordValid: false };

// The name is 'user' in each row. `toEqual` treats a missing property like an undefined one, so
// undefined in a row also fits a verdict that leaves the property out.
test.each([
  // Leaving the password: password, confirmation, what is said, what changes.
  [checkPassword, '', '', '密码不能为空', undefined],
  [checkPassword, 'abc123', '', '密码设置符合要求', { passwordValid: true }],
  [checkPassword, 'abc123', 'abc123', '密码一致', on],
  [checkPassword, 'abc123', 'abc124', '密码设置符合要求但两次输入不一致', { passwordValid: false }],
  [checkPassword, 'user', '', '密码与用户名不能相同', { passwordValid: false }],
  // Leaving the confirmation.
  [checkConfirmPassword, 'abc123', 'abc124', '密码不一致，请重新输入', { againPasswordValid: false }],
  [checkConfirmPassword, 'abc123', 'abc123', '密码一致', on],
  [checkConfirmPassword, 'abc', 'abc', '6-20个字符，只能包含字母、数字及标点符号', off],
  [checkConfirmPassword, 'user', 'user', '密码与用户名不能相同', off],
  [checkConfirmPassword, '', 'abc123', undefined, { againPasswordValid: true }],
  [checkConfirmPassword, '', 'abc', '密码设置不符合要求', { againPasswordValid: false }],
  [checkConfirmPassword, 'abc123', '', '', { againPasswordValid: false }],
])('%o of "%s" and "%s" says "%s"', (check, passWord, againPassWord, message, change) => {
  const verdict = check({ ...emptyRegistration, userName: 'user', passWord, againPassWord });
  expect(verdict).toEqual({ message, change });
});

// The second and third row differ only in the code: an empty organization is called empty when
// another text is missing too, otherwise the user is asked to check it.
test.each([
  [{ isAgree: false }, '请先同意我们的协议政策'],
  [{ organization: '', organizationValid: false, code: '' }, '公司或组织名称不能为空'],
  [{ organization: '', organizationValid: false }, '请检查公司或组织名称'],
  [{ phoneNumber: '12345', phoneNumberValid: false }, '请输入正确的手机号'],
  // Edited after both were accepted.
  [{ passWord: 'abc12345' }, '密码不一致，请重新输入'],
  [{ passWord: 'abc', againPassWord: 'abc' }, '6-20个字符，只能包含字母、数字及标点符号'],
])('a press with %o sends nothing and says "%s"', async (change, message) => {
  expect((await findObstacle({ ...accepted, ...change }))?.message).toBe(message);
});

test('who has filled in the questionnaire registers with its answers, also from WeChat', async () => {
  const { data } = await startService();
  const answer = { questionId: '1003', title: 'CAD', answer: ['其它'], other: 'Volmera' };
  const form = { ...accepted, questionnaire: { profession: 'ENTERPRISE', answers: [answer] } as const };
  expect((await findObstacle(form))?.message).toBe('请按要求填写完整！');
  data.strangers.set('token', { symbol: '1', id: 'wechat-7' });
  await requestSmsCode(form.phoneNumber, 'register');
  // The refused attempt uses up neither the code nor the token, and it stores no answers: a single
  // list is there at the end.
  expect(await register({ ...form, code: '000000' }, 'wx', 'token')).toMatchObject({ code: 400 });
  expect(await register(form, 'wx', 'token')).toMatchObject({ code: 200 });
  expect(data.users.at(-1)).toMatchObject({ username: 'engineer', thirdParties: { 1: 'wechat-7' } });
  expect(data.answers).toEqual([[{ questionId: '1003', title: 'CAD', answer: ['Volmera'] }]]);
});

test('somebody who comes from WeChat needs no password and stays bound to it', async () => {
  const { data } = await startService();
  const form = { ...accepted, passWord: '', againPassWord: '' };
  // Without 'wx' the same form would be stopped with '密码不能为空', since its marks are true but its
  // passwords empty.
  expect(await findObstacle(form, 'wx')).toBeUndefined();
  data.strangers.set('token', { symbol: '1', id: 'wechat-7' });
  await requestSmsCode(form.phoneNumber, 'register');
  expect(await register(form, 'wx', 'token')).toMatchObject({ code: 200 });
  expect(data.users.at(-1)).toMatchObject({ username: 'engineer', thirdParties: { 1: 'wechat-7' } });
});
