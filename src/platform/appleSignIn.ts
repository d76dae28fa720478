import { device } from './device.ts';
import { PhoneModule } from './phoneModule.ts';

export const hasAppleSignIn = device === 'ios';

/** Answers the user's identifier at Apple, or nothing when the user closed the sheet; fails with a text to show. */
export async function askApple(): Promise<string | undefined> {
  try {
    return (await PhoneModule.askApple()).user;
  } catch (error) {
    throw new Error('Apple登录失败，请稍后再试', { cause: error });
  }
}
