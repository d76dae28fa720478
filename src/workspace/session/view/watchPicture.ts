import { opening } from '../opening.ts';

/** A phone that has the app in front again brings the picture back within a second. */
const patience = 5000;
const gone = '三维画面无法恢复';

/** Offers to load the document anew if the graphics context is lost for good, until the result is called. */
export function watchPicture(canvas: HTMLCanvasElement): () => void {
  let isLost = false;
  let timer: ReturnType<typeof setTimeout> | undefined;
  const wait = () => {
    clearTimeout(timer);
    // In the background it may stay away for hours.
    if (isLost && !document.hidden) timer = setTimeout(() => opening.lose(gone), patience);
  };
  const lose = () => {
    isLost = true;
    wait();
  };
  const regain = () => {
    isLost = false;
    clearTimeout(timer);
    opening.regain(gone);
  };
  canvas.addEventListener('webglcontextlost', lose);
  canvas.addEventListener('webglcontextrestored', regain);
  document.addEventListener('visibilitychange', wait);
  return () => {
    clearTimeout(timer);
    canvas.removeEventListener('webglcontextlost', lose);
    canvas.removeEventListener('webglcontextrestored', regain);
    document.removeEventListener('visibilitychange', wait);
  };
}
