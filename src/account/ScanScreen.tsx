import { Image, QrCode, X } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { attempt, useAttempt } from '../common/attempt.ts';
import { navigation } from '../common/navigation.ts';
import { say } from '../common/notice.ts';
import { pause } from '../common/pause.ts';
import { useIsOnTop } from '../common/screen.ts';
import { useLatest } from '../common/useLatest.ts';
import { Spinner } from '../common/widgets/Spinner.tsx';
import { readCodes, watchCodes } from '../platform/barcodes.ts';
import { showCamera } from '../platform/camera.ts';
import { pickPhoto } from '../platform/photos.ts';
import { vibrate } from '../platform/vibration.ts';
import styles from './ScanScreen.module.css';
import { CodeTaker, reportScan } from './webSignIn.ts';

/** Reads the QR code of the web client's sign-in page with the camera or from a picture. */
export function ScanScreen() {
  const video = useRef<HTMLVideoElement>(null);
  const [loading, setLoading] = useState(false);
  const isOnTop = useIsOnTop();

  const [taker] = useState(
    () =>
      new CodeTaker(async token => {
        setLoading(true);
        await reportScan(token).finally(() => setLoading(false));
        await pause(500);
        if (isOnTop()) confirm(token);
      }),
  );
  const hasCamera = useCamera(video, codes => attempt(() => taker.see(codes)));

  const [pressPhoto] = useAttempt(async () => {
    const photo = await pickPhoto();
    if (!photo) return say('请重新选取图片');
    setLoading(true);
    const codes = await readCodes(photo).catch(error => {
      console.warn('picture', error);
      return [];
    });
    setLoading(false);
    await taker.read(codes);
  });

  return (
    <div className={styles.page}>
      <video ref={video} className={styles.camera} muted playsInline />
      <div className={styles.top}>
        <button type="button" aria-label="关闭" onClick={() => navigation.goBack()}>
          <X />
        </button>
        <button type="button" aria-label="从相册选取" onClick={() => pressPhoto()}>
          <Image />
        </button>
      </div>
      {hasCamera ? (
        <div className={styles.line} />
      ) : (
        <p className={styles.noCamera}>无法使用相机，请允许访问相机，或从相册选取二维码图片</p>
      )}
      <div className={styles.bottom}>
        <QrCode />
        二维码
      </div>
      {loading && (
        <div className={styles.loading}>
          <Spinner size={32} />
          正在识别...
        </div>
      )}
    </div>
  );
}

function confirm(token: string): void {
  vibrate();
  navigation.replace('WebLoginTip', { token });
}

/** Runs the camera while the screen stands; says whether there is one. */
function useCamera(video: { current: HTMLVideoElement | null }, see: (codes: string[]) => void): boolean {
  const [hasCamera, setHasCamera] = useState(true);
  const latest = useLatest(see);
  useEffect(() => {
    const screen = new AbortController();
    const run = async (element: HTMLVideoElement) => {
      await showCamera(element, screen.signal);
      await watchCodes(element, screen.signal, codes => latest.current(codes));
    };
    if (video.current)
      run(video.current).catch(error => {
        console.warn('camera', error);
        if (!screen.signal.aborted) setHasCamera(false);
      });
    return () => screen.abort();
  }, [video, latest]);
  return hasCamera;
}
