// What differs from one installation of the service to another: see .env.
const env = import.meta.env;
const here = globalThis.location?.origin ?? '';

const apiHost: string = env.VITE_API_HOST || here;

export const baseURL = `${apiHost}/prod`;
export const ws_baseURL = `${apiHost.replace(/^http/, 'ws')}/prodsoc`;
/** Update check, data mode, guide and help pages. */
export const webHost: string = env.VITE_WEB_HOST || here;
/** The web workspace, the feedback page and the web sign-in. */
export const clientHost: string = env.VITE_CLIENT_HOST || here;
export const storeHost: string = env.VITE_STORE_HOST || here;

export const passwordKey: string = env.VITE_PASSWORD_KEY;
export const modelKey: string = env.VITE_MODEL_KEY;
export const aesVector: string = env.VITE_AES_IV;

export const weChatAppId: string = env.VITE_WECHAT_APP_ID;
/** The address by which iOS hands WeChat's answers back to this app. */
export const universalLink = `${apiHost}/app/`;
export const iosAppId: string = env.VITE_IOS_APP_ID;

/** Whether an address is the service's own. */
export function isOwnHost(address: string): boolean {
  try {
    const { host } = new URL(address, here);
    return [apiHost, webHost, clientHost].some(own => new URL(own).host === host);
  } catch {
    return false;
  }
}
