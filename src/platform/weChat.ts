import { CapacitorWechat } from '@capgo/capacitor-wechat';
import { universalLink, weChatAppId } from '../settings.ts';
import { isAppInstalled } from './apps.ts';
import { device, isPhone } from './device.ts';

/** Asks the phone, so that WeChat's own library needn't run. */
export async function isWeChatInstalled(): Promise<boolean> {
  return isPhone && isAppInstalled(device === 'ios' ? 'weixin://' : 'com.tencent.mm');
}

/**
 * Goes before each request to WeChat. App markets refuse an app whose start starts WeChat's library, because the user has
 * agreed to nothing yet.
 */
async function startLibrary(): Promise<void> {
  const appId = weChatAppId;
  if (device === 'android') await CapacitorWechat.initialize({ appId, universalLink: '' });
  // WeChat's library crashes the app if iOS can't open the address.
  if (device === 'ios' && universalLink.startsWith('https:'))
    await CapacitorWechat.initialize({ appId, universalLink });
}

/**
 * Asks WeChat for the user's consent. Answers the authorisation code, or nothing when the user declined
 * or when the answer belongs to another request: anything on the phone can send one.
 */
export async function authorise(): Promise<string | undefined> {
  const request = { scope: 'snsapi_userinfo', state: crypto.randomUUID() };
  try {
    await startLibrary();
    const consent = CapacitorWechat.auth(request).catch(error => {
      if (!/fail/i.test(String(error?.message))) throw error;
      return CapacitorWechat.auth(request);
    });
    const answer = await Promise.race([consent, backWithoutAnswer()]);
    return answer?.state === request.state ? answer.code : undefined;
  } catch (error) {
    console.warn('WeChat', error);
  }
}

/** WeChat says nothing when the user comes back without having decided; an answer comes right after the return. */
function backWithoutAnswer(): Promise<undefined> {
  return new Promise(resolve => {
    document.addEventListener('visibilitychange', function look() {
      if (document.hidden) return;
      document.removeEventListener('visibilitychange', look);
      setTimeout(resolve, 3000);
    });
  });
}

type WebPage = { title: string; description: string; thumbUrl: string; link: string };

/** Lets the user send a link to a friend; says whether it went out. */
export async function shareWebPage(page: WebPage): Promise<boolean> {
  try {
    await startLibrary();
    await CapacitorWechat.share({ scene: 0, type: 'link', ...page });
    return true;
  } catch (error) {
    console.warn('WeChat', error);
    return false;
  }
}
