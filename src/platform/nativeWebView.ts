// The web view of a phone: a second one, above the app's own.
import { InAppBrowser, InvisibilityMode, ToolBarType } from '@capgo/inappbrowser';
import { openUrl } from './apps.ts';
import { device } from './device.ts';
import { PhoneModule } from './phoneModule.ts';

export type WebView = {
  load(url: string): void;
  /**
   * Loads `url`, which signs the user in, unless the page can tell by the address `account` that he is signed in. Missing
   * where the page has the app's own session.
   */
  signIn?(url: string, account: string): void;
  /** The page may have to finish something first. It then goes back by itself. */
  mayClose?(): boolean;
  /** Whether another screen of the app has to be seen in its place. */
  setCovered?(isCovered: boolean): void;
  close(): void;
};

export type Events = {
  /** The end of the first load, successful or not. */
  loaded: () => void;
  /** The phone's back button closed the view. */
  closed: () => void;
  /** Whether a page may stand under the app's header. A phone opens the others in its browser. */
  isOwn: (url: string) => boolean;
};

const userMark = 'volmera.webViewUser';

/** Deletes what the pages have stored of the user: they have cookies, caches and storage of their own. */
export async function clearPages(): Promise<void> {
  try {
    localStorage.setItem(userMark, crypto.randomUUID());
  } finally {
    // A phone with full storage refuses the mark.
    await Promise.all([InAppBrowser.clearAllCookies(), PhoneModule.forgetPages()]);
  }
}

/**
 * Android reaches the storage of a page only while the page is open. So each page deletes the former user's data when
 * it opens.
 */
const forgetOthers = () => `{
  const user = ${JSON.stringify(localStorage.getItem(userMark) ?? '')};
  if ((localStorage.getItem('${userMark}') ?? '') !== user) {
    localStorage.clear();
    sessionStorage.clear();
    localStorage.setItem('${userMark}', user);
    indexedDB.databases().then(all => {
      for (const { name } of all) indexedDB.deleteDatabase(name);
      location.reload();
    });
  }
}`;

export const webViewTitle = 'Volmera | 在线设计';

/**
 * On iOS the view fills the whole screen. If it covered only a part, touches would miss their target once the phone
 * is turned.
 */
const header = {
  toolbarType: ToolBarType.COMPACT,
  title: webViewTitle,
  visibleTitle: false,
  toolbarColor: '#15325c',
  toolbarTextColor: '#ffffff',
  showArrow: true,
};

export function openNativeView(box: HTMLElement, url: string, { loaded, closed, isOwn }: Events): WebView {
  // Android takes only whole numbers. With fractions the view would cover the header and its back button.
  const frame = () => {
    const { x, y, width, height } = box.getBoundingClientRect();
    return { x: Math.round(x), y: Math.round(y), width: Math.round(width), height: Math.round(height) };
  };
  const opened = InAppBrowser.openWebView({
    url,
    isAnimated: false,
    // A page must not start other apps.
    preventDeeplink: true,
    hiddenPopupWindow: true,
    // The app's own loading sign stays visible until the page is there.
    hidden: true,
    invisibilityMode: InvisibilityMode.FAKE_VISIBLE,
    ...(device === 'ios' ? header : { toolbarType: ToolBarType.BLANK, ...frame() }),
  });
  const load = async (next: string) => {
    const { id } = await opened;
    await InAppBrowser.setUrl({ id, url: next });
  };

  let isLoaded = false;
  let isCovered = false;
  let isShown = false;
  const place = async () => {
    const { id } = await opened;
    if (isShown && device === 'android') await InAppBrowser.updateDimensions({ id, ...frame() });
  };
  const settle = async () => {
    const isWanted = isLoaded && !isCovered;
    if (isShown === isWanted) return;
    isShown = isWanted;
    const { id } = await opened;
    if (isWanted) await InAppBrowser.show({ id }).then(place).finally(loaded);
    else await InAppBrowser.hide({ id });
  };
  const show = () => {
    isLoaded = true;
    return settle();
  };

  let lastOwn = url;
  /** Without this, any page that a link leads to would show under the app's header. */
  const keepInside = async (next: string, view?: string) => {
    const { id } = await opened;
    if (!next.startsWith('http')) return;
    const isNewWindow = Boolean(view) && view !== id;
    if (isNewWindow) await InAppBrowser.close({ id: view, isAnimated: false });
    if (isOwn(next) && !isNewWindow) lastOwn = next;
    else await load(isOwn(next) ? next : lastOwn);
    if (!isOwn(next)) await openUrl(next);
  };

  let isOpen = true;
  const listeners = [
    InAppBrowser.addListener('browserPageLoaded', ({ id }) => {
      if (device === 'android') InAppBrowser.executeScript({ id, code: forgetOthers() });
      show();
    }),
    // Android reports each missing picture here. The end of the page is reported all the same.
    InAppBrowser.addListener('pageLoadError', () => {
      if (device === 'ios') show();
    }),
    InAppBrowser.addListener('urlChangeEvent', ({ id, url: next }) => void keepInside(next, id)),
    InAppBrowser.addListener('closeEvent', async ({ id }) => {
      if (id && id !== (await opened).id) return;
      isOpen = false;
      closed();
    }),
  ];
  const resized = new ResizeObserver(place);
  resized.observe(box);
  return {
    load,
    async signIn(next, account) {
      const { id } = await opened;
      const [known, signed] = [account, next].map(address => JSON.stringify(address));
      const code = `void fetch(${known}, { credentials: 'include' })
        .then(reply => reply.json())
        .then(({ code }) => code === 200)
        .catch(() => false)
        .then(isKnown => isKnown || location.replace(${signed}))`;
      await InAppBrowser.executeScript({ id, code });
    },
    setCovered(given) {
      isCovered = given;
      settle();
    },
    async close() {
      resized.disconnect();
      for (const listener of listeners) (await listener).remove();
      const { id } = await opened;
      if (isOpen) await InAppBrowser.close({ id, isAnimated: false });
    },
  };
}
