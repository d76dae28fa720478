// A page of the service inside the app: a web view of its own on a phone, a frame in a browser.
import { isPhone } from './device.ts';
import { clearPages, type Events, openNativeView, type WebView } from './nativeWebView.ts';

/** Shows the page over `box` for as long as the view is open. */
export const openWebView: (box: HTMLElement, url: string, events: Events) => WebView = isPhone
  ? openNativeView
  : openFrame;

export const clearWebView: () => Promise<void> = isPhone ? clearPages : async () => {};

const frameName = 'volmera.webView';

/** In a browser the web view may show this very app, under the header of the view. */
export const isInWebView = globalThis.window?.name === frameName;

const closing = 'volmera.closing';

/** For a page inside the web view: called when the app is about to close it; `preventDefault` keeps it open. */
export function beforeClosing(handler: (event: Event) => void): () => void {
  globalThis.addEventListener(closing, handler);
  return () => globalThis.removeEventListener(closing, handler);
}

/** False when the page in the frame still has something to do. Pages of other hosts can't be asked. */
function mayClose({ contentWindow }: HTMLIFrameElement): boolean {
  try {
    return contentWindow?.dispatchEvent(new Event(closing, { cancelable: true })) ?? true;
  } catch {
    return true;
  }
}

function openFrame(box: HTMLElement, url: string, { loaded }: Events): WebView {
  const frame = document.createElement('iframe');
  Object.assign(frame.style, { display: 'block', width: '100%', height: '100%', border: '0' });
  frame.name = frameName;
  frame.src = url;
  frame.addEventListener('load', loaded);
  box.append(frame);
  return {
    // Setting `src` would add an entry to the browser's history, and a back press would only undo that.
    load: next => frame.contentWindow?.location.replace(next),
    mayClose: () => mayClose(frame),
    close: () => frame.remove(),
  };
}
