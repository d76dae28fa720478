import { loadEnv } from 'vite';

const folder = process.env.PHONE_FOLDER;
const { VITE_API_HOST } = loadEnv('phone', process.cwd(), 'VITE_');

export default {
  appId: 'com.volmera.app',
  appName: 'Volmera',
  webDir: 'dist',
  server: { hostname: pageHost() },
  // The package lists the domains that the page may exchange cookies with. Without this the bridge would be cut off.
  ios: { limitsNavigationsToAppBoundDomains: true, path: folder && `${folder}/ios` },
  android: {
    path: folder && `${folder}/android`,
    // The oldest that has all that the app calls. Huawei counts its own versions: 15 is built on 114.
    minWebViewVersion: 113,
    minHuaweiWebViewVersion: 15,
  },
  // Requests and cookies go through the phone's own HTTP: the service knows no pages of other origins.
  plugins: { CapacitorHttp: { enabled: true }, CapacitorCookies: { enabled: true } },
};

/**
 * Android's web view sends the session cookie along with the hub's socket only where page and API are one site, so the
 * page's host is named as a part of the API host. Nobody is asked for it: the phone answers from the app's package.
 * On iOS the page has a scheme of its own, which makes it another site all the same: see scripts/phone/ios.
 */
function pageHost(): string {
  const host = VITE_API_HOST && new URL(VITE_API_HOST).hostname;
  // Nothing can be a part of a bare number.
  return host && /[a-z]$/.test(host) ? `app.${host}` : 'localhost';
}
