import { useEffect, useRef, useState } from 'react';
import { httpClient } from '../common/httpClient.ts';
import { watchRenewals } from '../common/lapsedSession.ts';
import { navigation } from '../common/navigation.ts';
import { useBeforeRemove, useIsOnTop, useIsUnderneath, useParams } from '../common/screen.ts';
import { useLatest } from '../common/useLatest.ts';
import { LoadingCover } from '../common/widgets/LoadingCover.tsx';
import { openWebView } from '../platform/webView.ts';
import { baseURL, isOwnHost } from '../settings.ts';
import styles from './ToWebScreen.module.css';

/** In milliseconds. If signing in takes longer, the page opens without it. */
const patience = 1000;

/** A page of the service, signed in as the app's user. */
export function ToWebScreen() {
  const { url } = useParams<'ToWeb'>();
  const box = useRef<HTMLDivElement>(null);
  const [loading, setLoading] = useState(true);
  const isOnTop = useIsOnTop();
  const isOpen = useRef(isOnTop);
  const view = useRef<ReturnType<typeof openWebView>>(undefined);
  useBeforeRemove(event => view.current?.mayClose?.() === false && event.preventDefault());

  const isCovered = useIsUnderneath();
  const isCoveredNow = useLatest(isCovered);
  useEffect(() => view.current?.setCovered?.(isCovered), [isCovered]);

  useEffect(() => {
    function show(address: string) {
      if (view.current) view.current.load(address);
      else if (box.current)
        view.current = openWebView(box.current, address, {
          loaded: () => setLoading(false),
          closed: () => isOpen.current() && navigation.goBack(),
          isOwn: isOwnHost,
        });
      view.current?.setCovered?.(isCoveredNow.current);
    }
    let left = false;
    const isSameSession = watchRenewals();
    const unsigned = setTimeout(show, patience, url);
    signedIn(url)
      .catch(error => console.warn('web view', error))
      .then(address => {
        clearTimeout(unsigned);
        if (left) return;
        if (!view.current) show(address || url);
        // The user may be at work in the page by now. It loads anew only if it doesn't know him.
        else if (address && isSameSession()) view.current.signIn?.(address, `${baseURL}/account/info`);
        else if (address) show(address);
      });
    return () => {
      left = true;
      clearTimeout(unsigned);
      view.current?.close();
      view.current = undefined;
    };
  }, [url, isCoveredNow]);

  return (
    <>
      <div ref={box} className={styles.view} />
      {loading && <LoadingCover />}
    </>
  );
}

/** The address by which the page signs in as the app's user. Its token is good for one opening. */
async function signedIn(url: string): Promise<string | undefined> {
  const reply = await httpClient.get<{ code: number; data: string }>('/account/appWebViewLoginToken');
  return reply.code === 200 ? `${url}?app=${encodeURIComponent(reply.data)}` : undefined;
}
