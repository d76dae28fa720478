// The checks of the registration form and its requests. A field is checked when the user leaves it.
import { AesCipher } from '../common/aesCipher.ts';
import { type ApiReply, formOf, httpClient, Refusal } from '../common/httpClient.ts';
import { reasonOf } from '../common/notice.ts';
import type { ThirdParty } from '../common/routes.ts';
import { validPassword, validPhoneNumber } from '../common/validators.ts';
import { answerList, isAnswered, type Questionnaire } from './questionnaire.ts';
import { symbols } from './thirdParty.ts';
import type { Verdict } from './useAccountForm.ts';

/**
 * A mark such as `passwordValid` holds what the last check said, not that the text is unchanged
 * since. A check that returns no `change` leaves the marks as they were.
 */
export const emptyRegistration = {
  userName: '',
  usernameValid: false,
  passWord: '',
  passwordValid: false,
  againPassWord: '',
  againPasswordValid: false,
  phoneNumber: '',
  phoneNumberValid: false,
  organization: '',
  organizationValid: false,
  code: '',
  isAgree: false,
  /** Null as long as the user doesn't fill it in. */
  questionnaire: null as Questionnaire | null,
};

/**
 * Derived from the start values, which is why `questionnaire` is cast there: a bare null would
 * admit nothing else.
 */
type Registration = typeof emptyRegistration;

const userNameHint = '用户名5-50个字符，请使用中文、数字或英文';
const passwordHint = '6-20个字符，只能包含字母、数字及标点符号';

/**
 * Length and characters are checked first, so the service is asked only about a well-formed name.
 * An empty name clears the message and leaves the mark.
 */
