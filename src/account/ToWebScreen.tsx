import { useEffect, useRef, useState } from 'react';
import { httpClient } from '../common/httpClient.ts';
import { navigation } from '../common/navigation.ts';
import { useIsOnTop, useParams } from '../common/screen.ts';
import { WaitingToast } from '../common/widgets/Toast.tsx';
import { openWebView } from '../platform/webView.ts';
import styles from './ToWebScreen.module.css';

/** A page of the service, first as it is, then signed in as the app's user. */
export function ToWebScreen() {
  const { url } = useParams<'ToWeb'>();
  const box = useRef<HTMLDivElement>(null);
  const [loading, setLoading] = useState(true);
  const isOnTop = useIsOnTop();
  const isOpen = useRef(isOnTop);

  useEffect(() => {
    if (!box.current) return;
    const view = openWebView(box.current, url, {
      loaded: () => setLoading(false),
      closed: () => isOpen.current() && navigation.goBack(),
    });
    let left = false;
    signedIn(url).then(
      address => address && !left && view.load(address),
      error => console.warn('web view', error),
    );
    return () => {
      left = true;
      view.close();
    };
  }, [url]);

  return (
    <>
      <div ref={box} className={styles.view} />
      {loading && <WaitingToast text="正在加载中..." />}
    </>
  );
}

/** The address by which the page signs in as the app's user. Its token is good for one opening. */
async function signedIn(url: string): Promise<string | undefined> {
  const reply = await httpClient.get<{ code: number; data: string }>('/account/appWebViewLoginToken');
  return reply.code === 200 ? `${url}?app=${encodeURIComponent(reply.data)}` : undefined;
}
