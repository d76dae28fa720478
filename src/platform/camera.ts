/** Shows the back camera in `video`. Fails where there is none or the user forbids it; `signal` switches it off. */
export async function showCamera(video: HTMLVideoElement, signal: AbortSignal): Promise<void> {
  if (!navigator.mediaDevices) throw new Error('no camera');
  const stream = await navigator.mediaDevices.getUserMedia({
    audio: false,
    video: { facingMode: 'environment', width: { ideal: 1280 }, height: { ideal: 720 } },
  });
  const switchOff = () => {
    for (const track of stream.getTracks()) track.stop();
    video.srcObject = null;
  };
  if (signal.aborted) return switchOff();
  signal.addEventListener('abort', switchOff, { once: true });
  video.srcObject = stream;
  await video.play();
}