export async function checkUserName(username: string): Promise<Verdict<Registration>> {
  if (!username) return { message: '' };
  if (username.length < 5 || username.length > 50)
    return { message: '用户名长度应为5-50', change: { usernameValid: false } };
  // One letter, digit or Chinese character, then 4 to 49 that may also be one of the listed signs:
  // 5 to 50 in all.
  if (!/^[a-zA-Z0-9\u4e00-\u9fa5][a-zA-Z0-9\u4e00-\u9fa5!@#$%^&*?_]{4,49}$/.test(username))
    return { message: userNameHint, change: { usernameValid: false } };
  const reply = await httpClient.post('/account/checkname', formOf({ username }), true);
  const usernameValid = reply.code === 200;
  return {
    message: usernameValid ? '用户名设置符合要求' : reasonOf(new Refusal(reply.message)),
    change: { usernameValid },
  };
}

/**
 * Answers undefined when the password will do. The name is compared first, so 'user' as the
 * password of 'user' gets that message and not the hint about length.
 */
function refusalOf(password: string, userName: string): string | undefined {
  if (password === userName) return '密码与用户名不能相同';
  if (!validPassword(password)) return passwordHint;
}

/**
 * A match sets both marks, since the confirmation may have been refused while the password was
 * another. A mismatch found here counts against the password, one found in `checkConfirmPassword`
 * against the confirmation.
 */
export function checkPassword({ passWord, againPassWord, userName }: Registration): Verdict<Registration> {
  if (!passWord) return { message: '密码不能为空' };
  const refusal = refusalOf(passWord, userName);
  if (refusal) return { message: refusal, change: { passwordValid: false } };
  if (!againPassWord) return { message: '密码设置符合要求', change: { passwordValid: true } };
  if (againPassWord === passWord)
    return { message: '密码一致', change: { passwordValid: true, againPasswordValid: true } };
  return { message: '密码设置符合要求但两次输入不一致', change: { passwordValid: false } };
}

export function checkConfirmPassword(form: Registration): Verdict<Registration> {
  const { passWord, againPassWord, userName } = form;
  if (!againPassWord) return { message: '', change: { againPasswordValid: false } };
  if (passWord && againPassWord !== passWord)
    return { message: '密码不一致，请重新输入', change: { againPasswordValid: false } };
  const refusal = refusalOf(againPassWord, userName);
  // With no password to compare, the confirmation is judged alone. For 'abc123' `refusal` is
  // undefined and so is the message, thus nothing is said; 'abc' is refused.
  if (!passWord)
    return {
      message: refusal && '密码设置不符合要求',
      change: { againPasswordValid: !refusal },
    };
  // Both texts are equal here, so one result holds for both. It also lifts a `passwordValid` that
  // an earlier mismatch had set to false.
  const valid = !refusal;
  return { message: refusal ?? '密码一致', change: { passwordValid: valid, againPasswordValid: valid } };
}

export function checkPhoneNumber(phoneNumber: string): Verdict<Registration> {
  const phoneNumberValid = validPhoneNumber(phoneNumber);
  return { message: phoneNumberValid ? undefined : '请输入正确的手机号', change: { phoneNumberValid } };
}

export function checkOrganization(organization: string): Verdict<Registration> {
  const organizationValid = organization !== '';
  return {
    message: organizationValid ? undefined : '请输入公司或组织名称',
    change: { organizationValid },
  };
}

/**
 * Goes by the marks. The code has none, so it only has to be there, and the service judges it. The
 * password marks are required with WeChat and Apple too, so such a form has to carry them as true
 * although its passwords are empty.
 */
export function isComplete(form: Registration): boolean {
  return (
    form.usernameValid &&
    form.passwordValid &&
    form.againPasswordValid &&
    form.phoneNumberValid &&
    form.organizationValid &&
    form.isAgree &&
    (!form.questionnaire || isAnswered(form.questionnaire)) &&
    form.code !== ''
  );
}

/**
 * What keeps the form from being sent. Somebody who comes from WeChat or Apple sets no password. The service is asked
 * again about a name that it hasn't accepted, since its answer may have been lost. The verdict then says whether it does.
 */
export async function findObstacle(
  form: Registration,
  third?: ThirdParty,
): Promise<Verdict<Registration> | undefined> {
  if (!isComplete(form)) return firstGap(form, third);
  if (third) return;
  // Both passwords may have been edited since they were accepted.
  if (!form.passWord || !form.againPassWord) return firstGap(form, third);
  // Repeats the comparisons for a verdict that also corrects the marks: 'abc12345' against
  // 'abc123' takes back `againPasswordValid`.
  if (form.passWord !== form.againPassWord || refusalOf(form.passWord, form.userName))
    return checkConfirmPassword(form);
}

/**
 * Expects a form with a gap. Each step rules out one cause, so the last line can name the
 * agreement without looking at it.
 */
async function firstGap(form: Registration, third?: ThirdParty): Promise<Verdict<Registration>> {
  const passwords = third ? [] : [form.passWord, form.againPassWord];
  // The organization isn't among these texts. If it alone is empty, this branch is skipped and
  // `organizationValid` catches it below.
  if ([form.userName, ...passwords, form.phoneNumber, form.code].includes('')) {
    if (!form.userName) return { message: '用户名不能为空' };
    if (!third && !form.passWord) return { message: '密码不能为空' };
    if (!third && !form.againPassWord) return { message: '请确认密码' };
    if (!form.phoneNumber) return { message: '手机号码不能为空' };
    if (!form.organization) return { message: '公司或组织名称不能为空' };
    return { message: '请填写验证码' };
  }
  if (!form.phoneNumberValid) return checkPhoneNumber(form.phoneNumber);
  if (!form.usernameValid) return checkUserName(form.userName);
  if (!form.passwordValid) return { message: '请检查第一次密码输入是否正确' };
  if (!form.againPasswordValid) return { message: '请检查第二次输入密码是否正确' };
  if (!form.organizationValid) return { message: '请检查公司或组织名称' };
  if (form.questionnaire && !isAnswered(form.questionnaire)) return { message: '请按要求填写完整！' };
  return { message: '请先同意我们的协议政策' };
}

/** `token` stands for the WeChat or Apple account that the new account is bound to. */
export async function register(
  form: Registration,
  third?: ThirdParty,
  token?: string | null,
): Promise<ApiReply> {
  const { questionnaire } = form;
  const user = {
    username: form.userName,
    password: await AesCipher.encrypt(form.passWord),
    phoneNumber: form.phoneNumber,
  };
  // Without `third` this is undefined, and spreading that adds nothing. For 'wx' the symbol is
  // '1'.
  const account = third && { isThirdParty: true, symbol: String(symbols[third]), token: token ?? undefined };
  // The two requests name the code differently, and only the plain one carries the confirmation
  // and the organization.
  if (questionnaire)
    return httpClient.change('/account/registerandsavequestionnaire', {
      ...user,
      profession: questionnaire.profession,
      // The code proves that the phone is the user's.
      registerToken: form.code,
      answerList: answerList(questionnaire),
      ...account,
    });
  return httpClient.change('/account/register', {
    ...user,
    verificationCode: form.code,
    confirmPassword: await AesCipher.encrypt(form.againPassWord),
    organization: form.organization,
    ...account,
  });
}
