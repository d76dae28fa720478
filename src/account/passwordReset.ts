// A forgotten password: an SMS code proves the phone number, and its token allows a new password.
import { AesCipher } from '../common/aesCipher.ts';
import { type ApiReply, accepted, formOf, httpClient } from '../common/httpClient.ts';
import { validPassword, validPhoneNumber } from '../common/validators.ts';
import { redeem } from './smsCodes.ts';
import type { Verdict } from './useAccountForm.ts';

export const emptyReset = {
  phoneNumber: '',
  phoneNumberValid: false,
  code: '',
  /** Set once the code was right, which shows the second step. */
  changePasswordToken: undefined as string | undefined,
  passWord: '',
  againPassWord: '',
};

type PasswordReset = typeof emptyReset;

export function checkPhoneNumber(phoneNumber: string): Verdict<PasswordReset> {
  const phoneNumberValid = validPhoneNumber(phoneNumber);
  if (phoneNumberValid) return { change: { phoneNumberValid } };
  return { message: phoneNumber ? '请输入正确的手机号' : '手机号不能为空！', change: { phoneNumberValid } };
}

/** Checks the first step. A right code leads to the new password. */
export async function checkCode(form: PasswordReset): Promise<Verdict<PasswordReset>> {
  const { phoneNumber, code } = form;
  if (!phoneNumber) return { message: '手机号码不能为空' };
  if (!code) return { message: '请填写验证码' };
  if (!form.phoneNumberValid) return { message: '请检查手机号输入是否正确' };
  const body = formOf({ phoneNumber, code });
  const reply = redeem(httpClient.change<ApiReply<string>>('/account/checkcpcode', body));
  return { change: { changePasswordToken: await accepted(reply, '验证码错误') } };
}

export function checkPassword({ passWord, againPassWord }: PasswordReset): Verdict<PasswordReset> {
  if (!passWord) return { message: '' };
  if (!validPassword(passWord)) return { message: '密码设置不符合要求' };
  if (!againPassWord || againPassWord === passWord) return { message: '密码设置符合要求' };
  return { message: '密码设置符合要求但两次输入不一致' };
}

export function checkConfirmPassword({ passWord, againPassWord }: PasswordReset): Verdict<PasswordReset> {
  if (!againPassWord) return { message: '' };
  if (!passWord) return {};
  return { message: againPassWord === passWord ? '密码一致' : '密码不一致，请重新输入' };
}

/** What keeps the new password from being sent. */
export function findObstacle(form: PasswordReset): Verdict<PasswordReset> | undefined {
  const { passWord, againPassWord } = form;
  if (passWord === againPassWord) return validPassword(passWord) ? undefined : checkPassword(form);
  if (!passWord) return { message: '密码不能为空' };
  if (!againPassWord) return { message: '请确认密码' };
  return checkConfirmPassword(form);
}

export async function changePassword(form: PasswordReset): Promise<ApiReply> {
  const newPassword = await AesCipher.encrypt(form.passWord);
  const { phoneNumber, changePasswordToken: token = '' } = form;
  const body = formOf({ phoneNumber, newPassword, token });
  return httpClient.change('/account/changepasswordbytoken', body);
}
