import { SignInWithApple } from '@capacitor-community/apple-sign-in';
import { device } from './device.ts';

export const hasAppleSignIn = device === 'ios';

/** Answers the user's identifier at Apple, or nothing when the user closed the sheet; fails with a text to show. */
export async function askApple(): Promise<string | undefined> {
  try {
    const { response } = await SignInWithApple.authorize();
    return response.user ?? undefined;
  } catch (error) {
    const closedByUser = /\b1001\b/;
    if (closedByUser.test(String(error))) return undefined;
    throw new Error('Apple登录失败，请稍后再试', { cause: error });
  }
}
