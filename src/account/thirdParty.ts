// What WeChat and Apple say about who the user is: WeChat's authorisation code or the identifier at Apple.

import { Refusal } from '../common/httpClient.ts';
import { say } from '../common/notice.ts';
import type { ThirdParty } from '../common/routes.ts';
import { askApple } from '../platform/appleSignIn.ts';
import { authorise, isWeChatInstalled } from '../platform/weChat.ts';

export const symbols = { wx: 1, apple: 2 } as const satisfies Record<ThirdParty, number>;

/** Answers nothing when the user declines, and then says `declined`. */
export async function askThirdParty(type: ThirdParty, declined = ''): Promise<string | undefined> {
  if (type === 'apple')
    return askApple().catch(error => {
      throw new Refusal(error.message);
    });
  if (!(await isWeChatInstalled())) return void say('请安装微信客户端');
  const code = await authorise();
  if (!code && declined) say(declined);
  return code;
}
