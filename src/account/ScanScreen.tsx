import { SpinLoading } from 'antd-mobile';
import { CloseOutline, PictureOutline, SystemQRcodeOutline } from 'antd-mobile-icons';
import { useEffect, useRef, useState } from 'react';
import { navigation } from '../common/navigation.ts';
import { useDelay } from '../common/useDelay.ts';
import { useLatest } from '../common/useLatest.ts';
import { Toast, type ToastHandle } from '../common/widgets/Toast.tsx';
import { readCodes, watchCodes } from '../platform/barcodes.ts';
import { showCamera } from '../platform/camera.ts';
import { pickPhoto } from '../platform/photos.ts';
import { vibrate } from '../platform/vibration.ts';
import styles from './ScanScreen.module.css';
import { CodeTaker, reportScan } from './webSignIn.ts';

/** Reads the QR code of the web client's sign-in page with the camera or from a picture. */
export function ScanScreen() {
  const toast = useRef<ToastHandle>(null);
  const video = useRef<HTMLVideoElement>(null);
  const [loading, setLoading] = useState(false);
  const later = useDelay();

  const [taker] = useState(
    () =>
      new CodeTaker(async token => {
        const refusal = token ? await reportScan(token) : '请重新获取二维码';
        if (refusal !== undefined) toast.current?.show(refusal);
        else if (token) later(500, () => confirm(token));
        return refusal === undefined;
      }),
  );
  const hasCamera = useCamera(video, codes => taker.see(codes));

  async function pressPhoto() {
    const photo = await pickPhoto();
    if (!photo) return toast.current?.show('请重新选取图片');
    setLoading(true);
    const codes = await readCodes(photo).catch(error => {
      console.warn('picture', error);
      return [];
    });
    setLoading(false);
    taker.read(codes);
  }

  return (
    <div className={styles.page}>
      <video ref={video} className={styles.camera} muted playsInline />
      <div className={styles.top}>
        <button type="button" aria-label="关闭" onClick={() => navigation.goBack()}>
          <CloseOutline />
        </button>
        <button type="button" aria-label="从相册选取" onClick={pressPhoto}>
          <PictureOutline />
        </button>
      </div>
      {hasCamera ? (
        <div className={styles.line} />
      ) : (
        <p className={styles.noCamera}>无法使用相机，请允许访问相机，或从相册选取二维码图片</p>
      )}
      <div className={styles.bottom}>
        <SystemQRcodeOutline />
        二维码
      </div>
      {loading && (
        <div className={styles.loading}>
          <SpinLoading color="white" />
          正在识别...
        </div>
      )}
      <Toast ref={toast} />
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
