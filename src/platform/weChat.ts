import { CapacitorWechat } from '@capgo/capacitor-wechat';
import { device } from './device.ts';

/** `universalLink` is the address by which iOS hands WeChat's answers back; Android needs none. */
export async function registerApp(appId: string, universalLink: string): Promise<void> {
  if (device === 'android') await CapacitorWechat.initialize({ appId, universalLink: '' });
  // WeChat's library crashes the app if iOS can't open the address.
  if (device === 'ios' && universalLink.startsWith('https:'))
    await CapacitorWechat.initialize({ appId, universalLink });
}

export async function isWeChatInstalled(): Promise<boolean> {
  return (await CapacitorWechat.isInstalled()).installed;
}

/**
 * Asks WeChat for the user's consent. Answers the authorisation code, or nothing when the user declined
 * or when the answer belongs to another request: anything on the phone can send one.
 */
export async function authorise(): Promise<string | undefined> {
  const request = { scope: 'snsapi_userinfo', state: crypto.randomUUID() };
  try {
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
    await CapacitorWechat.share({ scene: 0, type: 'link', ...page });
    return true;
  } catch (error) {
    console.warn('WeChat', error);
    return false;
  }
}
