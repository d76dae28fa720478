// A page of the service inside the app: a web view of its own on a phone, a frame in a browser.
import { InAppBrowser, ToolBarType } from '@capgo/inappbrowser';
import { isPhone } from './device.ts';

type WebView = { load(url: string): void; close(): void };

type Events = {
  /** The end of each load, successful or not. */
  loaded: () => void;
  /** The phone's back button closed the view. */
  closed: () => void;
};

/** Shows the page over `box` for as long as the view is open. */
export const openWebView: (box: HTMLElement, url: string, events: Events) => WebView = isPhone
  ? openNativeView
  : openFrame;

const frameName = 'volmera.webView';

/** In a browser the web view may show this very app, which then stands under the view's own header. */
export const isInWebView = globalThis.window?.name === frameName;

const userMark = 'volmera.webViewUser';

/** Leaves nothing of the user in the pages: on a phone they keep cookies and storage of their own. */
export async function clearWebView(): Promise<void> {
  if (!isPhone) return;
  localStorage.setItem(userMark, crypto.randomUUID());
  await InAppBrowser.clearAllCookies();
}

/** A page's storage can be reached only while it is open, so each page forgets the user before when it opens. */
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

function openNativeView(box: HTMLElement, url: string, { loaded, closed }: Events): WebView {
  // Android takes whole numbers only: with others the view would cover the header and its way back.
  const frame = () => {
    const { x, y, width, height } = box.getBoundingClientRect();
    return { x: Math.round(x), y: Math.round(y), width: Math.round(width), height: Math.round(height) };
  };
  let isOpen = true;
  const options = { url, toolbarType: ToolBarType.BLANK, isAnimated: false, ...frame() };
  const opened = InAppBrowser.openWebView(options);
  const listeners = [
    InAppBrowser.addListener('browserPageLoaded', ({ id }) => {
      InAppBrowser.executeScript({ id, code: forgetOthers() });
      loaded();
    }),
    InAppBrowser.addListener('pageLoadError', loaded),
    InAppBrowser.addListener('closeEvent', () => {
      isOpen = false;
      closed();
    }),
  ];
  const resized = new ResizeObserver(async () => {
    const { id } = await opened;
    await InAppBrowser.updateDimensions({ id, ...frame() });
  });
  resized.observe(box);
  return {
    async load(next) {
      const { id } = await opened;
      await InAppBrowser.setUrl({ id, url: next });
    },
    async close() {
      resized.disconnect();
      for (const listener of listeners) (await listener).remove();
      const { id } = await opened;
      if (isOpen) await InAppBrowser.close({ id, isAnimated: false });
    },
  };
}

function openFrame(box: HTMLElement, url: string, { loaded }: Events): WebView {
  const frame = document.createElement('iframe');
  Object.assign(frame.style, { display: 'block', width: '100%', height: '100%', border: '0' });
  frame.name = frameName;
  frame.src = url;
  frame.addEventListener('load', loaded);
  box.append(frame);
  return {
    // Setting `src` would add to the browser's history, and a back press would only undo that.
    load: next => frame.contentWindow?.location.replace(next),
    close: () => frame.remove(),
  };
}
